#pragma once
#include "platform/scene/component.h"

/// Does something to whoever a trigger or a projectile reports: slows, freezes, whatever befalls characters by name.
class setCharacterAffectedState : public component {
public:
    bool affectStateEnabled = true;
    std::string characterStateAffectedName;
    float stateDuration = 0, stateAmount = 0;

    void checkObjectDetected(ref<sceneObject> objectToDamage);
};
