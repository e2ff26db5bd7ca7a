#include "weapons/firing/flamethrowerWeapon.h"
#include "platform/audio/soundSource.h"
#include "platform/graphics/particles.h"

void flamethrowerWeapon::setWeaponState(bool state) {
    if (reloading) state = false;
    if (weaponEnabled == state) return;
    weaponEnabled = state;
    if (state && weaponManager) rounds.begin(*weaponManager);
    lastTimeSoundPlayed.set();
    initialSoundWaitChecked = false;
    if (mainParticleSystem) state ? mainParticleSystem->play() : mainParticleSystem->stop();
    if (mainAudioSource && !state) mainAudioSource->stop();
    if (useEventsOnWeaponStateChange) (state ? eventOnWeaponEnabled : eventOnWeaponDisabled)();
}
void flamethrowerWeapon::frame() {
    if (!weaponManager) return;
    if (rounds.serves(*weaponManager, weaponEnabled, reloading, useEnergyRate, amountEnergyUsed)) checkSound();
    else disableWeapon();
}
void flamethrowerWeapon::checkSound() {
    if (!lastTimeSoundPlayed.isOver(initialSoundWaitChecked ? playSoundRate : minDelayToPlaySound)) return;
    initialSoundWaitChecked = true;
    lastTimeSoundPlayed.set();
    if (mainAudioSource) mainAudioSource->playOnce(soundEffect);
}
