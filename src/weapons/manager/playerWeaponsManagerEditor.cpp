// The editor of what is fitted to the weapon in hand: who may open it, and what the character can't do meanwhile.
#include "camera/playerCamera.h"
#include "character/ik/headTrack.h"
#include "character/locomotion/playerControllerHeld.h"
#include "core/gameManager.h"
#include "devices/core/usingDevicesSystem.h"
#include "melee/grab/grabObjects.h"
#include "ui/menuPause.h"
#include "weapons/attachments/weaponAttachmentSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/inside/playerWeaponsManager.h"

void playerWeaponsManager::inputEditWeaponAttachments() {
    if (!generalWeaponsInputActive || !openWeaponAttachmentsMenuEnabled || (!canMove && !editingWeaponAttachments)) return;
    if (!weaponsModeActive || !anyWeaponAvailable || !isPlayerCarringWeapon() || isAimingWeapons()) return;
    if (weaponsAreMoving() || currentWeaponIsMoving() || !inner->isCurrentSelected()) return;
    if (!isActionActiveInPlayer()) editWeaponAttachments();         // an act has the hands
}
void playerWeaponsManager::editWeaponAttachments() {
    const bool opens = !editingWeaponAttachments;
    if (playerManager->usingDevice || (gameSystemManager && gameSystemManager->gamePaused)) return;
    if (opens && (playerManager->playerMenuActive || (usingDevicesManager && usingDevicesManager->hasDeviceToUse()))) return;

    const auto fittedTo = [&](const ref<IKWeaponSystem>& weapon) {
        const ref<weaponAttachmentSystem> its = weapon ? weapon->getWeaponAttachmentSystem() : nullptr;
        const bool canOpen = opens && its && weapon->carrying && its->canBeOpened();
        return its && (its->editingAttachments || canOpen) ? its : nullptr;
    };
    currentWeaponAttachmentSystem = usingDualWeapon ? nullptr : fittedTo(currentIKWeapon);
    currentRightWeaponAttachmentSystem = usingDualWeapon ? fittedTo(currentRightIKWeapon) : nullptr;
    currentLeftWeaponAttachmentSystem = usingDualWeapon ? fittedTo(currentLeftIkWeapon) : nullptr;
    const ref<weaponAttachmentSystem> right = currentRightWeaponAttachmentSystem, left = currentLeftWeaponAttachmentSystem;
    const ref<weaponAttachmentSystem> leader = right ? right : left ? left : currentWeaponAttachmentSystem;      // moves the camera
    if (!leader) return;
    editingWeaponAttachments = opens;
    leader->secondaryWeaponAttachmentSystem = leader == left ? nullptr : left;
    for (const auto& its : {left, right, currentWeaponAttachmentSystem}) {       // the leader last: it may change the view
        if (!its) continue;
        its->usingDualWeapon = usingDualWeapon;
        its->adjustThirdPersonCameraActive = its == leader;
        its->openOrCloseWeaponAttachmentEditor(opens);
    }
}
void playerWeaponsManager::openOrCloseWeaponAttachmentEditor(bool state, bool disableHUDWhenEditingAttachments) {
    if (pauseManager) {
        pauseManager->openOrCloseIngameMenu("Player Weapons Manager", state, nullptr, false, true);
        if (!state) pauseManager->letGo(menuPause::held::HUD, this);
        else if (disableHUDWhenEditingAttachments) pauseManager->hold(menuPause::held::HUD, this);
    }
    playerManager->hold({playerController::held::headBob, playerController::held::headTracking}, this, state);
    if (headTrackManager) headTrackManager->setSmoothHeadTrackDisableState(state);
    if (grabObjectsManager) grabObjectsManager->enableOrDisableGeneralCursorFromExternalComponent(!state);
    enableOrDisableGeneralWeaponCursor(!state);
}
/// All at once, for both of a pair, whoever begins.
void playerWeaponsManager::cancelWeaponAttachmentEditor(bool disableHUDWhenEditingAttachments) {
    if (!std::exchange(editingWeaponAttachments, false)) return;
    for (const auto& its : {currentLeftWeaponAttachmentSystem, currentRightWeaponAttachmentSystem, currentWeaponAttachmentSystem}) if (its) its->cancelWeaponAttachmentEditor();
    openOrCloseWeaponAttachmentEditor(false, disableHUDWhenEditingAttachments);
}
void playerWeaponsManager::setChangeTypeOfViewState() { if (playerCameraManager) playerCameraManager->changeTypeView(); }
void playerWeaponsManager::checkPressedAttachmentButton(ref<uiButton> pressedButton) {
    inner->forEachCurrent([&](const IKWeaponSystem& weapon) { if (const auto its = weapon.getWeaponAttachmentSystem()) its->checkPressedAttachmentButton(pressedButton); });
}
