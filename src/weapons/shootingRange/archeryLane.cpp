/*
 * Makes the archer's bow the lane's weapon and turns the key into a bend and a shot. Letting go
 * only keeps the request; frame fires it once the bow is up and the key is released. Each change
 * of archer first passes through takeBowBack, which unbinds the old bow from the lane's shot
 * count.
 */
#include "weapons/shootingRange/archeryLane.h"
#include "blocks/getFrom.h"
#include "core/remoteEventSystem.h"
#include "weapons/bow/bowSystem.h"
#include "weapons/firing/simpleWeaponSystem.h"
#include "weapons/shootingRange/shootingLane.h"

void archeryLane::setArcher(ref<sceneObject> newArcher) {
    takeBowBack();
    bow = newArcher ? newArcher->get<bowSystem>() : nullptr;
    if (waitingBow) waitingBow->setActive(!bow);
    if (!bow) return;
    archer = newArcher;
    remoteEventSystem::callEvents(getFrom<remoteEventSystem>(archer), {"Take Bow"});
    bowWeapon = bow->getCurrentSimpleWeaponSystem();
    lane->weapon = bowWeapon;
    if (!bowWeapon) return;
    if (!bowWeapon->hasAnyAmmo()) bowWeapon->getAndUpdateAmmo(quiver);
    bowWeapon->projectileEventOnFire.bind(lane, "countShot");
}

void archeryLane::takeBowBack() {
    isPulling = isShotPending = false;
    lane->weapon = nullptr;
    if (bowWeapon) bowWeapon->projectileEventOnFire.remove(lane);
    bowWeapon = nullptr;
    remoteEventSystem::callEvents(getFrom<remoteEventSystem>(archer), {"Put Bow Away"});
    archer = nullptr;
    bow = nullptr;
}

void archeryLane::pull() {
    if (!bow) return;
    bow->inputSetAimBowState(true);
    // Both stay false if the bow did not come up, so letting go then shoots nothing.
    isPulling = isShotPending = bow->bowLoadedActive;
}

/// In a menu he only lowers it.
void archeryLane::loose() {
    isPulling = false;
    isShotPending = isShotPending && bow && bow->canUseWeaponsInput() && gameTime().scale > 0;
}

void archeryLane::frame() {
    if (!bow || !bow->bowLoadedActive || isPulling) return;
    if (isShotPending && !bow->arrowIsFired) {
        bow->inputFireArrow();
        // No arrow has left yet, so the request stays and the next frame tries again.
        if (!bow->arrowIsFired) return;
        isShotPending = false;
        lastShot.setToNow();
    }
    constexpr double followThrough = 0.4;
    // After a shot the bow stays raised for 0.4 seconds; a cancelled one doesn't set lastShot, so
    // it adds no wait.
    if (!isShotPending && lastShot.hasElapsed(followThrough)) bow->inputSetAimBowState(false);
}
