#pragma once
#include "damage/healthManagement.h"

/// A remote player's body. It can be aimed at, but only his own game damages him.
class stranger : public healthManagement {
public:
    ref<transform> placeToShoot;

    bool checkIfDeadWithHealthManagement() override;

    bool isCharacterWithHealthManagement() override { return true; }

    ref<transform> getPlaceToShootWithHealthManagement() override { return placeToShoot; }

    ref<sceneObject> getPlaceToShootSceneObjectWithHealthManagement() override;

    ref<sceneObject> getCharacterOrVehicleWithHealthManagement() override { return &object(); }

    ref<sceneObject> getCharacterWithHealthManagement() override { return &object(); }

protected:
    void start() override;
    void collisionEntered(const collision&) override;
};
