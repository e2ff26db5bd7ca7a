#include "weapons/firing/simpleFiringComponent.h"
#include "core/MVX_Utils.h"
#include "platform/animation/clipPlayer.h"
#include "platform/audio/soundSource.h"
#include "platform/log.h"
#include "platform/time/clock.h"

void simpleFiringComponent::created() {
    firearmSettings& info = settings();
    info.ammoPerClip = info.clipSize;
    if (info.startWithEmptyClip) info.clipSize = 0;
    info.auxRemainAmmo = info.remainAmmo;
    originalWeaponSpeed = weaponSpeed;
    weaponHasAnimation = weaponAnimation && !info.animation.empty();
    if (weaponHasAnimation) weaponAnimation->setSpeed(info.animation, info.animationSpeed);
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
    if (!shellCreated && (!weaponHasAnimation || isFireAnimationOver())) {
        shellCreated = true;
        ejectShells();
    }
    if (reloading) return;
    const firearmSettings& info = settings();
    if (!info.isMagazineEmpty()) {
        if (weaponHasAnimation) updateFireAnimation();
    } else if (info.hasReserve() && info.autoReloadWhenClipEmpty) reloadWeapon(reloadTime());
}

// Rounds
void simpleFiringComponent::getAmmo(int amount) {
    firearmSettings& info = settings();
    const bool wasOutOfAmmo = info.remainAmmo <= 0 && info.isMagazineEmpty();
    info.auxRemainAmmo = info.remainAmmo += amount;
    if (wasOutOfAmmo && info.autoReloadWhenClipEmpty && isRaised()) manualReload();
}

void simpleFiringComponent::manualReload() {
    if (!reloading && settings().clipSize < magazineCapacity()) reloadWeapon(reloadTime());
}

void simpleFiringComponent::reloadWeapon(float waitTimeAmount) { reloadRoutine = waitToReload(waitTimeAmount); }

routine simpleFiringComponent::waitToReload(float waitTimeAmount) {
    setTriggerState(triggerState::ready);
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
