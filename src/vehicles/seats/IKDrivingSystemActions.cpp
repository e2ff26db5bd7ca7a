// Climbing in and out: the character's actions, watched until they are over.
#include "blocks/reparent.h"
#include "character/actions/actionSystem.h"
#include "character/actions/playerActionSystem.h"
#include "character/locomotion/playerControllerHeld.h"
#include "core/gameManager.h"
#include "core/remoteEventSystem.h"
#include "devices/core/usingDevicesSystem.h"
#include "platform/physics/queries.h"
#include "platform/physics/rigidBody.h"
#include "vehicles/hub/vehicleHUDManager.h"
#include "vehicles/seats/IKDrivingSystem.h"
#include "vehicles/seats/vehicleCameraController.h"

using phases = passengerComponents::phases;
using held = playerController::held;

/// In first person one is simply there, and so is who drives from afar.
bool IKDrivingSystem::shouldClimb(const passengerComponents& passengerInfo) const {
    const seatInfo& seat = passengerInfo.seat->vehicleSeatInfo;
    const bool isFirstPerson = passengerInfo.playerControllerManager->isPlayerOnFirstPerson()
            || (passengerInfo.phase == phases::sitting && vehicleCameraManager && vehicleCameraManager->isFirstPersonActive());
    const bool hasActions = seat.useActionSystemToEnterExitSeat && seat.actionSystemToEnterVehicle && seat.actionSystemToExitVehicle
            && passengerInfo.mainPlayerActionSystem;
    const bool walksIn = !getDriverPosition && !drivesRemotely(passengerInfo);
    return hasActions && walksIn && !vehicleDestroyed && !isFirstPerson;
}

bool IKDrivingSystem::isActionRunning(const passengerComponents& passengerInfo) const {
    return passengerInfo.playerControllerManager->isActionActive() || passengerInfo.mainPlayerActionSystem->walkingToDirectionActive;
}

bool IKDrivingSystem::isNearSeat(const passengerComponents& passengerInfo) const {
    const vector3 seat = passengerInfo.seat->vehicleSeatInfo.seatTransform->position();
    return distance(passengerInfo.currentPassenger->transform.position(), seat)
            < distance(getGetOffPosition(*passengerInfo.seat), seat) / 2;
}

bool IKDrivingSystem::isBehindWall(const passengerComponents& passengerInfo) const {
    constexpr float radius = 0.35f, height = 0.6f;  // of his body; of its middle
    const vector3 up = HUDManager->up() * height, seat = passengerInfo.seat->vehicleSeatInfo.seatTransform->position() + up,
                  way = passengerInfo.currentPassenger->transform.position() + up - seat;
    rayHit hit;
    return findSolid(seat, radius, way, hit, length(way), HUDManager->layer, {outermostVehicle()});
}

