#include "ui/menus/openMenuSystem.h"
#include "blocks/named.h"
#include "core/playerComponentsManager.h"
#include "ui/menuPause.h"

void openMenuSystem::setCurrentPlayer(ref<sceneObject> newPlayer) {
    if (newPlayer == currentPlayer && mainMenuPause) return;
    if (blocks) openOrCloseNow(false);         // the one before keeps no menu that nobody would close
    stopOpenOrCloseMenuRoutine();
    menuOpened = blocks = page = false;       // also when that player is gone
    currentPlayer = newPlayer;
    mainMenuPause = partOf(newPlayer, &playerComponentsManager::mainPauseManager);
}
void openMenuSystem::openOrCloseMenu(bool state) {
    if (!openMenuEnabled) return;
    if (!mainMenuPause) mainMenuPause = partOf(currentPlayer, &playerComponentsManager::mainPauseManager);
    if (!mainMenuPause)
        return logWarning("WARNING: no player assigned in open menu system, make sure to assign it or send it through events to the  function set current player", this);
    menuRoutine = openOrCloseMenuRoutine(state);
}
/// Who would lead the player out again is gone.
void openMenuSystem::switchedOff() {
    stopOpenOrCloseMenuRoutine();
    if (blocks && !world().isClosing()) openOrCloseNow(false);
}

/// What else closes its menu, a fall, death, another player's pause, lets the player go, too; so does what kept it from opening.
void openMenuSystem::frame() { if (blocks && !menuRoutine.running() && !isMenuOpen()) openOrCloseNow(false); }
bool openMenuSystem::isMenuOpen() const {
    if (!mainMenuPause) return false;
    return openPauseMenu ? page && !mainMenuPause->dead : mainMenuPause->isIngameMenuOpened(menuToOpenName);
}

routine openMenuSystem::openOrCloseMenuRoutine(bool state) {
    menuOpened = state;
    if (state) {
        blocks = true;
        mainMenuPause->hold({menuPause::held::pauseKey, menuPause::held::leafing}, this);
    }
    const float delay = state ? openMenuDelay : closeMenuDelay;
    if (delay > 0) co_await seconds(delay);
    openOrCloseNow(state);
}
void openMenuSystem::openOrCloseNow(bool state) {
    menuOpened = state;
    if (!mainMenuPause) return;
    mainMenuPause->letGo(menuPause::held::menuKeys, this);
    callMenu(state);
    if (state) return mainMenuPause->hold(menuPause::held::menuKeys, this);
    blocks = false;
    mainMenuPause->letGoAll(this);
}
/// A player's menu has one call that opens and closes it.
void openMenuSystem::callMenu(bool state) {
    const auto menus = mainMenuPause;
    if (openPauseMenu) {
        if (std::exchange(page, state) == state) return;
        if (menus->pauseMenu && !menus->isMenuPaused()) menus->pauseMenu->setActive(state);   // the pages hang below it
        menus->openOrClosePauseMenuByName(menuToOpenName, state);
        if (state) menus->hold(menuPause::held::pages, this);
        menus->setPauseScreenWithoutPausingGameState(state);
    } else if (menus->isIngameMenuOpened(menuToOpenName) != state) {
        const auto info = state ? nullptr : firstNamed(menus->ingameMenuInfoList, menuToOpenName);
        info ? info->closeMenuEvent() : menus->openPlayerOpenMenuByName(menuToOpenName);   // another device may hold the keys
    }
}
