#pragma once
#include "devices/world/placementSlot.h"

class puzzleSystem;

/// The slot for one piece of a puzzle, which it takes out of the player's hand. The piece stays there.
class placeObjectSystem : public placementSlot {
public:
    ref<puzzleSystem> puzzleManager;
    ref<sceneObject> objectToPlace;

    ref<sceneObject> canBeDragged(ref<sceneObject> objectToCheck) const;
    void checkIfCanBePlaced();
    void moveObjectToPlace();

protected:
    void frame() override;
    void triggerEntered(ref<collider>) override;
    void triggerLeft(ref<collider>) override;
};
