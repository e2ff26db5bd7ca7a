/*
 * Switches a lane's weapon among several kinds of shot and sets up fresh targets some time after
 * the last one. noteShot arms both the renewal and the count of one hit, which the first hit after
 * it uses up.
 */
#include "weapons/range/specialShots.h"
#include "abilities/effects/slowObject.h"
#include "damage/health.h"
#include "platform/physics/collider.h"
#include "weapons/firing/simpleWeaponSystem.h"
#include "weapons/range/shootingLane.h"

void specialShots::start() {
    choose(0);
    renew();
}
void specialShots::next() { choose(chosen + 1 < kinds.size() ? chosen + 1 : 0); }
void specialShots::choose(std::size_t which) {
    chosen = which;
    const kind& now = kinds.at(which);
    lane->title = now.title;
    // The trigger is let go before the projectile and settings change, so no firing carries over
    // from one kind to the next.
    weapon->letGo();
    weapon->weaponProjectile = now.projectile;
    weapon->weaponSettings.fireRate = now.fireRate;
    // Overwrites just the shotSettings part; the other weapon settings stay as they were.
    static_cast<shotSettings&>(weapon->weaponSettings) = now.settings;
}
void specialShots::renew() {
    touched = false;
    if (standing) world().destroy(standing);
    standing = world().copy(things, place->position(), place->rotation(), &object());
    if (!standing) return;
    standing->setActive(true);
    for (const auto& target : standing->allBelow<health>(true)) {
        target->useEventOnDamageWithAttacker = true;
        target->eventOnDamageWithAttacker.bindWith(this, "noteHit", {});
    }
    for (const auto& slow : standing->allBelow<slowObject>(true)) slow->eventOnReducedSpeed.bind(this, "noteHit");
}
void specialShots::frame() {
    // Each shot sets lastShot again, so the wait starts over while somebody keeps shooting.
    if (touched && lastShot.isOver(timeToRenew)) renew();
}
void specialShots::noteShot() {
    lastShot.set();
    touched = flies = true;
    lane->countShot();
}
void specialShots::noteHit() {
    if (std::exchange(flies, false)) lane->countHit();
}
void specialShots::noteContact(ref<collider> col) {
    if (standing && col && col->object().transform.isSameOrBelow(&standing->transform)) noteHit();
}
