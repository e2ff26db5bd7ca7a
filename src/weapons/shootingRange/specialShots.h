#pragma once
#include "blocks/timestamp.h"
#include "weapons/firing/shotSettings.h"

class collider;
class shootingLane;
class simpleWeaponSystem;

/// Lets the shooter of a lane choose what its weapon fires, and sets up again what the last shots have done away with.
class specialShots : public component {
public:
    struct kind {
        std::string title;
        ref<sceneObject> projectile;
        float fireRate = 1;  ///< Seconds from shot to shot.
        shotSettings settings;
    };

    std::vector<kind> kinds;
    ref<shootingLane> lane;
    ref<simpleWeaponSystem> weapon;
    ref<sceneObject> things;  ///< The template of what stands there.
    ref<transform> place;     ///< And where.
    float timeToRenew = 8;    ///< Seconds after the last shot.

    void next();
    void noteShot();
    void noteHit();                       ///< Once for each shot, however often it hurts.
    void noteContact(ref<collider> col);  ///< The same, if that is one of the things.

protected:
    void start() override;
    void frame() override;

private:
    void choose(std::size_t which);
    void respawnTargets();
    std::size_t chosenIndex = 0;
    ref<sceneObject> targetGroup;
    timestamp lastShot;
    bool respawnPending = false, canCountHit = false;
};
