#pragma once
#include "character/locomotion/playerController.h"
#include "ui/menuPause.h"

/// Whether a character's own menus may open now: not for the dead, nor over another menu or a thing in use. At the wheel they may.
inline bool mayOpenMenu(const playerController* who, const menuPause* pauseManager) {
    if (pauseManager && pauseManager->isGamePaused()) return false;
    if (!who) return true;
    const bool usesThing = who->isUsingDevice() && !who->isPlayerDriving();
    return !usesThing && !who->isPlayerMenuActive() && !who->isPlayerDead();
}
