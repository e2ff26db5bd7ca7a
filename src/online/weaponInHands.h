#pragma once
#include "blocks/timestamp.h"
#include "platform/scene/component.h"

class limbReach;
class particles;
class playerWeaponsManager;
class soundSource;

/// Which weapon a player of a room holds, and how: his own game tells it, and in all others his doll has a model of it.
class weaponInHands : public component {
public:
    struct modelInfo {
        std::string Name;                     ///< As the weapon is called.
        ref<transform> model;
        ref<transform> kept, carried, aimed;  ///< Where it is, beside it.
        ref<transform> rightHand, leftHand;   ///< Where they hold it.
        ref<particles> flash;
        ref<soundSource> sound;               ///< Of a shot.
        float noiseRadius = 0;                ///< Within which enemies hear it.
    };
    std::string held;                         ///< None: empty hands.
    bool aims = false;
    int shots = 0;                            ///< Since he came.
    ref<playerWeaponsManager> weapons;        ///< His own.
    std::vector<modelInfo> models;
    ref<limbReach> rightHand, leftHand;       ///< The doll's.
    float timeOfShot = 0.25f;                 ///< Seconds for which it stays raised.

protected:
    void frame() override;

private:
    void recordWeapon();
    void updateDoll();
    int lastRounds = 0, shownShots = 0;
    bool isInitialised = false;
    timestamp lastShot;
};
