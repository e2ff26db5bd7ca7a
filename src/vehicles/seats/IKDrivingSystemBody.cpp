// Sitting down and standing up: what a character gives up for the ride, and gets back however it ends.
#include "blocks/reparent.h"
#include "character/actions/playerActionSystem.h"
#include "character/gravity/gravitySystem.h"
#include "character/gravity/setGravity.h"
#include "character/ik/IKSystem.h"
#include "character/locomotion/playerControllerHeld.h"
#include "core/gameManager.h"
#include "core/MVX_Utils.h"
#include "core/playerStatesManager.h"
#include "damage/health.h"
#include "devices/core/usingDevicesSystem.h"
#include "platform/physics/collider.h"
#include "vehicles/hub/vehicleHUDManager.h"
#include "vehicles/models/vehicleGravityControl.h"
#include "vehicles/seats/IKDrivingSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

using held = playerController::held;
static constexpr int sittingID = animatorId("Driving"), ridingID = animatorId("Riding");  // of the body's controller: in a seat, or upright

void IKDrivingSystem::sitDown(const passenger& passengerInfo) {
    playerController& body = *passengerInfo->playerControllerManager;
    passengerInfo->phase = passengerComponents::phases::sitting;
    passengerInfo->passengerPhysicallyOnVehicle = !drivesRemotely(*passengerInfo);
    passengerInfo->seat->vehicleSeatInfo.enterExitActionInProcess = false;

    body.setDrivingRemotelyState(!passengerInfo->passengerPhysicallyOnVehicle);
    body.setDrivingState(true, vehicle, HUDManager->vehicleName);
    body.hold({held::movement, held::headBob, held::footsteps, held::cameraZoom, held::headTracking, held::usingDevice,
                      held::playerStatusID, held::idleID, held::strafeID},
            this);
    if (passengerInfo->statesManager) passengerInfo->statesManager->checkPlayerStates();
    if (passengerInfo->passengerPhysicallyOnVehicle) attachToSeat(*passengerInfo);
    else if (mainCollider) mainCollider->setEnabled(false);
    if (passengerInfo->healthManager) passengerInfo->healthManager->setSliderVisibleState(false);
    if (const auto& deviceUser = passengerInfo->usingDevicesManager) {
        deviceUser->setCurrentVehicle(vehicle);
        deviceUser->setDrivingState(true);
        deviceUser->clearDeviceListButOne(vehicle);
        deviceUser->setUseDeviceButtonEnabledState(true);
    }
    updatePlayerRole(*passengerInfo);
    updateOccupancy();
    callDriverEvents(*passengerInfo, playerRoles::none);
    if (isAboard(passengerInfo->currentPassenger)) callPassengerEvents(*passengerInfo, remoteEventNameListGetOn);
}

/// The body hangs on the vehicle, and touches nothing: solid inside it, it would push it away.
void IKDrivingSystem::attachToSeat(passengerComponents& passengerInfo) {
    playerController& body = *passengerInfo.playerControllerManager;
    const transform& seat = *passengerInfo.seat->vehicleSeatInfo.seatTransform;
    const ref<transform> character = &passengerInfo.currentPassenger->transform;
    body.hold({held::capsule, held::gravity, held::groundCheck, held::footIK}, this);
    if (!playerVisibleInVehicle) body.hold(held::body, this);
    else if (passengerInfo.playerWeaponManager && hidePlayerWeaponsWhileDriving)
        passengerInfo.playerWeaponManager->enableOrDisableEnabledWeaponsMesh(false);
    body.enableOrDisablePlayerControllerScript(false);
    if (passengerInfo.mainRigidbody) passengerInfo.mainRigidbody->setKinematic(true);
    attachToCarrier(character, HUDManager->passengersParent ? HUDManager->passengersParent : ref<transform>(&vehicle->transform));
    character->setPose(seat.position(), seat.rotation());
    body.setPlayerSetAsChildOfParentState(true);
    passengerInfo.seat->adjustPassengerPositionActive = true;
    passengerInfo.seat->disableIKOnPassengerSmoothly = false;
    passengerInfo.seat->currentDriveIkWeightValue = 1;
    if (passengerInfo.IKManager) passengerInfo.IKManager->setDrivingState(true, passengerInfo.seat);
    if (body.animator) body.animator->setBool(passengerInfo.seat->vehicleSeatInfo.standing ? ridingID : sittingID, true);
}

