#pragma once
#include "platform/animation/animator.h"
#include "tests/support/playerScene.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

/// A player of the game on a wide floor, with a rifle on the back and a pistol at the thigh.
class armedTests : public playerScene {
protected:
    void makePlayer(std::string_view templateName = "armedPlayer", std::string_view more = "") {
        playerScene::makePlayer(templateName, more);
        arms = part<playerWeaponsManager>();
        seconds(0.5f);
    }

    IKWeaponSystem& weapon() const { return *arms->currentIKWeapon; }

    playerWeaponSystem& gun() const { return *arms->currentWeaponSystem; }

    /// How far the farther hand is from its grip.
    float handsOff() const {
        float most = 0;
        for (const auto& hand : weapon().thirdPersonWeaponInfo->handsInfo)
            most = std::max(most, distance(hand->handTransform->position(), hand->position->position()));
        return most;
    }

    /// How far the grip of a weapon is from the palm.
    static float gripOff(const IKWeaponSystem& weapon, const IKWeaponsPosition& hand) {
        return distance(hand.handTransform->position() + hand.handTransform->forward() * 0.09f, weapon.weaponTransform->position());
    }

    void draw() { arms->drawOrKeepWeapon(true), seconds(1.5f); }

    void aim() { arms->inputStartOrStopAimWeapon(true), seconds(0.6f); }

    ref<playerWeaponsManager> arms;
};