routine IKDrivingSystem::climbIn(sharedPassenger passengerInfo) {
    playerController& controller = *passengerInfo->playerControllerManager;
    seatInfo& seat = passengerInfo->seat->vehicleSeatInfo;
    const auto actions = passengerInfo->mainPlayerActionSystem;
    const ref<sceneObject> character = passengerInfo->currentPassenger;
    passengerInfo->phase = phases::climbingIn;
    seat.enterExitActionInProcess = true;
    controller.setTemporalVehicle(vehicle);
    controller.setActionToGetOnVehicleActiveState(true);
    seat.eventOnActionToEnter();
    seat.actionSystemToEnterVehicle->setPlayerActionActive(character);
    actions->playCurrentAnimation();
    bool attached = false;
    const auto distanceToVehicle = [&] { return distance(character->transform.position(), vehicle->transform.position()); };
    const float maxAttachedDistance = 5 + HUDManager->vehicleRadius;
    while (passengerInfo->currentPassenger && isActionRunning(*passengerInfo)) {
        const bool isApproaching = actions->walkingToDirectionActive || actions->rotatingTowardFacingDirection;
        if (!attached && !isApproaching) {  // from here on he goes where the vehicle goes, and touches nothing
            attached = true;
            controller.hold(held::capsule, this);
            attachToCarrier(&character->transform, &vehicle->transform);
        }
        if (attached) controller.setExtraCharacterVelocity(HUDManager->currentVehicleVelocity());
        constexpr float maxWalkDistance = 20;
        bool mustCancel = !attached && distanceToVehicle() > maxWalkDistance;
        if (seat.cancelActionEnterExitVehicleIfSpeedTooHigh) {
            if (length(HUDManager->currentVehicleVelocity()) > seat.minSpeedToCancelActionEnterExitVehicle)
                logInformation("Vehicle too fast, stopping the action", this), mustCancel = true;
            if (attached && distanceToVehicle() > maxAttachedDistance)
                logInformation("Too far from vehicle, cancelling", this), mustCancel = true;
            if (mustCancel) {
                cancelEntry(passengerInfo, !attached);
                co_return;
            }
        }
        co_await nextFrame();
    }
    // he may have begun to use something
    if (passengerInfo->currentPassenger && passengerInfo->usingDevicesManager) passengerInfo->usingDevicesManager->letGo();
    if (!passengerInfo->currentPassenger) co_return;
    if (controller.isPlayerDead() || distanceToVehicle() > maxAttachedDistance) {  // or has fallen, or was sent elsewhere
        cancelEntry(passengerInfo, !attached);
        co_return;
    }
    controller.setExtraCharacterVelocity({});
    seat.actionSystemToEnterVehicle->setPlayerActionDeactivate(character);
    controller.setActionToGetOnVehicleActiveState(false);
    sitDown(passengerInfo);
}

/// He has never sat there: only what the action had begun is undone.
void IKDrivingSystem::cancelEntry(const sharedPassenger& passengerInfo, bool wasOutside) {
    const ref<sceneObject> character = passengerInfo->currentPassenger;
    playerController& controller = *passengerInfo->playerControllerManager;
    const seatInfo& seat = passengerInfo->seat->vehicleSeatInfo;
    const bool wasClimbingIn = passengerInfo->phase == phases::climbingIn;
    removePassengerInfo(passengerInfo);
    controller.setActionToGetOnVehicleActiveState(false);
    controller.setTemporalVehicle(nullptr);
    controller.setExtraCharacterVelocity({});
    if (wasClimbingIn) {
        logInformation("CANCELLING", this);
        if (character->transform.isSameOrBelow(&vehicle->transform)) attachToCarrier(&character->transform, nullptr);
        if (seat.actionSystemToEnterVehicle) seat.actionSystemToEnterVehicle->setPlayerActionDeactivate(character);
        if (passengerInfo->mainPlayerActionSystem) passengerInfo->mainPlayerActionSystem->stopAllActions();
        if (isNearSeat(*passengerInfo) && !controller.isPlayerDead()) {
            const auto position = findFreeExit(seat);
            const vector3 up = controller.getCurrentNormal();
            gameManager::teleport(character, position ? *position : positionOnTop(),
                    rotation::looking(projectOnPlane(character->transform.forward(), up), up));
        }
    }
    controller.letGoAll(this);
    updateOccupancy();
    if (!wasClimbingIn) return;
    logInformation(std::string("Cancelling action outside of vehicle ") + (wasOutside ? "True" : "False"), this);
    remoteEventSystem::callEvents(passengerInfo->mainRemoteEventSystem,
            {wasOutside ? seat.remoteEventToCancelActionEnterExitOutsideVehicle : seat.remoteEventToCancelActionEnterExitInsideVehicle});
    seat.eventToCancelActionEnterAndExit();
}

/// The vehicle's brake is let go of however this ends.
struct scopedBrake {
    explicit scopedBrake(const ref<vehicleHUDManager>& v) : vehicle(v) { vehicle->startBrakeVehicleToStopCompletely(); }

