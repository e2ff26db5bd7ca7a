#pragma once
#include "platform/scene/component.h"

/// The brain of a character that nobody plays.
class findObjectivesSystem : public component {
public:
    bool partnerFound = false;
    bool searchingWeapon = false;              ///< One that lies somewhere: only then it takes any.
    bool strafeModeActive = false;

    void setStrafeModeActive(bool state) { strafeModeActive = state; }
    void removePartner();
    void addPlayerAsPartner(ref<sceneObject> character);
    void clearFullEnemiesList();
    void removeCharacterAsTargetOnSameFaction();
    void resetAITargets();
    void checkNoisePosition(vector3 noisePosition, float noiseDecibels);
};
