#pragma once
#include "platform/scene/component.h"

/// The brain of a character that nobody plays.
class findObjectivesSystem : public component {
public:
    bool partnerFound = false;

    void removePartner();
    void addPlayerAsPartner(ref<sceneObject> character);
    void clearFullEnemiesList();
    void removeCharacterAsTargetOnSameFaction();
    void resetAITargets();
    void checkNoisePosition(vector3 noisePosition, float noiseDecibels);
};
