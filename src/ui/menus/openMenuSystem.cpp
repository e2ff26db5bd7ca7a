#include "ui/menus/openMenuSystem.h"
#include "blocks/named.h"
#include "core/playerComponentsManager.h"
#include "ui/menuPause.h"

void openMenuSystem::setCurrentPlayer(ref<sceneObject> newPlayer) {
    if (newPlayer == currentPlayer && mainMenuPause) return;
    if (isBlockingMenuKeys) openOrCloseAtOnce(false);  // the one before keeps no menu that nobody would close
    stopOpenOrCloseMenuRoutine();
    menuOpened = isBlockingMenuKeys = isPageOpen = false;  // also when that player is gone
    currentPlayer = newPlayer;
    mainMenuPause = partOf(newPlayer, &playerComponentsManager::mainPauseManager);
}

void openMenuSystem::openOrCloseMenu(bool state) {
    if (!openMenuEnabled) return;
    if (!mainMenuPause) mainMenuPause = partOf(currentPlayer, &playerComponentsManager::mainPauseManager);
    if (!mainMenuPause)
        return logWarning(
                "WARNING: no player assigned in open menu system, make sure to assign it or send it through events to the  function set current player",
                this);
    menuRoutine = openOrCloseMenuRoutine(state);
}

/// Who would lead the player out again is gone.
void openMenuSystem::switchedOff() {
    stopOpenOrCloseMenuRoutine();
    if (isBlockingMenuKeys && !world().isClearing()) openOrCloseAtOnce(false);
}

/// What else closes its menu, a fall, death, another player's pause, lets the player go, too; so does what kept it from opening.
void openMenuSystem::frame() {
    if (isBlockingMenuKeys && !menuRoutine.running() && !isNamedMenuOpen()) openOrCloseAtOnce(false);
}

bool openMenuSystem::isNamedMenuOpen() const {
    if (!mainMenuPause) return false;
    return openPauseMenu ? isPageOpen && !mainMenuPause->dead : mainMenuPause->isIngameMenuOpened(menuToOpenName);
}

routine openMenuSystem::openOrCloseMenuRoutine(bool state) {
    menuOpened = state;
    if (state) {
        isBlockingMenuKeys = true;
        mainMenuPause->hold({menuPause::held::pauseKey, menuPause::held::menuCycling}, this);
    }
    const float delay = state ? openMenuDelay : closeMenuDelay;
    if (delay > 0) co_await seconds(delay);
    openOrCloseAtOnce(state);
}

void openMenuSystem::openOrCloseAtOnce(bool state) {
    menuOpened = state;
    if (!mainMenuPause) return;
    mainMenuPause->letGo(menuPause::held::menuKeys, this);
    setNamedMenuOpen(state);
    if (state) return mainMenuPause->hold(menuPause::held::menuKeys, this);
    isBlockingMenuKeys = false;
    mainMenuPause->letGoAll(this);
}

/// A player's menu has one call that opens and closes it.
void openMenuSystem::setNamedMenuOpen(bool state) {
    const auto menus = mainMenuPause;
    if (openPauseMenu) {
        if (std::exchange(isPageOpen, state) == state) return;
        if (menus->pauseMenu && !menus->isMenuPaused()) menus->pauseMenu->setActive(state);  // the pages hang below it
        menus->openOrClosePauseMenuByName(menuToOpenName, state);
        if (state) menus->hold(menuPause::held::pages, this);
        menus->setPauseScreenWithoutPausingGameState(state);
    } else if (menus->isIngameMenuOpened(menuToOpenName) != state) {
        const auto info = state ? nullptr : firstNamed(menus->ingameMenuInfoList, menuToOpenName);
        info ? info->closeMenuEvent() : menus->openPlayerOpenMenuByName(menuToOpenName);  // another device may hold the keys
    }
}
