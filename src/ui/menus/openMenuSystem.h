#pragma once
#include "platform/scene/component.h"

class menuPause;

/// Opens one of a player's menus from the scene, and keeps the player in it until it is closed from there as well.
class openMenuSystem : public component {
public:
    bool openMenuEnabled = false;
    onlyWith(openMenuEnabled) std::string menuToOpenName;
    bool openPauseMenu = false;                   ///< It is a page of the pause menu. The game goes on behind it.
    float openMenuDelay = 0, closeMenuDelay = 0;  ///< Seconds.
    ref<sceneObject> currentPlayer;
    ref<menuPause> mainMenuPause;
    bool menuOpened = false;

    void openMenu() { openOrCloseMenu(true); }

    void closeMenu() { openOrCloseMenu(false); }

    void openOrCloseMenu(bool state);
    void setCurrentPlayer(ref<sceneObject> newPlayer);

    void stopOpenOrCloseMenuRoutine() { menuRoutine.stop(); }

protected:
    void frame() override;
    void switchedOff() override;

private:
    routine openOrCloseMenuRoutine(bool state);
    void openOrCloseAtOnce(bool state);
    void setNamedMenuOpen(bool state);
    bool isNamedMenuOpen() const;

    bool isBlockingMenuKeys = false;  // the player's own keys for menus are off
    bool isPageOpen = false;          // of the pause menu, opened by this one
    routineSlot menuRoutine;
};
