#include "vehicles/driving/turretController.h"
#include "blocks/assignMissing.h"
#include "input/inputActionManager.h"
#include "vehicles/hub/vehicleHUDManager.h"
#include "vehicles/seats/vehicleCameraController.h"

void turretController::created() { assignMissing(object(), hudManager); }

void turretController::changeVehicleState() {
    if (std::exchange(driving, hudManager->isBeingDriven) == hudManager->isBeingDriven) return;
    horizontalAxis = lookAngle = 0;
    if (driving) resetRoutine.stop();
    else resetRoutine = resetTurretRotation();
}

void turretController::frame() {
    if (!driving || !settings.turretCanRotate || !actionManager || !vehicleParts.chassis) return;
    horizontalAxis = useHorizontalInputLerp || actionManager->isUsingTouchControls ? actionManager->getPlayerMovementAxis().x
                                                                                   : actionManager->getPlayerRawMovementAxis().x;
    if (horizontalAxis != 0 || !vCamera || !vCamera->currentState || !vCamera->currentState->useCameraSteer) return;
    const vector3 look = vehicleParts.chassis->transform.directionToLocal(vCamera->getLookDirection());
    horizontalAxis = look.z < 0 ? signOf(look.x) : clamp(look.x, -1, 1);
}

void turretController::step() {
    if (!driving || !settings.turretCanRotate || !vehicleParts.chassis) return;
    lookAngle -= horizontalAxis * settings.rotationSpeed * (frameTime() / 0.02f);
    if (settings.rotationLimited) lookAngle = clamp(lookAngle, -settings.clampTiltXTurret.x, settings.clampTiltXTurret.y);
    transform& head = vehicleParts.chassis->transform;
    head.setLocalRotation(slerp(head.localRotation(), rotation::fromEuler(0, -lookAngle, 0),
            clamp01(frameTime() * settings.smoothRotationSpeed)));
}

routine turretController::resetTurretRotation() {
    if (!vehicleParts.chassis) co_return;
    const ref<transform> head = &vehicleParts.chassis->transform;
    const rotation from = head->localRotation();
    for (float t = 0; t < 1 && head;) {
        t += frameTime() * 3;
        head->setLocalRotation(slerp(from, {}, clamp01(t)));
        co_await nextFrame();
    }
}
