#pragma once
#include "abilities/abilities/abilityInfo.h"
#include "blocks/screenParts.h"
#include "devices/lasers/laserPlayer.h"
#include "devices/lasers/laserShield.h"

/// Only for tests: a shield that throws each beam on at once, to where its player looks.
class handShield : public abilityInfo, public laserShield {
public:
    ref<sceneObject> shield;
    ref<laserPlayer> beam;
    ref<sceneObject> currentLaser;
    laser::laserType kind = laser::laserType::simple;

    void setLaser(ref<sceneObject> l, laser::laserType type) override { currentLaser = l, kind = type; }
    void activateLaserForceField(vector3 pos) override {
        show(shield, true);
        beam->object().setActive(true);
        beam->setLaserInfo(kind, currentLaser, pos);
    }
    void deactivateLaserForceField() override {
        show(shield, false);
        beam->object().setActive(false);
        beam->removeLaserInfo();
    }
    void setLaserRefractionLimit(int value) override { beam->setReflections(value); }
};
/// Who has it, in place of `{ "template": "character" }`.
inline constexpr const char* whoHasHandShield = R"("children": [ { "name": "body", "playerAbilitiesSystem": { "abilityInfoList": ["shieldInHand"] }, "children": [
    { "name": "shieldInHand", "handShield": { "Name": "Shield", "abilityEnabled": true, "shield": "wall", "beam": "beam" }, "children": [
        { "name": "beam", "active": false, "lineDrawer": { "materials": ["beam"] }, "laserPlayer": {} },
        { "name": "wall", "active": false, "layer": "Armor Surface", "localPosition": [0, 1.15, 0.95], "rigidBody": { "isKinematic": true }, "boxCollider": { "size": [1.5, 1.9, 0.12], "isTrigger": true } } ] } ] } ])";
