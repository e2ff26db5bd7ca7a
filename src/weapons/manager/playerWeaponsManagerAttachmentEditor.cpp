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
    if (weaponsAreMoving() || currentWeaponIsMoving() || !inner->isWeaponSelected()) return;
    if (!isActionActiveInPlayer()) editWeaponAttachments();  // an act has the hands
}

void playerWeaponsManager::editWeaponAttachments() {
    const bool opens = !editingWeaponAttachments;
    if (playerManager->usingDevice || (gameSystemManager && gameSystemManager->gamePaused)) return;
    if (opens && (playerManager->playerMenuActive || (usingDevicesManager && usingDevicesManager->hasDeviceToUse()))) return;

    const auto editableAttachments = [&](const ref<IKWeaponSystem>& weapon) {
        const ref<weaponAttachmentSystem> attachments = weapon ? weapon->getWeaponAttachmentSystem() : nullptr;
        const bool canOpen = opens && attachments && weapon->carrying && attachments->canBeOpened();
        return attachments && (attachments->editingAttachments || canOpen) ? attachments : nullptr;
    };
    currentWeaponAttachmentSystem = usingDualWeapon ? nullptr : editableAttachments(currentIKWeapon);
    currentRightWeaponAttachmentSystem = usingDualWeapon ? editableAttachments(currentRightIKWeapon) : nullptr;
    currentLeftWeaponAttachmentSystem = usingDualWeapon ? editableAttachments(currentLeftIkWeapon) : nullptr;
    const ref<weaponAttachmentSystem> right = currentRightWeaponAttachmentSystem, left = currentLeftWeaponAttachmentSystem;
    const ref<weaponAttachmentSystem> leader = right ? right : left ? left : currentWeaponAttachmentSystem;  // moves the camera
    if (!leader) return;
    editingWeaponAttachments = opens;
    leader->secondaryWeaponAttachmentSystem = leader == left ? nullptr : left;
    for (const auto& attachments : {left, right, currentWeaponAttachmentSystem}) {  // the leader last: it may change the view
        if (!attachments) continue;
        attachments->usingDualWeapon = usingDualWeapon;
        attachments->adjustThirdPersonCameraActive = attachments == leader;
        attachments->openOrCloseWeaponAttachmentEditor(opens);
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
    for (const auto& attachments : {currentLeftWeaponAttachmentSystem, currentRightWeaponAttachmentSystem, currentWeaponAttachmentSystem})
        if (attachments) attachments->cancelWeaponAttachmentEditor();
    openOrCloseWeaponAttachmentEditor(false, disableHUDWhenEditingAttachments);
}

void playerWeaponsManager::setChangeTypeOfViewState() {
    if (playerCameraManager) playerCameraManager->changeTypeView();
}

void playerWeaponsManager::checkPressedAttachmentButton(ref<uiButton> pressedButton) {
    inner->forEachCurrentWeapon([&](const IKWeaponSystem& weapon) {
        if (const auto attachments = weapon.getWeaponAttachmentSystem()) attachments->checkPressedAttachmentButton(pressedButton);
    });
}
