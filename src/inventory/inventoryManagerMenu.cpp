// The menu: opening and closing, the chosen slot, messages. Closing ends whatever the screen does.
#include "blocks/screenParts.h"
#include "character/locomotion/playerController.h"
#include "devices/core/usingDevicesSystem.h"
#include "input/playerInputManager.h"
#include "inventory/inventoryListManager.h"
#include "inventory/inventoryManager.h"
#include "inventory/inventoryMenuIconElement.h"
#include "inventory/inventoryMenuPanelsSystem.h"
#include "inventory/inventoryQuickAccessSlotsSystem.h"
#include "inventory/inventorySlotOptionsButtons.h"
#include "inventory/pickups/pickUpObject.h"
#include "inventory/useInventoryObject.h"
#include "platform/audio/soundSource.h"
#include "platform/ui/uiButton.h"
#include "platform/ui/uiImage.h"
#include "platform/ui/uiLayout.h"
#include "platform/ui/uiRawImage.h"
#include "platform/ui/uiScrollView.h"
#include "ui/menuPause.h"
#include "weapons/manager/playerWeaponsManager.h"

void inventoryManager::setMenuMode(menuModes next) {
    if (menuMode == menuModes::combining && next != menuModes::combining)
        disableObjectsToCombineIcon(), setCombineIcontPressedState(false, currentInventoryObject);
    menuMode = next;
    inventoryOpened = next != menuModes::closed;
    examiningObject = next == menuModes::examining || next == menuModes::examiningPickup;
    combiningObjects = next == menuModes::combining;
}

// Open and closed

void inventoryManager::openOrCloseInventory(bool state) {
    if (state == inventoryOpened) return;
    const playerController* controller = playerControllerManager.get();
    const bool isBusy = controller && (controller->isPlayerDead() || controller->isPlayerMenuActive() || controller->isUsingDevice()),
               isPaused = pauseManager && pauseManager->isGamePaused();
    const bool isRefused = !inventoryEnabled || usedByAI || isBusy || isPaused;
    if (!state || !isRefused) setMenuOpen(state, useBlurUIPanel, true);
}

void inventoryManager::stepBack() { menuMode == menuModes::examining ? examineCurrentObject(false) : openOrCloseInventory(false); }

void inventoryManager::inputOpenOrCloseInventory() {
    const bool isBlocked = pauseManager && pauseManager->isOpenOrClosePlayerOpenMenuByNamePaused();
    if (!isBlocked && (inventoryOpened || (inventoryEnabled && openInventoryMenuEnabled))) openOrCloseInventory(!inventoryOpened);
}

void inventoryManager::openOrClosePlayerMenuFromUseInventoryObject(bool state) {
    if (state != inventoryOpened) setMenuOpen(state, false, false);
}

void inventoryManager::enableOrDisableInventoryMenu(bool state) { ::setActiveIfPresent(inventoryPanel, state); }

void inventoryManager::setMenuOpen(bool state, bool blurs, bool raisesEvents) {
    ensureInitialized();
    isBackgroundBlurred = state && blurs;
    setMenuMode(state ? menuModes::browsing : menuModes::closed);  // whoever asks again meanwhile finds it done
    openOrCloseMenu("Inventory Manager", inventoryPanel, state, blurs, raisesEvents);
    setOpenOrCloseInventoryMenuState(state);
}

void inventoryManager::setOpenOrCloseInventoryMenuState(bool state) {
    const auto quickBar = mainInventoryQuickAccessSlotsSystem;
    if (playerInput) playerInput->hold(playerInputManager::held::avoidInputActive, this, state);
    setMenuIconElementPressedState(false);
    disableObjectsToCombineIcon();
    firstObjectToCombine = secondObjectToCombine = nullptr;
    stopObjectInCameraPositionMovevement();
    stopObjectInCameraRotationMovevement();
    ::setActiveIfPresent(examineObjectPanel, false);
    ::setActiveIfPresent(takeObjectInExaminePanelButton, false);
    currentInventoryObject = nullptr;
    if (const auto pickup = std::exchange(currentPickupObject, nullptr)) pickup->cancelPickObject();
    disableCurrentObjectInfo();
    clearPreview();
    resetAndDisableNumberOfObjectsToUseMenu();
    if (state) {
        resetScroll(inventorySlotsScrollbar);
        resetScroll(inventoryObjectInforScrollbar);
        resetInventorySlotsRectTransform();
    } else if (mainInventoryMenuPanelsSystem) mainInventoryMenuPanelsSystem->restore();
    if (quickBar) quickBar->handleMenuToggle(state);
    if (!state && quickBar && quickBar->showQuickAccessSlotsAlways && weaponsManager) {
        weaponsManager->updateCurrentChoosedDualWeaponIndex();
        quickBar->checkModeToUpdateWeaponCurrentlySelectedIcon();
    }
    ::setActiveIfPresent(unequipButton, false);
    if (currentUseInventoryObject) currentUseInventoryObject->updateUseInventoryObjectState();
    (state ? eventOnInventoryOpened : eventOnInventoryClosed)();
    if (inventoryOpened && state && selectFirstInventoryObjectWhenOpeningMenu && !isInventoryEmpty()) {
        getPressedButton(inventoryList.front()->button);
        checkInventoryOptionsOnSlot(false);
        if (pauseManager && playerInput && playerInput->showsGamepadButtons() && inventoryList.front()->button)
            pauseManager->setSelectedUIElement(&inventoryList.front()->button->object());
    }
}

