#pragma once
#include "character/locomotion/playerController.h"
#include "platform/animation/animator.h"
#include "tests/support/testScene.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

/// A player of the game on a wide floor, with a rifle on the back and a pistol at the thigh.
class armedTests : public testScene {
protected:
    void makePlayer() {
        build(R"([ { "name": "ground", "meshRenderer": { "mesh": "box 200 1 200" }, "boxCollider": {}, "localPosition": [0, -0.5, 0] },
            { "template": "input/actions" }, { "name": "player", "template": "armedPlayer", "localPosition": [0, 0.05, 0] } ])");
        body = world().find("player/body");
        arms = body->get<playerWeaponsManager>();
        seconds(0.5f);
    }
    IKWeaponSystem& weapon() const { return *arms->currentIKWeapon; }
    playerWeaponSystem& gun() const { return *arms->currentWeaponSystem; }
    /// How far the farther hand is from its grip.
    float handsOff() const {
        float most = 0;
        for (const auto& hand : weapon().thirdPersonWeaponInfo->handsInfo) most = std::max(most, distance(hand->handTransform->position(), hand->position->position()));
        return most;
    }
    /// How far the grip of a weapon is from the palm.
    static float gripOff(const IKWeaponSystem& weapon, const IKWeaponsPosition& hand) { return distance(hand.handTransform->position() + hand.handTransform->forward() * 0.09f, weapon.weaponTransform->position()); }
    void draw() { arms->drawOrKeepWeapon(true), seconds(1.5f); }
    void aim() { arms->inputStartOrStopAimWeapon(true), seconds(0.6f); }
    ref<sceneObject> body;
    ref<playerWeaponsManager> arms;
};
