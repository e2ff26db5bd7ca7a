#include "online/ControllerCheckNetViewIsMine.h"
#include "character/locomotion/playerController.h"
#include "platform/animation/animator.h"
#include "platform/network/sharedObject.h"

void ControllerCheckNetViewIsMine::created() {
    if (!isMultiplayer) return;
    isObjMine = netView && netView->isMine();
    if (!isObjMine) {
        if (_playerController) {
            world().destroyNow(_playerController);
            for (const auto& o : std::vector(_ObjsToDestroy))
                if (o) world().destroyNow(o);
            if (_animator) _animator->setEnabled(true);
            if (_playerRenderer) _playerRenderer->setActive(true);
        }
        for (const auto& c : std::vector(_ComponentsToDeactivate))
            if (c) world().destroyNow(c);
    }
    if (playerGameManager) playerGameManager->setActive(true);
}

/// The player may have been reparented, so it is destroyed separately.
void ControllerCheckNetViewIsMine::removedFromScene() {
    if (!_playerController) return;
    world().destroy(&_playerController->object());
    world().destroy(_playerController->getPlayerCameraSceneObject());
}
