#include "weapons/firing/flamethrowerWeapon.h"
#include "platform/audio/soundSource.h"
#include "platform/graphics/particles.h"

void flamethrowerWeapon::setWeaponState(bool state) {
    if (reloading) state = false;
    if (weaponEnabled == state) return;
    weaponEnabled = state;
    if (state && weaponManager) ammoUse.begin(*weaponManager);
    lastTimeSoundPlayed.setToNow();
    initialSoundWaitChecked = false;
    if (mainParticleSystem) state ? mainParticleSystem->play() : mainParticleSystem->stop();
    if (mainAudioSource && !state) mainAudioSource->stop();
    if (useEventsOnWeaponStateChange) (state ? eventOnWeaponEnabled : eventOnWeaponDisabled)();
}

void flamethrowerWeapon::frame() {
    if (!weaponManager) return;
    if (ammoUse.tryContinue(*weaponManager, weaponEnabled, reloading, useEnergyRate, amountEnergyUsed)) playSoundIfDue();
    else disableWeapon();
}

void flamethrowerWeapon::playSoundIfDue() {
    if (!lastTimeSoundPlayed.hasElapsed(initialSoundWaitChecked ? playSoundRate : minDelayToPlaySound)) return;
    initialSoundWaitChecked = true;
    lastTimeSoundPlayed.setToNow();
    if (mainAudioSource) mainAudioSource->playOnce(soundEffect);
}
