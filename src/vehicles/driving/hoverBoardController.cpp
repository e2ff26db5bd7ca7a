/*
 * Adds a standing rider and rail rides to the hover vehicle. Off a rail the base class moves the
 * board; on one the body is kinematic, the rail sets its pose, and updateMotion merely copies the
 * speed. Every early exit goes through leaveRail, which asks the rail to let go; the rail then
 * calls enterOrExitFromWayPoint to give the body back to physics.
 */
#include "vehicles/driving/hoverBoardController.h"
#include "blocks/addAligningTorque.h"
#include "platform/physics/collider.h"
#include "vehicles/driving/hoverBoardAnimationSystem.h"
#include "vehicles/driving/hoverBoardWayPoints.h"
#include "vehicles/driving/vehicleGravityControl.h"
#include "vehicles/seats/vehicleCameraController.h"

void hoverBoardController::created() {
    hoverVehicle::created();
    if (!mainHoverBoardAnimationSystem) mainHoverBoardAnimationSystem = object().get<hoverBoardAnimationSystem>();
    if (otherCarParts.gravityCenterCollider) otherCarParts.gravityCenterCollider->setEnabled(false);
    // fixed: a rider high up would else pull it over
    if (mainRigidbody) mainRigidbody->setCenterOfMass(settings.centerOfMassOffset);
}

void hoverBoardController::changeVehicleState() {
    // Remembered before the base call, which may change driving, so collider and animation react
    // only to a real change.
    const bool wasDriving = driving;
    hoverVehicle::changeVehicleState();
    if (driving == wasDriving) return;
    if (!driving) leaveRail();
    if (otherCarParts.gravityCenterCollider) otherCarParts.gravityCenterCollider->setEnabled(driving);
    if (mainHoverBoardAnimationSystem) mainHoverBoardAnimationSystem->changeVehicleState(driving);
}

void hoverBoardController::disableVehicle() {
    // The rail lets go first, so that the base class disables a board that is no longer kinematic
    // or tied to a ride.
    leaveRail();
    if (otherCarParts.gravityCenterCollider) otherCarParts.gravityCenterCollider->setEnabled(false);
    if (mainHoverBoardAnimationSystem) mainHoverBoardAnimationSystem->changeVehicleState(false);
    hoverVehicle::disableVehicle();
}

void hoverBoardController::switchedOff() {
    if (!world().isClearing()) leaveRail();
    hoverVehicle::switchedOff();
}

void hoverBoardController::frame() {
    firstPersonActive = driving && vCamera && vCamera->isFirstPersonActive();
    hoverVehicle::frame();
    if (displayedSpeed() < 5 && angleBetween(normal, object().transform.up()) <= 60) resetTimer = 0;  // upright again: no reset is due
}

void hoverBoardController::updateMotion() {
    // Base forces are skipped on a rail, since the rail places the board itself. The copied speed
    // keeps currentSpeed right for its readers.
    if (!usingHoverBoardWaypoint) return hoverVehicle::updateMotion();
    if (wayPointsManager) currentSpeed = wayPointsManager->currentMovementSpeed;
}

void hoverBoardController::keepUpright() {
    if (vCamera) addAligningTorque(*mainRigidbody, object().transform.up(), vCamera->object().transform.up(), 0, stabilitySpeed);
}

// Rails

/// On a rail it leaps ahead.
void hoverBoardController::inputJump() {
    hoverVehicle::inputJump();
    if (!usingHoverBoardWaypoint || !acceptsInput() || !isTurnedOn || !settings.canJump) return;
    // The rail has to be left before the push, because a kinematic body does not respond to
    // forces. With normal and forward at right angles and a jumpPower of 10, the push is 10 up and
    // 10 ahead.
    leaveRail();
    useVehicleJumpPlatform((normal + object().transform.forward()) * settings.jumpPower);
}

// Does not clear the flag itself: the rail does so by calling back. The second false means no push
// as at the rail's end.
void hoverBoardController::leaveRail() {
    if (usingHoverBoardWaypoint && wayPointsManager) wayPointsManager->pickOrReleaseVehicle(false, false);
}

// Gravity control and physics both stand still during a ride, or they would fight the poses the
// rail sets.
void hoverBoardController::enterOrExitFromWayPoint(bool state) {
    usingHoverBoardWaypoint = state;
    if (vehicleGravityControlManager) vehicleGravityControlManager->setEnabled(!state);
    if (mainRigidbody) mainRigidbody->setKinematic(state);
}
