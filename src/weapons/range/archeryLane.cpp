#include "weapons/range/archeryLane.h"
#include "blocks/on.h"
#include "core/remoteEventSystem.h"
#include "weapons/bow/bowSystem.h"
#include "weapons/firing/simpleWeaponSystem.h"
#include "weapons/range/shootingLane.h"

void archeryLane::setArcher(ref<sceneObject> who) {
    takeBowBack();
    bow = who ? who->get<bowSystem>() : nullptr;
    if (waitingBow) waitingBow->setActive(!bow);
    if (!bow) return;
    archer = who;
    remoteEventSystem::callAll(on<remoteEventSystem>(archer), {"Take Bow"});
    arrows = bow->getCurrentSimpleWeaponSystem();
    lane->weapon = arrows;
    if (!arrows) return;
    if (!arrows->hasAnyAmmo()) arrows->getAndUpdateAmmo(quiver);
    arrows->projectileEventOnFire.bind(lane, "countShot");
}
void archeryLane::takeBowBack() {
    pulls = shoots = false;
    lane->weapon = nullptr;
    if (arrows) arrows->projectileEventOnFire.remove(lane);
    arrows = nullptr;
    remoteEventSystem::callAll(on<remoteEventSystem>(archer), {"Put Bow Away"});
    archer = nullptr;
    bow = nullptr;
}

void archeryLane::pull() {
    if (!bow) return;
    bow->inputSetAimBowState(true);
    pulls = shoots = bow->bowLoadedActive;
}
/// In a menu he only lowers it.
void archeryLane::loose() {
    pulls = false;
    shoots = shoots && bow && bow->canUseWeaponsInput() && gameTime().scale > 0;
}
void archeryLane::frame() {
    if (!bow || !bow->bowLoadedActive || pulls) return;
    if (shoots && !bow->arrowIsFired) {
        bow->inputFireArrow();
        if (!bow->arrowIsFired) return;
        shoots = false;
        shot.set();
    }
    constexpr double followThrough = 0.4;
    if (!shoots && shot.isOver(followThrough)) bow->inputSetAimBowState(false);
}
