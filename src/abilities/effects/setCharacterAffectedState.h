#pragma once
#include "platform/scene/component.h"

/// Applies a status effect to whoever a trigger or a projectile reports.
class setCharacterAffectedState : public component {
public:
    bool affectStateEnabled = true;
    std::string characterStateAffectedName;
    float stateDuration = 0, stateAmount = 0;

    void checkObjectDetected(ref<sceneObject> objectToDamage);
};