/// An open menu would go on holding its player.
void inventoryManager::switchedOff() {
    if (world().isClearing()) return;
    if (inventoryOpened) setMenuOpen(false, useBlurUIPanel, true);
    ::setActiveIfPresent(previousMessagePanel, false);
    ::setActiveIfPresent(fullInventoryMessage, false);
}

void inventoryManager::setUsedByAIState(bool state) {
    if (state && inventoryOpened) setMenuOpen(false, useBlurUIPanel, true);
    usedByAI = state;
    if (!state) ensureInitialized();
}

void inventoryManager::setInventoryPanelByName(const std::string& panelInfo) {
    if (mainInventoryMenuPanelsSystem) mainInventoryMenuPanelsSystem->setInventoryPanelByName(panelInfo);
}

void inventoryManager::enableOrDisableHUD(bool state) {
    if (mainInventoryQuickAccessSlotsSystem) mainInventoryQuickAccessSlotsSystem->enableOrDisableHUD(state);
}

bool inventoryManager::playerIsBusy() const {
    const playerController* controller = playerControllerManager.get();
    return controller && (controller->playerIsBusy() || !controller->canPlayerMove());
}

void inventoryManager::frame() {
    if (usedByAI || !inventoryEnabled) return;
    const auto quickBar = mainInventoryQuickAccessSlotsSystem;
    if (!inventoryOpened) {
        if (quickBar) quickBar->updateQuickAccessInputKeysState();
        return;
    }
    if (menuMode == menuModes::examiningPickup && !currentPickupObject) return openOrCloseInventory(false);  // somebody else has it
    currentTimeTime = menuTime();
    updatePreviewAndAmount(examiningObject);
    if (quickBar) quickBar->updateInventoryOpenedState();
    if (inventoryOptionsOnSlotPanelActive && inventoryOptionsOnSlotPanelTargetToFollow)
        inventoryOptionsOnSlotPanel->setPosition(inventoryOptionsOnSlotPanelTargetToFollow->position());
}

// The chosen slot

void inventoryManager::getPressedButton(ref<uiButton> buttonObj) {
    const auto found =
            std::find_if(inventoryList.begin(), inventoryList.end(), [&](const auto& s) { return buttonObj && s->button == buttonObj; });
    if (found == inventoryList.end()) return;
    const sharedItem pressed = *found;
    const bool isMarked =
            pressed->menuIconElement && pressed->menuIconElement->pressedIcon && pressed->menuIconElement->pressedIcon->isActive();
    if (pressed != currentInventoryObject || !isMarked) {
        setObjectInfo(pressed);
        if (pressed != currentInventoryObject) return;  // it has been combined
        adjustCameraFovToSeeInventoryObject();
        checkInventoryOptionsOnSlot(true);
        eventOnInventorySlotSelected();
    } else {
        checkInventoryOptionsOnSlot(true);
        if (!combiningObjects) return focusActionButton();
        setMenuMode(menuModes::browsing);
        disableObjectsToCombineIcon();
        setCombineIcontPressedState(false, currentInventoryObject);
        firstObjectToCombine = nullptr;
    }
}

/// A gamepad's second press on a thing leads to what it is for: the way there crosses all empty slots.
void inventoryManager::focusActionButton() {
    const inventoryInfo& item = *currentInventoryObject;
    if (item.amount <= 0 || !pauseManager || !playerInput || !playerInput->showsGamepadButtons()) return;
    if (isUsable(item) && useButtonImage) pauseManager->setSelectedUIElement(&useButtonImage->object());
    else if (item.canBeEquiped) pauseManager->setSelectedUIElement(item.isEquiped ? unequipButton : equipButton);
}

void inventoryManager::setObjectInfo(shared<inventoryInfo> currentInventoryObjectInfo) {
    const sharedItem chosen = currentInventoryObjectInfo;
    const bool wasCombining = combiningObjects;
    resetAndDisableNumberOfObjectsToUseMenu();
    setMenuIconElementPressedState(false);
    if (currentInventoryObject) firstObjectToCombine = currentInventoryObject;
    secondObjectToCombine = currentInventoryObject = chosen;
    setMenuIconElementPressedState(true);
    if (chosen->amount > 0 && !worldTemplateOf(*chosen)) {
        disableCurrentObjectInfo();
        clearPreview();
        logWarning("WARNING: the inventory object to search " + chosen->Name
                        + " hasn't been found on the inventory list. Please make sure that the component Inventory List Manager is properly configured and with the inventory list updated",
                this);
        return;
    }
    writeText(currentObjectName, chosen->Name);
    writeText(currentObjectInfo, chosen->objectInfo);
    resetScroll(inventoryObjectInforScrollbar);
    updateActionButtons();
    if (chosen->amount > 0) showPreview(*chosen);
    else clearPreview();
    if (wasCombining) combineCurrentObject();
}

