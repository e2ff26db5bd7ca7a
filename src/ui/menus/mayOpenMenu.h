#pragma once
#include "character/locomotion/playerController.h"
#include "ui/menuPause.h"

/// Whether a character's own menus could open over what he does now: not over another menu or a thing in use; at the wheel they may.
inline bool areKeysFree(const playerController* controller, const menuPause* pauseManager) {
    const bool isAtDevice = controller && controller->isUsingDevice() && !controller->isPlayerDriving(),
               isInMenu = controller && controller->isPlayerMenuActive();
    return !isAtDevice && !isInMenu && !(pauseManager && pauseManager->isGamePaused());
}

/// The dead open none.
inline bool mayOpenMenu(const playerController* controller, const menuPause* pauseManager) {
    return !(controller && controller->isPlayerDead()) && areKeysFree(controller, pauseManager);
}
