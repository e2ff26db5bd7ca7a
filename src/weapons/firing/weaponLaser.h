#pragma once
#include "blocks/timestamp.h"
#include "devices/lasers/guidedLaser.h"
#include "weapons/firing/continuousAmmoUse.h"

/// A beam to where one looks; it burns what it touches, and bounces unless `lasertype` is `simple`.
class weaponLaser : public guidedLaser {
public:
    bool weaponLaserEnabled = false;
    float useEnergyRate = 0.5f;                   ///< Seconds between spends.
    int amountEnergyUsed = 1;                     ///< Rounds each time.
    bool useMinTimeToUseLaserDamageRate = false;  ///< Off: it burns in each frame.
    float minTimeToUseLaserDamageRate = 0;        ///< Seconds after switching on in which it burns each frame.
    float laserDamageRate = 0.5f;
    ref<soundClip> laserEffect;
    float playSoundRate = 0.5f;
    bool reloading = false;  ///< It ran dry, and stays off until there are rounds.
    ref<playerWeaponSystem> weaponManager;
    ref<soundSource> mainAudioSource;
    ref<sceneObject> laserLight;

    void enableWeaponLaser() { setWeaponLaserState(true); }

    void disableWeaponLaser() { setWeaponLaserState(false); }

    void setWeaponLaserState(bool state);
    void damageTarget(ref<sceneObject> target, vector3 direction, vector3 point);

protected:
    void created() override;
    void frame() override;

    void switchedOff() override { disableWeaponLaser(); }

private:
    void playWeaponSoundEffect();
    bool burnsSteadily() const;  // else at its rate

    void burn(const ref<sceneObject>& target, vector3 direction, vector3 point) override {
        if (weaponLaserEnabled) damageTarget(target, direction, point);
    }

    bool burnsAtEachBounce() const override { return true; }

    continuousAmmoUse ammoUse;
    bool canDamage = false;  // what it meets in this frame
    timestamp lastTimeLaserActive, lastTimeLaserDamage, lastTimeSoundPlayed;
};