    ~scopedBrake() {
        if (vehicle) vehicle->endBrakeVehicleToStopCompletely();
    }

    scopedBrake(const scopedBrake&) = delete;
    ref<vehicleHUDManager> vehicle;
};

/// From a slow vehicle he steps when it stands, from a fast one he jumps. The view returns at the end, in a jump sooner.
routine IKDrivingSystem::climbOut(sharedPassenger passengerInfo) {
    playerController& controller = *passengerInfo->playerControllerManager;
    seatInfo& seat = passengerInfo->seat->vehicleSeatInfo;
    const ref<sceneObject> character = passengerInfo->currentPassenger;
    const bool isJumpingOff =
            std::fabs(HUDManager->getCurrentSpeed()) > seat.minSpeedToJumpOffFromVehicle && seat.actionSystemToJumpOffFromVehicle;
    passengerInfo->phase = phases::braking;
    seat.enterExitActionInProcess = true;
    updateOccupancy();
    if (!isJumpingOff) {
        const scopedBrake braking(HUDManager);
        constexpr float maxTime = 20, stoppedSpeed = 0.1f;
        const auto isStopping = [this] {  // without weight it drifts on, whatever its wheels do
            return HUDManager->mainRigidbody->useGravity && std::fabs(HUDManager->getCurrentSpeed()) >= stoppedSpeed;
        };
        for (float time = 0; time < maxTime && isStopping(); time += frameTime()) co_await nextFrame();
    }
    if (!passengerInfo->currentPassenger) co_return;
    if (!findFreeExitOnSide(seat, seat.getOffPlace)) {  // the action leads to that side only
        putOut(character);
        co_return;
    }
    passengerInfo->phase = phases::climbingOut;
    controller.setTemporalVehicle(nullptr);
    seat.eventOnActionToExit();
    const auto action = isJumpingOff ? seat.actionSystemToJumpOffFromVehicle : seat.actionSystemToExitVehicle;
    passengerInfo->seat->adjustPassengerPositionActive = false;
    passengerInfo->seat->disableIKOnPassengerSmoothly = true;
    controller.enableOrDisablePlayerControllerScript(true);
    controller.setAnimatorState(true);
    if (passengerInfo->mainRigidbody) passengerInfo->mainRigidbody->setKinematic(false);
    controller.letGo(held::usingDevice, this);
    controller.setActionToGetOffFromVehicleActiveState(true);
    action->setPlayerActionActive(character);
    passengerInfo->mainPlayerActionSystem->playCurrentAnimation();
    const vector3 vehicleUp = HUDManager->up();
    if (isJumpingOff) {
        for (float time = 0; time < seat.delayToStartJumpOff; time += frameTime()) {
            controller.setExtraCharacterVelocity(HUDManager->currentVehicleVelocity());
            co_await nextFrame();
        }
        if (!passengerInfo->currentPassenger) co_return;
        controller.setExtraCharacterVelocity({});
        if (isBehindWall(*passengerInfo)) {  // the vehicle has hit it
            putOut(character);
            co_return;
        }
        attachToCarrier(&character->transform, nullptr);
        controller.letGo(held::capsule, this);             // the next wall stops him
        alignPassenger(*passengerInfo, HUDManager->up());  // round a planet it has turned meanwhile
        if (passengerInfo->cameraLent) {
            vehicleCameraManager->changeCameraDrivingState(false, false);  // its keys would take the picture back
            returnCamera(*passengerInfo);
        }
    }
    while (passengerInfo->currentPassenger && isActionRunning(*passengerInfo)) co_await nextFrame();
    if (!passengerInfo->currentPassenger) co_return;
    action->setPlayerActionDeactivate(character);
    if (!isJumpingOff && isNearSeat(*passengerInfo)) putOut(character);  // the action did not begin, or leads nowhere
    else standUp(passengerInfo, {}, isJumpingOff ? controller.getCurrentNormal() : vehicleUp);
}
