// The menus of the running game: what they take from it, and how the player leafs through them.
#include "blocks/named.h"
#include "character/locomotion/playerController.h"
#include "core/MVX_Utils.h"
#include "input/playerInputManager.h"
#include "platform/ui/uiGroup.h"
#include "ui/menuPause.h"
#include "weapons/manager/playerWeaponsManager.h"

void menuPause::openOrCloseIngameMenu(const std::string& ingameMenuName, bool state, ref<transform> panel, bool useBlurUIPanel,
        bool stopsMovement, bool raisesEvents) {
    if (isIngameMenuOpened(ingameMenuName) == state) return;
    const std::string name = ingameMenuName;  // the caller's may go with what is closed
    const bool hadOpenMenu = !openMenus.empty();
    if (state) openMenus.push_back({name, panel, useBlurUIPanel, stopsMovement});
    else std::erase_if(openMenus, [&](const openedMenu& menu) { return menu.name == name; });
    const bool hasOpenMenu = !openMenus.empty();

    if (panel) panel->object().setActive(state);
    if (hasOpenMenu) openOrClosePlayerMenu(true, openMenus.back().panel, openMenus.back().blurs);
    else openOrClosePlayerMenu(false, panel, useBlurUIPanel);
    updateMenuHolds();
    if (hasOpenMenu != hadOpenMenu) makeRoomForMenus(hasOpenMenu);
    setIngameMenuOpenedState(name, state, raisesEvents);
}

bool menuPause::isIngameMenuOpened(const std::string& ingameMenuName) const {
    return std::any_of(openMenus.begin(), openMenus.end(), [&](const openedMenu& menu) { return menu.name == ingameMenuName; });
}

void menuPause::closeAllIngameMenus() {
    for (const auto& menu : std::vector(ingameMenuInfoList))
        if (menu->menuOpened) menu->closeMenuEvent();
}

void menuPause::openOrClosePlayerMenu(bool state, ref<transform> blurUIParent, bool useBlurUIPanel) {
    playerMenuActive = state;
    if (playerControllerManager) {
        playerControllerManager->setPlayerMenuActiveState(state);
        playerControllerManager->setLastTimeMoved();
    }
    if (mainWeaponsManager) mainWeaponsManager->setLastTimeMoved();
    if (useBlurUIPanelOnPlayerMenu) changeBlurUIPanelValue(state, blurUIParent, useBlurUIPanel);
}

/// Another open menu may still want the AI paused.
static bool anyMenuPausesAI() {
    for (const auto& menus : world().all<menuPause>())
        for (const auto& menu : menus->ingameMenuInfoList)
            if (menu->menuOpened && menu->pauseAIWhenOpenMenu) return true;
    return false;
}

void menuPause::setIngameMenuOpenedState(const std::string& ingameMenuName, bool state, bool activateEvents) {
    const std::string name = ingameMenuName;
    if (const int index = indexNamed(playerMenuInfoList, name); index >= 0) currentPlayerMenuInfoIndex = index;
    for (const auto& menu : std::vector(ingameMenuInfoList)) {
        if (menu->Name != name) continue;
        menu->menuOpened = state;
        fadeInGameMenuPanel(menu, !state);
        if (menu->setCustomTimeScale) requestTimeScale(state ? menu->customTimeScale : 1, name);
        if (menu->pauseAIWhenOpenMenu) MVX_Utils::pauseOrResumeAIOnScene(anyMenuPausesAI());
        if (activateEvents && menu->useEventOnOpenClose) (state ? menu->eventOnOpen : menu->eventOnClose)();
    }
}

/// For menus without a name; they may open one inside another.
void menuPause::enableOrDisablePlayerMenu(bool state, bool pausePlayerMovement) {
    showOrHideCursor(state);
    changeCameraState(!state);
    if (const auto controller = playerControllerManager; controller && pausePlayerMovement && !controller->isPlayerDriving()) {
        const bool isInAction = controller->isActionActive();
        controller->setChangeScriptStateAfterFinishActionState(isInAction && state);
        if (!isInAction) {
            controller->setCanMoveState(!state);
            controller->resetPlayerControllerInput();
            controller->resetOtherInputFields();
        }
    }
    makeRoomForMenus(state);
}

/// What makes room on the screen for the first menu, and comes back after the last one.
void menuPause::makeRoomForMenus(bool state) {
    const double previousTime = std::exchange(lastTimeCursorDisabled, gameTime().realTime);
    checkLockCursorBetweenMenus = !state && wasInPointerMode && lastTimeCursorDisabled - previousTime >= timeToResetCursorAfterDisable;
    checkTouchControlsWithoutDisableThem(!state);
    usingSubMenuState(state);
    if (!ignoreChangeHUDElements) {
        enableOrDisableDynamicElementsOnScreen(!state);
        if (playerInput) playerInput->enableOrDisableScreenActionParent(!state);
    }
    checkEnableOrDisableTouchZoneList(!state);
    if (playerInput) playerInput->setUsingPlayerMenuState(state);
}

