#pragma once
#include "character/locomotion/playerController.h"
#include "ui/menuPause.h"

/// Whether a character's own menus could open over what he does now: not over another menu or a thing in use; at the wheel they may.
inline bool isFreeForMenu(const playerController* who, const menuPause* pauseManager) {
    const bool usesThing = who && who->isUsingDevice() && !who->isPlayerDriving(), isInMenu = who && who->isPlayerMenuActive();
    return !usesThing && !isInMenu && !(pauseManager && pauseManager->isGamePaused());
}
/// The dead open none.
inline bool mayOpenMenu(const playerController* who, const menuPause* pauseManager) { return !(who && who->isPlayerDead()) && isFreeForMenu(who, pauseManager); }
