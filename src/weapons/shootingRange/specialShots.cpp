/*
 * Lets a lane cycle through kinds of shot and renews its group of targets. Choosing a kind changes
 * the lane's title, the projectile, the fire rate and the shot settings together. Damage, slowing
 * and contact all lead to noteHit, which counts one hit for each shot noted before it.
 */
#include "weapons/shootingRange/specialShots.h"
#include "abilities/effects/slowObject.h"
#include "damage/health.h"
#include "platform/physics/collider.h"
#include "weapons/firing/simpleWeaponSystem.h"
#include "weapons/shootingRange/shootingLane.h"

void specialShots::start() {
    choose(0);
    respawnTargets();
}

// With 3 kinds the index runs 0, 1, 2 and back to 0.
void specialShots::next() { choose(chosenIndex + 1 < kinds.size() ? chosenIndex + 1 : 0); }

void specialShots::choose(std::size_t which) {
    chosenIndex = which;
    const kind& selected = kinds.at(which);
    lane->title = selected.title;
    weapon->letGo();
    weapon->weaponProjectile = selected.projectile;
    weapon->weaponSettings.fireRate = selected.fireRate;
    static_cast<shotSettings&>(weapon->weaponSettings) = selected.settings;
}

void specialShots::respawnTargets() {
    respawnPending = false;
    // The old group goes before the new copy is made, so the two don't stand in the same place.
    if (targetGroup) world().destroy(targetGroup);
    targetGroup = world().copy(things, place->position(), place->rotation(), &object());
    if (!targetGroup) return;
    targetGroup->setActive(true);
    for (const auto& target : targetGroup->allBelow<health>(true)) {
        target->useEventOnDamageWithAttacker = true;
        // The copies are new objects, so their events must be bound again after each renewal.
        target->eventOnDamageWithAttacker.bindWithArgument(this, "noteHit", {});
    }
    for (const auto& slow : targetGroup->allBelow<slowObject>(true)) slow->eventOnReducedSpeed.bind(this, "noteHit");
}

void specialShots::frame() {
    if (respawnPending && lastShot.hasElapsed(timeToRenew)) respawnTargets();
}

void specialShots::noteShot() {
    lastShot.setToNow();
    respawnPending = canCountHit = true;
    lane->countShot();
}

void specialShots::noteHit() {
    // The flag is cleared by the first hit, so a shot that both hurts and slows a target counts
    // once.
    if (std::exchange(canCountHit, false)) lane->countHit();
}

void specialShots::noteContact(ref<collider> col) {
    // Only contacts with the group or something below it count, not those with walls or the floor.
    if (targetGroup && col && col->object().transform.isSameOrBelow(&targetGroup->transform)) noteHit();
}
