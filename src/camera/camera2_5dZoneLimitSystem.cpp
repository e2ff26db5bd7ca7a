#include "camera/camera2_5dZoneLimitSystem.h"
#include "camera/playerCamera.h"
#include "core/playerComponentsManager.h"
#include "damage/applyDamage.h"
#include "platform/log.h"
#include "vehicles/hub/vehicleHUDManager.h"

void camera2_5dZoneLimitSystem::start() {
    if (!startGameWithThisLimit) return;
    for (const auto& player : useMultiplePlayers ? playerForViewList : std::vector{playerForView}) setCameraLimitOnPlayer(player);
}

/// Of a vehicle it takes the driver. Who has no player's camera gets no limit.
void camera2_5dZoneLimitSystem::setCurrentPlayer(ref<sceneObject> newPlayer) {
    if (!newPlayer)
        return logWarning("WARNING: the zone limit system is trying to assign an empty player, make sure the system is properly configured",
                this);
    const auto vehicle = applyDamage::getVehicleHUDManager(newPlayer);
    currentPlayer = vehicle && vehicle->isBeingDriven ? vehicle->driver() : newPlayer;
    playerCameraManager = partOf(currentPlayer, &playerComponentsManager::mainPlayerCamera);
}

void camera2_5dZoneLimitSystem::setCameraLimitOnPlayer(ref<sceneObject> newPlayer) {
    setCurrentPlayer(newPlayer);
    setCameraLimitOnPlayer();
}

void camera2_5dZoneLimitSystem::setCameraLimitOnPlayer() {
    if (!playerCameraManager) return;
    playerCameraManager->setCameraLimit(useCameraLimit, *this, object().transform.position());
    if (setCameraForwardPosition) playerCameraManager->setNewCameraForwardPosition(cameraForwardPosition);
}
