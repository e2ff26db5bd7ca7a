#pragma once
#include "platform/scene/component.h"

class eventMachine;

/// An arrow to a target, turned by its event machine.
class MineSetTarget : public component {
public:
    ref<eventMachine> lookAtTargetFSM;  ///< Empty: the object's own.
    ref<sceneObject> arrowLookAt;

    void SetNewTarget(ref<sceneObject> target);
    void DeActivateLookAtTarget();

protected:
    void start() override;
};
