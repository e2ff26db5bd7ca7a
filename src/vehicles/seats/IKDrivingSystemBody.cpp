// Sitting down and standing up: what a character gives up for the ride, and gets back however it ends.
#include "blocks/reparent.h"
#include "character/actions/playerActionSystem.h"
#include "character/gravity/gravitySystem.h"
#include "character/gravity/setGravity.h"
#include "character/ik/IKSystem.h"
#include "character/locomotion/playerControllerHeld.h"
#include "core/MVX_Utils.h"
#include "core/gameManager.h"
#include "core/playerComponentsManager.h"
#include "core/playerStatesManager.h"
#include "damage/health.h"
#include "devices/core/usingDevicesSystem.h"
#include "melee/grab/grabObjects.h"
#include "platform/physics/collider.h"
#include "vehicles/driving/vehicleGravityControl.h"
#include "vehicles/hub/vehicleHUDManager.h"
#include "vehicles/seats/IKDrivingSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

using held = playerController::held;
static constexpr int sittingID = animatorId("Driving"), standingID = animatorId("Riding");  // of the body's animator: in a seat, or upright

void IKDrivingSystem::sitDown(const sharedPassenger& passengerInfo) {
    playerController& controller = *passengerInfo->playerControllerManager;
    passengerInfo->phase = passengerComponents::phases::sitting;
    passengerInfo->passengerPhysicallyOnVehicle = !drivesRemotely(*passengerInfo);
    passengerInfo->seat->vehicleSeatInfo.enterExitActionInProcess = false;

    controller.setDrivingRemotelyState(!passengerInfo->passengerPhysicallyOnVehicle);
    controller.setDrivingState(true, vehicle, HUDManager->vehicleName);
    controller.hold({held::movement, held::headBob, held::footsteps, held::cameraZoom, held::headTracking, held::usingDevice,
                            held::playerStatusID, held::idleID, held::strafeID},
            this);
    if (passengerInfo->statesManager) passengerInfo->statesManager->checkPlayerStates();
    else if (const auto hands = partOf(passengerInfo->currentPassenger, &playerComponentsManager::mainGrabObjects))
        hands->checkToDropObjectIfNotPhysicalWeaponElseKeepWeapon();
    if (passengerInfo->passengerPhysicallyOnVehicle) attachToSeat(*passengerInfo);
    else if (mainCollider) mainCollider->setEnabled(false);
    if (passengerInfo->healthManager) passengerInfo->healthManager->setSliderVisibleState(false);
    if (const auto& deviceUser = passengerInfo->usingDevicesManager) {
        deviceUser->setCurrentVehicle(vehicle);
        deviceUser->setDrivingState(true);
        deviceUser->clearDeviceListButOne(vehicle);
        deviceUser->setUseDeviceButtonEnabledState(true);
    }
    applyPlayerRole(*passengerInfo);
    updateOccupancy();
    callDriverChangeEvents(*passengerInfo, playerRoles::none);
    if (isAboard(passengerInfo->currentPassenger)) callPassengerEvents(*passengerInfo, remoteEventNameListGetOn);
}

/// The body hangs on the vehicle, and touches nothing: solid inside it, it would push it away.
void IKDrivingSystem::attachToSeat(passengerComponents& passengerInfo) {
    playerController& controller = *passengerInfo.playerControllerManager;
    const transform& seatTransform = *passengerInfo.seat->vehicleSeatInfo.seatTransform;
    const ref<transform> character = &passengerInfo.currentPassenger->transform;
    controller.hold({held::capsule, held::gravity, held::groundCheck, held::footIK}, this);
    if (!playerVisibleInVehicle) controller.hold(held::body, this);
    else if (passengerInfo.playerWeaponManager && hidePlayerWeaponsWhileDriving)
        passengerInfo.playerWeaponManager->enableOrDisableEnabledWeaponsMesh(false);
    controller.enableOrDisablePlayerControllerScript(false);
    if (passengerInfo.mainRigidbody) passengerInfo.mainRigidbody->setKinematic(true);
    attachToCarrier(character, HUDManager->passengersParent ? HUDManager->passengersParent : ref<transform>(&vehicle->transform));
    character->setPose(seatTransform.position(), seatTransform.rotation());
    controller.setPlayerSetAsChildOfParentState(true);
    passengerInfo.seat->adjustPassengerPositionActive = true;
    passengerInfo.seat->disableIKOnPassengerSmoothly = false;
    passengerInfo.seat->currentDriveIkWeightValue = 1;
    if (passengerInfo.IKManager) passengerInfo.IKManager->setDrivingState(true, passengerInfo.seat);
    if (controller.animator) controller.animator->setBool(passengerInfo.seat->vehicleSeatInfo.standing ? standingID : sittingID, true);
}

