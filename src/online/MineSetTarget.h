#pragma once
#include "platform/scene/component.h"

class eventMachine;

/// An arrow that shows where to go, turned by its machine.
class MineSetTarget : public component {
public:
    ref<eventMachine> lookAtTargetFSM;        ///< None: its object's own.
    ref<sceneObject> arrowLookAt;

    void SetNewTarget(ref<sceneObject> target);
    void DeActivateLookAtTarget();

protected:
    void start() override;
};
