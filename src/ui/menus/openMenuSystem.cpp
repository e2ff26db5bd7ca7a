#include "ui/menus/openMenuSystem.h"
#include "core/playerComponentsManager.h"
#include "ui/menuPause.h"

void openMenuSystem::setCurrentPlayer(ref<sceneObject> newPlayer) {
    if (newPlayer == currentPlayer && mainMenuPause) return;
    if (blocks) openOrCloseNow(false);         // the one before keeps no menu that nobody would close
    stopOpenOrCloseMenuRoutine();
    menuOpened = blocks = shown = false;       // also when that player is gone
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

routine openMenuSystem::openOrCloseMenuRoutine(bool state) {
    menuOpened = state;
    if (state) block(true);
    const float delay = state ? openMenuDelay : closeMenuDelay;
    if (delay > 0) co_await seconds(delay);
    openOrCloseNow(state);
}
void openMenuSystem::openOrCloseNow(bool state) {
    menuOpened = state;
    if (!mainMenuPause) return;
    if (!state) mainMenuPause->setOpenOrClosePlayerOpenMenuByNamePausedState(false);
    callMenu(state);
    if (state) mainMenuPause->setOpenOrClosePlayerOpenMenuByNamePausedState(true);
    else block(false);
}
/// A player's menu has one call that opens and closes it.
void openMenuSystem::callMenu(bool state) {
    const auto menus = mainMenuPause;
    if (openPauseMenu) {
        if (shown == state) return;
        shown = state;
        if (menus->pauseMenu && !menus->isMenuPaused()) menus->pauseMenu->setActive(state);   // the pages hang below it
        menus->openOrClosePauseMenuByName(menuToOpenName, state);
        menus->setOpenOrClosePauseMenuExternallyPausedState(state);
        menus->setPauseScreenWithoutPausingGameState(state);
    } else if (menus->isIngameMenuOpened(menuToOpenName) != state) menus->openPlayerOpenMenuByName(menuToOpenName);
}
void openMenuSystem::block(bool state) {
    blocks = state;
    mainMenuPause->setPauseGameInputPausedState(state);
    mainMenuPause->setChangeBetweenIngameMenuPausedState(state);
}