/// First his view, then his body, then the events.
void IKDrivingSystem::standUp(const passenger& passengerInfo, std::optional<vector3> position, vector3 normal) {
    const auto character = passengerInfo->currentPassenger;
    const bool inside = passengerInfo->passengerPhysicallyOnVehicle;
    const playerRoles roleBefore = passengerInfo->playerRole;
    removePassengerInfo(passengerInfo);
    if (passengerInfo->playerRole == passengerComponents::playerRoles::driver) stopDriving(*passengerInfo);
    if (passengerInfo->playerRole == passengerComponents::playerRoles::passenger) endPassengerView(*passengerInfo);
    playerController& body = *passengerInfo->playerControllerManager;
    body.setDrivingState(false, {}, "");
    body.setDrivingRemotelyState(false);
    body.setTemporalVehicle(nullptr);
    body.setActionToGetOffFromVehicleActiveState(false);
    body.setExtraCharacterVelocity({});
    if (inside) detachFromSeat(*passengerInfo);
    else if (mainCollider) mainCollider->setEnabled(!vehicleDestroyed);
    body.letGoAll(this);
    if (inside && character) {
        const vector3 up = alignPassenger(*passengerInfo, normal), ahead = projectOnPlane(vehicle->transform.forward(), up);
        if (position) {  // otherwise an action has brought him there
            gameManager::placeCharacter(character, *position,
                    rotation::looking(length(ahead) > 0.01f ? ahead : projectOnPlane(vehicle->transform.up(), up), up));
            if (passengerInfo->mainPlayerActionSystem)
                passengerInfo->mainPlayerActionSystem->setNewActionIDExternally(resetAnimatorDrivingStateID);
        }
    }
    if (passengerInfo->cameraLent) returnCamera(*passengerInfo);
    if (passengerInfo->healthManager) passengerInfo->healthManager->setSliderVisibleState(true);
    if (const auto& deviceUser = passengerInfo->usingDevicesManager) {
        deviceUser->setDrivingState(false);
        deviceUser->removeDeviceFromList(vehicle);
        deviceUser->removeCurrentVehicle(vehicle);
    }
    if (inside && !body.isPlayerDead()) {
        if (drawFireWeaponIfCarryingPreviously && passengerInfo->carryingFireWeaponsPrevioulsy && passengerInfo->playerWeaponManager)
            passengerInfo->playerWeaponManager->checkIfDrawSingleOrDualWeapon();
        if (drawMeleeWeaponIfCarryingPreviously && passengerInfo->carryingMeleeWeaponsPreviously)
            MVX_Utils::drawMeleeWeaponGrabbed(character);
    }
    updateOccupancy();
    callDriverEvents(*passengerInfo, roleBefore);
    if (character) callPassengerEvents(*passengerInfo, remoteEventNameListGetOff);
}

/// Upright on the vehicle's floor, unless the vehicle leaves him his own gravity. Answers what is up for him now.
vector3 IKDrivingSystem::alignPassenger(const passengerComponents& passengerInfo, vector3 normal) const {
    const vector3 currentUp = passengerInfo.playerControllerManager->getCurrentNormal();
    const vector3 up = vehicleGravityManager && vehicleGravityManager->changeDriverGravityWhenGetsOffActive() ? normal : currentUp;
    transform& character = passengerInfo.currentPassenger->transform;
    const rotation upright = alignedToNormal(up, character);
    setGravity::reevaluate(character.object());
    if (passengerInfo.playerGravityManager && !(currentUp == up)) passengerInfo.playerGravityManager->setNormal(up);
    character.setRotation(upright);
    return up;
}

void IKDrivingSystem::detachFromSeat(passengerComponents& passengerInfo) {
    playerController& body = *passengerInfo.playerControllerManager;
    if (passengerInfo.IKManager) passengerInfo.IKManager->setDrivingState(false, nullptr);
    for (const int pose : {sittingID, ridingID})
        if (body.animator) body.animator->setBool(pose, false);
    attachToCarrier(&passengerInfo.currentPassenger->transform, nullptr);
    if (passengerInfo.mainRigidbody) passengerInfo.mainRigidbody->setKinematic(false);
    body.setPlayerSetAsChildOfParentState(false);
    body.enableOrDisablePlayerControllerScript(true);
    if (passengerInfo.playerWeaponManager && hidePlayerWeaponsWhileDriving)
        passengerInfo.playerWeaponManager->enableOrDisableEnabledWeaponsMesh(true);
}
