#include "character/traversal/airborneBehavior.h"
#include "camera/playerCamera.h"
#include "character/locomotion/playerControllerHeld.h"

bool airborneBehavior::isBodyFree() const {
    const playerController& c = *mainPlayerController;
    const bool movesOtherwise = c.driving || c.swimModeActive || c.ladderFound;
    const bool isHeld = c.isHeld(playerController::held::gravity) || c.isHeld(playerController::held::actionKeys);
    return c.canMove && !movesOtherwise && !isHeld && canInstallBehavior();
}

bool airborneBehavior::canInstallBehavior() const {
    const auto& behavior = mainPlayerController->currentExternalControllerBehavior;
    return !behavior || behavior == this || !behavior->isBehaviorActive();
}

void airborneBehavior::installBehavior() { mainPlayerController->setExternalControllerBehavior(this); }

void airborneBehavior::uninstallBehavior() {
    if (mainPlayerController->currentExternalControllerBehavior == this) mainPlayerController->setExternalControllerBehavior({});
}

void airborneBehavior::beginAirMode(int airID) {
    mainPlayerController->setCurrentAirIDValue(airID);
    previousDrag = std::exchange(mainRigidbody->drag, airDrag);
}

void airborneBehavior::endAirMode(int airID) {
    playerController& c = *mainPlayerController;
    if (c.currentAirID == airID) c.setCurrentAirIDValue(regularAirID);
    if (mainRigidbody) mainRigidbody->drag = previousDrag;
}

void airborneBehavior::setTurboEffects(bool state, const std::string& shakeName) {
    mainPlayerController->setCurrentAirSpeedValue(state ? 2 : 1);
    if (!mainPlayerCamera) return;
    mainPlayerCamera->changeCameraFov(state);
    if (state) mainPlayerCamera->setShakeCameraState(true, shakeName);
    else {
        mainPlayerCamera->setShakeCameraState(false, "");
        mainPlayerCamera->stopShakeCamera();
    }
}

void airborneBehavior::stopCameraShake() {
    if (mainPlayerCamera) mainPlayerCamera->stopShakeCamera();
}

bool airborneBehavior::aimsInThirdPerson() const {
    return !mainPlayerController->firstPersonActive && mainPlayerController->isPlayerAiming();
}
