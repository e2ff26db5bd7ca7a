#include "weapons/firing/simpleFiringComponent.h"
#include "core/MVX_Utils.h"
#include "platform/animation/clipPlayer.h"
#include "platform/audio/soundSource.h"
#include "platform/log.h"
#include "platform/time/clock.h"

void simpleFiringComponent::created() {
    firearmSettings& weapon = settings();
    weapon.ammoPerClip = weapon.clipSize;
    if (weapon.startWithEmptyClip) weapon.clipSize = 0;
    weapon.auxRemainAmmo = weapon.remainAmmo;
    originalWeaponSpeed = weaponSpeed;
    weaponHasAnimation = weaponAnimation && !weapon.animation.empty();
    if (weaponHasAnimation) weaponAnimation->setSpeed(weapon.animation, weapon.animationSpeed);
    shellCreated = true;
}

// Seen and heard
ref<soundSource> simpleFiringComponent::nextSoundSource() {
    if (!weaponsEffectsSource) logWarning("WARNING: no audio source attached on " + object().name + " weapon");
    return weaponsEffectsSource;
}
float simpleFiringComponent::emptyClickPitch() const { return gameTime().scale; }
void simpleFiringComponent::playSound(ref<soundClip> clipToPlay) {
    if (!weaponsEffectsSource || !clipToPlay) return;
    MVX_Utils::checkAudioSourcePitch(weaponsEffectsSource);
    weaponsEffectsSource->playOnce(clipToPlay);
}
void simpleFiringComponent::updateShellsAndReload() {
    if (!shellCreated && (!weaponHasAnimation || isFireClipOver())) {
        shellCreated = true;
        ejectShells();
    }
    if (reloading) return;
    const firearmSettings& weapon = settings();
    if (!weapon.isEmpty()) {
        if (weaponHasAnimation) rewindFireClip();
    } else if (weapon.hasReserve() && weapon.autoReloadWhenClipEmpty) reloadWeapon(reloadTime());
}

// Rounds
void simpleFiringComponent::getAmmo(int amount) {
    firearmSettings& weapon = settings();
    const bool wasOutOfAmmo = weapon.remainAmmo <= 0 && weapon.isEmpty();
    weapon.auxRemainAmmo = weapon.remainAmmo += amount;
    if (wasOutOfAmmo && weapon.autoReloadWhenClipEmpty && isRaised()) manualReload();
}
void simpleFiringComponent::manualReload() {
    if (!reloading && settings().clipSize < capacity()) reloadWeapon(reloadTime());
}
void simpleFiringComponent::reloadWeapon(float waitTimeAmount) { reloadRoutine = waitToReload(waitTimeAmount); }
routine simpleFiringComponent::waitToReload(float waitTimeAmount) {
    setTriggerState(triggerState::free);
    if (!settings().hasReserve()) {
        playWeaponSoundEffect(false);
        co_return;
    }
    const scopedFlag guard(reloading, reloadRoutine);
    playSound(settings().reloadSoundEffect);
    if (settings().dropClipWhenReload) dropMagazine();
    co_await seconds(waitTimeAmount);
    checkRemainAmmo();
}
