#pragma once
#include "devices/world/placementSlot.h"

class puzzleSystem;

/// The slot for one piece of a puzzle: it takes the piece out of the player's hand and keeps it.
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
