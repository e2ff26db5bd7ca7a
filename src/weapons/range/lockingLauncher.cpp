/*
 * Holding the trigger gathers targets frame by frame, and letting go shoots from as many muzzles
 * as there are targets. Both steps cut the muzzle list in the weapon settings to size, starting
 * from the full copy taken at creation.
 */
#include "weapons/range/lockingLauncher.h"

void lockingLauncher::created() {
    simpleWeaponSystem::created();
    muzzles = weaponSettings.projectilePosition;
}
void lockingLauncher::useMuzzles(std::size_t most) {
    weaponSettings.projectilePosition = muzzles;
    // The full list is put back first, since a shortened one has lost its entries. With 4 muzzles,
    // 2 targets leave 2, and 6 targets leave 4.
    weaponSettings.projectilePosition.resize(std::min(most, muzzles.size()));
}
void lockingLauncher::press() {
    if (weaponSettings.isEmpty() && !weaponSettings.hasReserve()) playWeaponSoundEffect(false);
    if (reloading || weaponSettings.isEmpty()) return;
    useMuzzles(static_cast<std::size_t>(weaponSettings.clipSize));
    pull(triggers::locking);
}
void lockingLauncher::release() {
    if (trigger != triggers::locking) return;
    useMuzzles(locatedEnemies.size());
    if (!locatedEnemies.empty()) shoot();
    else playWeaponSoundEffect(false);                  // it has found nobody
    // A state that was set during the shot is kept; only a trigger still locking is freed.
    if (trigger == triggers::locking) pull(triggers::free);
}
void lockingLauncher::frame() {
    simpleWeaponSystem::frame();
    if (trigger != triggers::locking) return;
    const std::size_t before = locatedEnemies.size();
    lockTarget(farthest, targetToDamageLayer);
    if (locatedEnemies.size() > before) playSound(markSound);
}
void lockingLauncher::beforeDrawing() {
    for (std::size_t i = 0; i < marks.size(); ++i) {
        const bool isShown = i < locatedEnemies.size() && locatedEnemies[i];
        if (marks[i]->isActive() != isShown) marks[i]->setActive(isShown);
        if (isShown) marks[i]->transform.setPosition(locatedEnemies[i]->transform.position());
    }
}
