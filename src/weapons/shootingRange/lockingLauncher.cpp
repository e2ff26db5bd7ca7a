/*
 * Marks targets while the trigger is held and shoots at them when it is let go. press refuses
 * during a reload or with an empty magazine; frame then adds targets, and release fits the muzzles
 * to their number before shooting. beforeDrawing moves the marks onto the targets.
 */
#include "weapons/shootingRange/lockingLauncher.h"

void lockingLauncher::created() {
    simpleWeaponSystem::created();
    allMuzzles = weaponSettings.projectilePosition;
}

void lockingLauncher::limitMuzzles(std::size_t maxCount) {
    weaponSettings.projectilePosition = allMuzzles;
    // Taking the smaller number keeps resize from adding empty muzzles: 6 targets on 4 muzzles
    // give 4.
    weaponSettings.projectilePosition.resize(std::min(maxCount, allMuzzles.size()));
}

void lockingLauncher::press() {
    if (weaponSettings.isMagazineEmpty() && !weaponSettings.hasReserve()) playWeaponSoundEffect(false);
    if (reloading || weaponSettings.isMagazineEmpty()) return;
    limitMuzzles(static_cast<std::size_t>(weaponSettings.clipSize));
    setTriggerState(triggerState::marking);
}

void lockingLauncher::release() {
    if (trigger != triggerState::marking) return;
    limitMuzzles(locatedEnemies.size());
    if (!locatedEnemies.empty()) shoot();
    else playWeaponSoundEffect(false);  // it has found nobody
    if (trigger == triggerState::marking) setTriggerState(triggerState::ready);
}

void lockingLauncher::frame() {
    simpleWeaponSystem::frame();
    if (trigger != triggerState::marking) return;
    const std::size_t countBefore = locatedEnemies.size();
    updateMarks(farthest, targetToDamageLayer);
    // Sounds once for a frame in which the list grew, even if it grew by two.
    if (locatedEnemies.size() > countBefore) playSound(markSound);
}

void lockingLauncher::beforeDrawing() {
    for (std::size_t i = 0; i < marks.size(); ++i) {
        // Marks beyond the number of targets, and those whose target is gone, are hidden.
        const bool isShown = i < locatedEnemies.size() && locatedEnemies[i];
        if (marks[i]->isActive() != isShown) marks[i]->setActive(isShown);
        if (isShown) marks[i]->transform.setPosition(locatedEnemies[i]->transform.position());
    }
}
