#pragma once
#include "blocks/timestamp.h"
#include "platform/scene/component.h"

class manualDetonationMineObject;

/// Places a mine with one key and sets it off with another; only one lies there at a time.
class manualDetonationMineSystem : public component {
public:
    float minDelayToActivateMine = 0;
    event<> eventToPlaceNewMine;

    void placeNewMine();
    void setCurrentMine(ref<sceneObject> newMine);
    void activateCurrentMine();
    void removeCurrentMine();
    bool isMinePlaced() const;  ///< One that went back to its pool is none, also when somebody else has laid it anew.

    ref<manualDetonationMineObject> getCurrentMine() const { return currentManualDetonationMineObject; }

private:
    ref<sceneObject> currentMine;
    unsigned mineLaunchNumber = 0;
    ref<manualDetonationMineObject> currentManualDetonationMineObject;
    timestamp lastTimeMinePlaced;
};
