#pragma once
#include "damage/healthManagement.h"

/// The body that shows somebody of another game. Others see in it whom they can aim at; his own game alone hurts him.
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