// A panel fades

void menuPause::fadeInGameMenuPanel(const shared<ingameMenuInfo>& menu, bool fadesOut) {
    if (useCanvasGroup && menu->useMenuCanvasGroup && menu->menuCanvasGroup) menu->menuCanvasGroupRoutine = fadePanel(menu, fadesOut);
}

routine menuPause::fadePanel(shared<ingameMenuInfo> menu, bool fadesOut) {
    const auto panel = menu->menuCanvasGroup;
    const float target = fadesOut ? 0.f : 1.f, speed = fadesOut ? fadeOnPanelSpeed : fadeOffPanelSpeed;
    if (!fadesOut && panel->alpha() == 1) panel->setAlpha(0);
    if (fadesOut && panel->alpha() > 0 && menu->menuPanelSceneObject) menu->menuPanelSceneObject->setActive(true);
    while (panel && panel->alpha() != target) {
        panel->setAlpha(speed > 0 ? moveToward(panel->alpha(), target, getDeltaTime() * speed) : target);
        co_await nextFrame();
    }
    if (fadesOut && menu->menuPanelSceneObject) menu->menuPanelSceneObject->setActive(false);
}

// Leafing

void menuPause::inputOpenOrClosePlayerMenu() {
    if (!changeBetweenIngameMenuPaused) openOrClosePlayerMenu();
}

void menuPause::inputOpenNextPlayerOpenMenu() {
    if (changeBetweenMenusInputEnabled) openNextPlayerOpenMenu();
}

void menuPause::inputOpenPreviousPlayerOpenMenu() {
    if (changeBetweenMenusInputEnabled) openPreviousPlayerOpenMenu();
}

void menuPause::toggleCurrentMenu() {
    if (currentPlayerMenuInfoIndex < 0 || currentPlayerMenuInfoIndex >= static_cast<int>(playerMenuInfoList.size())) return;
    const auto menu = playerMenuInfoList[currentPlayerMenuInfoIndex];
    menu->currentMenuEvent();
}

void menuPause::openOrClosePlayerMenu() {
    if (!playerMenuActive) {
        if (playerControllerManager && playerControllerManager->isUsingDevice()) return;
        for (std::size_t i = playerMenuInfoList.size(); i-- > 0;)
            if (const auto& menu = *playerMenuInfoList[i];
                    menu.menuCanBeUsed && (!useDefaultPlayerMenuNameToOpen || menu.Name == defaultPlayerMenuNameToOpen))
                currentPlayerMenuInfoIndex = static_cast<int>(i);
    }
    toggleCurrentMenu();
}

void menuPause::cycleMenus(int direction) {
    if (!playerMenuActive || changeBetweenIngameMenuPaused || (playerControllerManager && playerControllerManager->isPlayerDriving()))
        return;
    const int from = currentPlayerMenuInfoIndex, count = static_cast<int>(playerMenuInfoList.size());
    toggleCurrentMenu();
    for (int i = 1; i <= count; ++i) {
        const int next = ((from + direction * i) % count + count) % count;
        if (!playerMenuInfoList[next]->menuCanBeUsed) continue;
        currentPlayerMenuInfoIndex = next;
        return toggleCurrentMenu();
    }
}

void menuPause::openPlayerOpenMenuByName(const std::string& menuName) {
    if (openOrClosePlayerOpenMenuByNamePaused) return;
    const std::string name = menuName;
    const auto list = playerMenuInfoList;
    if (playerMenuActive) {
        const bool isOpen = indexNamed(list, name) == currentPlayerMenuInfoIndex;
        toggleCurrentMenu();
        if (isOpen) return;
    }
    for (int i = 0; i < static_cast<int>(list.size()); ++i) {
        if (list[i]->Name != name || !list[i]->menuCanBeUsed) continue;
        currentPlayerMenuInfoIndex = i;
        toggleCurrentMenu();
    }
}

void menuPause::closePlayerMenuByName(const std::string& menuName) {
    if (openOrClosePlayerOpenMenuByNamePaused) return;
    if (const auto menu = firstNamed(onlyWhere(playerMenuInfoList, &playerMenuInfo::menuCanBeUsed), menuName)) menu->currentMenuEvent();
}

void menuPause::setMenuCanBeUsedState(const std::string& menuNameToSearch, bool state) {
    if (const auto menu = firstNamed(playerMenuInfoList, menuNameToSearch)) menu->menuCanBeUsed = state;
}
