/*
 * Takes control, view, HUD and weapon from a player for the time a thing is used, and returns them
 * afterwards. `know()` finds the player's parts, `take()` places holds on them in the name of one
 * component, and `giveBack()` releases the holds under that same name. What isn't a hold, such as
 * hidden objects, the cursor speed or a weapon to draw again, is remembered in private fields that
 * `giveBack()` empties as it restores them. Parts other than the controller may be missing; their
 * steps are then skipped.
 */
#include "devices/core/borrowedPlayer.h"
#include "abilities/powers/otherPowers.h"
#include "camera/headBob.h"
#include "character/locomotion/playerController.h"
#include "core/playerComponentsManager.h"
#include "input/touch/mouseCursorController.h"
#include "melee/grab/grabObjects.h"
#include "platform/graphics/camera.h"
#include "ui/menuPause.h"
#include "weapons/manager/playerWeaponsManager.h"

void borrowedPlayer::know(const ref<sceneObject>& who) {
    player = who;
    controller = partOf(who, &playerComponentsManager::mainPlayerController);
    camera = partOf(who, &playerComponentsManager::mainPlayerCamera);
    head = partOf(who, &playerComponentsManager::mainHeadBob);
    eyes = partOf(who, &playerComponentsManager::mainHeadTrack);
    menus = partOf(who, &playerComponentsManager::mainPauseManager);
    weapons = partOf(who, &playerComponentsManager::mainPlayerWeaponsManager);
    hands = partOf(who, &playerComponentsManager::mainGrabObjects);
    powers = partOf(who, &playerComponentsManager::mainOtherPowers);
}

void borrowedPlayer::take(const wishes& wanted, const ref<component>& by) {
    // A second `take()` changes nothing, so the first holder and the remembered values survive.
    // Without a controller nothing is taken and `isTaken()` stays false.
    if (isTaken() || !controller) return;
    by_ = by;
    if (head) head->stopAllHeadbobMovements();
    if (powers && powers->running) powers->stopRun();
    using held = playerController::held;
    for (const held what : {held::usingDevice, held::movement, held::look, held::headBob, held::footsteps, held::useIcon}) controller->hold(what, by);
    takeWeapon(wanted);
    takeBody(wanted);
    if (menus) takeScreen(wanted);
}
void borrowedPlayer::takeWeapon(const wishes& wanted) {
    // Must be settled before `takeBody()`, which reads it to decide about the mesh. It stays false
    // unless `keepsWeapon` is wished.
    inFirstPerson_ = wanted.keepsWeapon && controller->isPlayerOnFirstPerson();
    if (weapons) {
        weapons->setUsingDeviceState(true);
        // Being in the middle of a weapon change counts as having one out. With
        // `onlyInFirstPerson`, a player in third person gets neither call below and no weapon
        // drawn at the end.
        const bool keeps = wanted.keepsWeapon && (inFirstPerson_ || !wanted.onlyInFirstPerson) && (weapons->isUsingWeapons() || weapons->changingWeapon);
        drawsWeapon_ = keeps && wanted.drawsWeaponAgain;
        if (keeps) wanted.atOnce ? weapons->checkIfDisableCurrentWeapon() : weapons->checkIfKeepSingleOrDualWeapon();
        if (wanted.hidesWeaponsCamera && weapons->carryingWeaponInFirstPerson && weapons->weaponsCamera) {
            hiddenWeaponsCamera_ = &weapons->weaponsCamera->object();
            hiddenWeaponsCamera_->setActive(false);
        }
    }
    if (hands) hands->checkToDropObjectIfNotPhysicalWeaponElseKeepWeapon();
}
void borrowedPlayer::takeBody(const wishes& wanted) {
    const auto figure = controller->getGravityCenter();
    // A body that is already inactive isn't remembered, so `giveBack()` won't show what something
    // else had hidden.
    if (wanted.hidesBody && figure && figure->object().isActive()) {
        hiddenBody_ = &figure->object();
        hiddenBody_->setActive(false);
    }
    meshShown_ = wanted.showsMeshInFirstPerson && inFirstPerson_;
    if (meshShown_) controller->showBodyInOwnView(true);
}
void borrowedPlayer::takeScreen(const wishes& wanted) {
    using held = menuPause::held;
    menus->hold(held::dynamicElements, by_);
    menus->hold(held::touchZones, by_);
    // `hidesSecondaryHUD` is on by default, so the wish to hide everything has to be asked first.
    if (wanted.hidesAllHUD) menus->hold(held::HUD, by_);
    else if (wanted.hidesSecondaryHUD) menus->hold(held::secondaryHUD, by_);
    if (wanted.hidesTouchControls) menus->hold(held::touchControls, by_);
    if (!wanted.cursor) return;
    menus->hold(held::cursor, by_);
    // The old speed is kept for `giveBack()`, where 0 means that there is nothing to restore.
    if (const auto& pointer = menus->mouseCursorControllerManager; pointer && wanted.cursorSpeed > 0) cursorSpeed_ = std::exchange(pointer->cursorSpeedOnGame, wanted.cursorSpeed);
}

void borrowedPlayer::giveBack() {
    // Emptied before anything else is called, so a second call, even one from within these steps,
    // returns at once.
    const auto by = std::exchange(by_, nullptr);
    if (!by) return;
    if (const auto figure = std::exchange(hiddenBody_, nullptr)) figure->setActive(true);
    if (const auto eye = std::exchange(hiddenWeaponsCamera_, nullptr)) eye->setActive(true);
    if (controller) {
        // Asks for the view of this moment, since the player may have changed it after `take()`.
        if (std::exchange(meshShown_, false)) controller->showBodyInOwnView(!controller->isPlayerOnFirstPerson());
        controller->letGoAll(by);
    }
    if (weapons) weapons->setUsingDeviceState(false);
    if (weaponLowered_) lowerWeapon(false);
    // The wish is cleared even when nothing is drawn, so it can't leak into the next use. A dead
    // player, or one with a weapon already out, draws none.
    if (std::exchange(drawsWeapon_, false) && weapons && controller && !controller->isPlayerDead() && !weapons->isUsingWeapons()) weapons->checkIfDrawSingleOrDualWeapon();
    if (!menus) return;
    if (const float speed = std::exchange(cursorSpeed_, 0.f); speed > 0) menus->setMouseCursorControllerSpeedOnGameValue(speed);
    menus->letGoAll(by);
}
void borrowedPlayer::lowerWeapon(bool state) {
    weaponLowered_ = state;
    if (weapons) weapons->carryWeaponInLowerPositionActive = state;
    if (hands) hands->enableOrDisableGeneralCursorFromExternalComponent(!state);
}
