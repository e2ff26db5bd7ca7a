#pragma once
#include "devices/lasers/laser.h"
#include "weapons/firing/inside/supply.h"

struct ray;
struct rayHit;

/// A beam to where one looks, which burns what it touches; of the other kind, it bounces off surfaces.
class weaponLaser : public laser {
public:
    bool weaponLaserEnabled = false;
    float laserDamage = 0.3f;                           ///< Each time.
    layerMask layer{1};
    laserType lasertype = laserType::simple;
    int reflactionLimit = 10;
    float useEnergyRate = 0.5f;                         ///< Seconds between spends.
    int amountEnergyUsed = 1;                           ///< Rounds each time.
    bool useMinTimeToUseLaserDamageRate = false;        ///< Off: it burns in each frame.
    float minTimeToUseLaserDamageRate = 0;              ///< Seconds after switching on, from when it burns at its rate.
    float laserDamageRate = 0.5f;
    ref<soundClip> laserEffect;
    float playSoundRate = 0.5f;
    bool reloading = false;                             ///< It ran dry, and stays off until there are rounds.
    ref<playerWeaponSystem> weaponManager;
    ref<soundSource> mainAudioSource;
    ref<sceneObject> hitSmoke, hitSparks, laserLight;
    ref<sceneObject> currentLaser;                      ///< The level's beam that it has taken on.
    vector3 laserHitPosition;                           ///< Where that one met it.

    void enableWeaponLaser() { setWeaponLaserState(true); }
    void disableWeaponLaser() { setWeaponLaserState(false); }
    void setWeaponLaserState(bool state);
    void damageTarget(ref<sceneObject> target, vector3 direction, vector3 point);
    /// It takes on a level's beam: its kind, and the colour of the first since `removeLaserInfo`.
    void setLaserInfo(laserType type, ref<sceneObject> laserObject, vector3 hitPosition);
    void removeLaserInfo() { currentLaserRenderer = {}; }
    void setColor();

protected:
    void created() override;
    void frame() override;
    void switchedOff() override { disableWeaponLaser(); }

private:
    void playWeaponSoundEffect();
    bool meet(const ray& way, rayHit& hit);
    bool isDamageDue() const;
    void shine(const ray& view);
    void bounce(ray way);
    void shineIntoTheOpen();
    void showHit(const rayHit& hit);
    void hideHit();
    ref<::lineDrawer> currentLaserRenderer;
    supply rounds;
    bool canDamage = false;                             // in this frame, all that it meets
    moment lastTimeLaserActive, lastTimeLaserDamage, lastTimeSoundPlayed;
};
