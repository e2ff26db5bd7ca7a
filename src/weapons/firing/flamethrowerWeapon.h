#pragma once
#include "weapons/firing/continuousAmmoUse.h"

class particles;

/// Flames and their noise for as long as the trigger is held. What they touch learns of it from the particles.
class flamethrowerWeapon : public component {
public:
    bool weaponEnabled = false;
    float useEnergyRate = 0.1f;  ///< Seconds between spends.
    int amountEnergyUsed = 1;    ///< Rounds each time.
    ref<soundClip> soundEffect;
    float playSoundRate = 0.5f, minDelayToPlaySound = 0;
    bool reloading = false;  ///< It ran dry, and stays off until there are rounds.
    bool useEventsOnWeaponStateChange = false;
    event<> eventOnWeaponEnabled, eventOnWeaponDisabled;
    ref<playerWeaponSystem> weaponManager;
    ref<particles> mainParticleSystem;
    ref<soundSource> mainAudioSource;

    void enableWeapon() { setWeaponState(true); }

    void disableWeapon() { setWeaponState(false); }

    void setWeaponState(bool state);

protected:
    void frame() override;

    void switchedOff() override { disableWeapon(); }

private:
    void playSoundIfDue();
    continuousAmmoUse ammoUse;
    timestamp lastTimeSoundPlayed;
    bool initialSoundWaitChecked = false;
};
