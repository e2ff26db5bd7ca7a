#pragma once
#include "blocks/timestamp.h"
#include "platform/scene/component.h"

class limbReach;
class particles;
class playerWeaponsManager;
class soundSource;

/// Replicates the weapon that a player holds: his game sends it, and in all others his doll shows a model.
class weaponInHands : public component {
public:
    struct modelInfo {
        std::string Name;  ///< As the weapon is called.
        ref<transform> model;
        ref<transform> kept, carried, aimed;  ///< Its poses: holstered, carried, aimed.
        ref<transform> rightHand, leftHand;   ///< Grip points.
        ref<particles> flash;
        ref<soundSource> sound;  ///< Of a shot.
        float noiseRadius = 0;   ///< Within which enemies hear it.
    };

    std::string held;  ///< Empty: none.
    bool aims = false;
    int shots = 0;                      ///< Since joining.
    ref<playerWeaponsManager> weapons;  ///< The local player's.
    std::vector<modelInfo> models;
    ref<limbReach> rightHand, leftHand;  ///< The doll's.
    float timeOfShot = 0.25f;            ///< Seconds for which it stays raised.

protected:
    void frame() override;

private:
    void updateSharedWeapon();
    void updateDollWeapon();
    int previousRounds = 0, shownShots = 0;
    bool hasShotCount = false;
    timestamp lastShot;
};