void inventoryManager::updateActionButtons() {
    const sharedItem item = currentInventoryObject;
    const auto showUsable = [&](const ref<uiImage>& button, bool usable) {
        if (button) button->setColor(usable ? buttonUsable : buttonNotUsable);
    };
    const bool hasItem = item && item->amount > 0;
    showUsable(useButtonImage, hasItem && isUsable(*item));
    showUsable(dropButtonImage, hasItem && item->canBeDropped);
    showUsable(dropAllUnitsObjectButtonImage, hasItem);
    showUsable(discardButtonImage, hasItem && item->canBeDiscarded);
    showUsable(combineButtonImage, hasItem && item->canBeCombined);
    showUsable(examineButtonImage, hasItem);
    if (hasItem && item->canBeEquiped) return setEquipButtonState(!item->isEquiped);
    ::setActiveIfPresent(equipButton, true);
    ::setActiveIfPresent(unequipButton, false);
    showUsable(equipButtonImage, false);
    showUsable(unequipButtonImage, false);
}

void inventoryManager::disableCurrentObjectInfo() {
    const sharedItem chosen = std::exchange(currentInventoryObject, nullptr);
    writeText(currentObjectName, "");
    writeText(currentObjectInfo, "");
    updateActionButtons();
    if (objectImage) objectImage->object().setActive(false);
    setInventoryOptionsOnSlotPanelActiveState(false);
    currentInventoryObject = chosen;
}

void inventoryManager::setMenuIconElementPressedState(bool state) {
    if (currentInventoryObject && currentInventoryObject->menuIconElement)
        ::setActiveIfPresent(currentInventoryObject->menuIconElement->pressedIcon, state);
}

void inventoryManager::checkInventoryOptionsOnSlot(bool state) {
    if (!useInventoryOptionsOnSlot) return;
    const sharedItem item = currentInventoryObject;
    const bool isShown = state && item && item->menuIconElement && item->amount > 0;
    setInventoryOptionsOnSlotPanelActiveState(isShown);
    if (!isShown) return;
    inventoryOptionsOnSlotPanelTargetToFollow = item->menuIconElement->inventoryOptionsOnSlotPanelPosition;
    if (mainInventorySlotOptionsButtons)
        mainInventorySlotOptionsButtons->setButtonsState(isUsable(*item), item->canBeEquiped && !item->isEquiped,
                item->canBeEquiped && item->isEquiped, item->canBeDropped, item->canBeCombined, true, item->canBeHeld,
                item->canBeDiscarded);
}

void inventoryManager::setInventoryOptionsOnSlotPanelActiveState(bool state) {
    inventoryOptionsOnSlotPanelActive = state;
    if (inventoryOptionsOnSlotPanel) inventoryOptionsOnSlotPanel->object().setActive(state);
}

// Messages, sounds, scroll bars

void inventoryManager::showObjectMessage(const std::string& message, float messageDuration, ref<sceneObject> messagePanel) {
    if (!message.empty() && messagePanel) objectMessageRoutine = showObjectMessageCoroutine(message, messageDuration, messagePanel);
}

routine inventoryManager::showObjectMessageCoroutine(std::string message, float messageDuration, ref<sceneObject> messagePanel) {
    if (usingDevicesManager) usingDevicesManager->checkDeviceName();
    ::setActiveIfPresent(previousMessagePanel, false);
    previousMessagePanel = messagePanel;
    messagePanel->setActive(true);
    writeText(messagePanel->getBelow<uiText>(true), message);
    co_await realSeconds(messageDuration);
    ::setActiveIfPresent(messagePanel, false);
}

/// Who has just been told that a thing is too heavy need not hear that there is no room for it.
void inventoryManager::showInventoryFullMessage() {
    if (tooHeavyMessageFrame != gameTime().frame) inventoryFullRoutine = showInventoryFullMessageCoroutine();
}

routine inventoryManager::showInventoryFullMessageCoroutine() {
    ::setActiveIfPresent(fullInventoryMessage, true);
    co_await realSeconds(fullInventoryMessageTime);
    ::setActiveIfPresent(fullInventoryMessage, false);
}

void inventoryManager::resetInventorySlotsRectTransform() { run(resetInventorySlotsRectTransformCoroutine()); }

routine inventoryManager::resetInventorySlotsRectTransformCoroutine() {
    if (const auto grid = inventoryListContent ? inventoryListContent->get<uiLayout>() : nullptr) grid->rebuildNow();
    co_await endOfFrame();
    co_await endOfFrame();
    if (inventoryListScrollRect) inventoryListScrollRect->setVerticalPosition(1);
}

void inventoryManager::playSound(ref<soundClip> newClip) {
    if (useAudioSounds && mainAudioSource && newClip) mainAudioSource->playOnce(newClip);
}