/// First his view, then his body, then the events.
void IKDrivingSystem::standUp(const sharedPassenger& passengerInfo, std::optional<vector3> exitPosition, vector3 newUp) {
    const auto character = passengerInfo->currentPassenger;
    const bool wasOnVehicle = passengerInfo->passengerPhysicallyOnVehicle;
    const playerRoles roleBefore = passengerInfo->playerRole;
    removePassengerInfo(passengerInfo);
    if (passengerInfo->playerRole == passengerComponents::playerRoles::driver) stopDriving(*passengerInfo);
    if (passengerInfo->playerRole == passengerComponents::playerRoles::passenger) endPassengerView(*passengerInfo);
    playerController& controller = *passengerInfo->playerControllerManager;
    controller.setDrivingState(false, {}, "");
    controller.setDrivingRemotelyState(false);
    controller.setTemporalVehicle(nullptr);
    controller.setActionToGetOffFromVehicleActiveState(false);
    controller.setExtraCharacterVelocity({});
    if (wasOnVehicle) detachFromSeat(*passengerInfo);
    else if (mainCollider) mainCollider->setEnabled(!vehicleDestroyed);
    controller.letGoAll(this);
    if (wasOnVehicle && character) {
        const vector3 up = alignPassenger(*passengerInfo, newUp), ahead = projectOnPlane(vehicle->transform.forward(), up);
        if (exitPosition) {  // otherwise an action has brought him there
            gameManager::teleport(character, *exitPosition,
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
    if (wasOnVehicle && !controller.isPlayerDead()) {
        if (drawFireWeaponIfCarryingPreviously && passengerInfo->carryingFireWeaponsPrevioulsy && passengerInfo->playerWeaponManager)
            passengerInfo->playerWeaponManager->checkIfDrawSingleOrDualWeapon();
        if (drawMeleeWeaponIfCarryingPreviously && passengerInfo->carryingMeleeWeaponsPreviously)
            MVX_Utils::drawMeleeWeaponGrabbed(character);
    }
    updateOccupancy();
    callDriverChangeEvents(*passengerInfo, roleBefore);
    if (character) callPassengerEvents(*passengerInfo, remoteEventNameListGetOff);
}

/// Upright on the vehicle's floor, unless the vehicle leaves him his own gravity. Answers what is up for him now.
vector3 IKDrivingSystem::alignPassenger(const passengerComponents& passengerInfo, vector3 newUp) const {
    const vector3 currentUp = passengerInfo.playerControllerManager->getCurrentNormal();
    const vector3 up = vehicleGravityManager && vehicleGravityManager->changeDriverGravityWhenGetsOffActive() ? newUp : currentUp;
    transform& character = passengerInfo.currentPassenger->transform;
    const rotation upright = alignedToNormal(up, character);
    setGravity::reapplyZonesLater(character.object());
    if (passengerInfo.playerGravityManager && !(currentUp == up)) passengerInfo.playerGravityManager->setNormal(up);
    character.setRotation(upright);
    return up;
}

void IKDrivingSystem::detachFromSeat(passengerComponents& passengerInfo) {
    playerController& controller = *passengerInfo.playerControllerManager;
    if (passengerInfo.IKManager) passengerInfo.IKManager->setDrivingState(false, nullptr);
    for (const int poseID : {sittingID, standingID})
        if (controller.animator) controller.animator->setBool(poseID, false);
    attachToCarrier(&passengerInfo.currentPassenger->transform, nullptr);
    if (passengerInfo.mainRigidbody) passengerInfo.mainRigidbody->setKinematic(false);
    controller.setPlayerSetAsChildOfParentState(false);
    controller.enableOrDisablePlayerControllerScript(true);
    if (passengerInfo.playerWeaponManager && hidePlayerWeaponsWhileDriving)
        passengerInfo.playerWeaponManager->enableOrDisableEnabledWeaponsMesh(true);
}
