#pragma once
#include "blocks/occupants.h"
#include "platform/scene/component.h"

class canvas;
class firingComponent;
class playerInputManager;
class worldText;

/// A lane of a shooting range, and the zone in which its shooter stands. The weapon waits on a post, aims where he looks, and
/// hears his keys for as long as he stays. All that can be hurt below the lane counts as its targets.
class shootingLane : public component {
public:
    std::string title;
    ref<playerInputManager> keys;  ///< Of the lane: it calls `press` and `release`.
    ref<transform> eye;            ///< Stands where he looks from; what aims can name it.
    ref<transform> mount;          ///< Turns with it.
    ref<firingComponent> weapon;   ///< Spares him, and has its rounds shown.
    ref<worldText> board;
    ref<canvas> sight;                       ///< Over his own picture, for as long as he stays.
    ref<sceneObject> keysHint, gamepadHint;  ///< On it. Touch buttons need no hint.
    event<> pressed, released;
    event<bool> manned;                      ///< Somebody has come, or nobody is left.
    event<ref<sceneObject>> shooterChanged;  ///< The same with who it is.
    int shotsPerPress = 0;                   ///< A burst, which lets go by itself; 0: for as long as the key is held.
    int shots = 0, hits = 0;

    void press();
    void release();
    void reload();
    void takeRounds(int amount);  ///< Into the reserve.
    void countShot();
    void countHit();  ///< All that arrives in one frame is one hit: pellets are one shot, too.

    void noteHit(ref<sceneObject> attacker) {
        if (attacker && attacker == lastShooter) countHit();
    }

    bool isManned() const { return bool(shooter); }

protected:
    void start() override;
    void frame() override;
    void beforeDrawing() override;

    void triggerEntered(ref<collider> c) override { shooterZone.enter(c); }

    void triggerLeft(ref<collider> c) override { shooterZone.leave(c); }

    void switchedOff() override;

private:
    ref<sceneObject> findShooter() const;
    void setShooter(const ref<sceneObject>& newShooter);
    void setShootersWeaponsSuspended(bool state);
    void updateKeys();
    void updateHints();
    void endFiring();

    occupants shooterZone;
    ref<sceneObject> shooter, lastShooter;  // shots still fly when he has gone
    ref<transform> shooterCamera;
    std::string ammoText;
    std::tuple<int, int, std::string> shownScore{-1, 0, ""};
    std::vector<std::string> suspendedInputGroups;
    rotation mountRestRotation;
    std::uint64_t lastHitFrame = 0;
    int burstShotsLeft = 0;
    bool hadWeaponDrawn = false;
    bool isKeyDown = false, isFiring = false;  // the key, the weapon: a burst outlasts a short press
};
