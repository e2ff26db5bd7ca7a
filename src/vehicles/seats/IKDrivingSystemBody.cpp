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
static constexpr int sittingID = animatorId("Driving"), ridingID = animatorId("Riding");        // of the body's controller: in a seat, or upright

void IKDrivingSystem::sitDown(const passenger& who) {
    playerController& body = *who->playerControllerManager;
    who->phase = passengerComponents::phases::sitting;
    who->passengerPhysicallyOnVehicle = !isRemote(*who);
    who->seat->vehicleSeatInfo.enterExitActionInProcess = false;

    body.setDrivingRemotelyState(!who->passengerPhysicallyOnVehicle);
    body.setDrivingState(true, vehicle, HUDManager->vehicleName);
    body.hold({held::movement, held::headBob, held::footsteps, held::cameraZoom, held::headTracking, held::usingDevice, held::playerStatusID, held::idleID, held::strafeID}, this);
    if (who->statesManager) who->statesManager->checkPlayerStates();
    if (who->passengerPhysicallyOnVehicle) attachToSeat(*who);
    else if (mainCollider) mainCollider->setEnabled(false);
    if (who->healthManager) who->healthManager->setSliderVisibleState(false);
    if (const auto& user = who->usingDevicesManager) {
        user->setCurrentVehicle(vehicle);
        user->setDrivingState(true);
        user->clearDeviceListButOne(vehicle);
        user->setUseDeviceButtonEnabledState(true);
    }
    updatePlayerRole(*who);
    updateOccupancy();
    callDriverEvents(*who, playerRoles::none);
    if (isAboard(who->currentPassenger)) callPassengerEvents(*who, remoteEventNameListGetOn);
}
/// The body hangs on the vehicle, and touches nothing: solid inside it, it would push it away.
void IKDrivingSystem::attachToSeat(passengerComponents& who) {
    playerController& body = *who.playerControllerManager;
    const transform& seat = *who.seat->vehicleSeatInfo.seatTransform;
    const ref<transform> character = &who.currentPassenger->transform;
    body.hold({held::capsule, held::gravity, held::groundCheck, held::footIK}, this);
    if (!playerVisibleInVehicle) body.hold(held::body, this);
    else if (who.playerWeaponManager && hidePlayerWeaponsWhileDriving) who.playerWeaponManager->enableOrDisableEnabledWeaponsMesh(false);
    body.enableOrDisablePlayerControllerScript(false);
    if (who.mainRigidbody) who.mainRigidbody->setKinematic(true);
    setCarrier(character, HUDManager->passengersParent ? HUDManager->passengersParent : ref<transform>(&vehicle->transform));
    character->setPose(seat.position(), seat.rotation());
    body.setPlayerSetAsChildOfParentState(true);
    who.seat->adjustPassengerPositionActive = true;
    who.seat->disableIKOnPassengerSmoothly = false;
    who.seat->currentDriveIkWeightValue = 1;
    if (who.IKManager) who.IKManager->setDrivingState(true, who.seat);
    if (body.animator) body.animator->setBool(who.seat->vehicleSeatInfo.standing ? ridingID : sittingID, true);
}

/// First his view, then his body, then the events.
void IKDrivingSystem::standUp(const passenger& who, std::optional<vector3> where, vector3 normal) {
    const auto character = who->currentPassenger;
    const bool inside = who->passengerPhysicallyOnVehicle;
    const playerRoles before = who->playerRole;
    removePassengerInfo(who);
    if (who->playerRole == passengerComponents::playerRoles::driver) stopDriving(*who);
    if (who->playerRole == passengerComponents::playerRoles::passenger) endPassengerView(*who);
    playerController& body = *who->playerControllerManager;
    body.setDrivingState(false, {}, "");
    body.setDrivingRemotelyState(false);
    body.setTemporalVehicle(nullptr);
    body.setActionToGetOffFromVehicleActiveState(false);
    body.setExtraCharacterVelocity({});
    if (inside) detachFromSeat(*who);
    else if (mainCollider) mainCollider->setEnabled(!vehicleDestroyed);
    body.letGoAll(this);
    if (inside && character) {
        const vector3 up = standUpright(*who, normal), ahead = projectOnPlane(vehicle->transform.forward(), up);
        if (where) {                                   // otherwise an action has brought him there
            gameManager::placeCharacter(character, *where, rotation::looking(length(ahead) > 0.01f ? ahead : projectOnPlane(vehicle->transform.up(), up), up));
            if (who->mainPlayerActionSystem) who->mainPlayerActionSystem->setNewActionIDExternally(resetAnimatorDrivingStateID);
        }
    }
    if (who->cameraLent) returnCamera(*who);
    if (who->healthManager) who->healthManager->setSliderVisibleState(true);
    if (const auto& user = who->usingDevicesManager) {
        user->setDrivingState(false);
        user->removeDeviceFromList(vehicle);
        user->removeCurrentVehicle(vehicle);
    }
    if (inside && !body.isPlayerDead()) {
        if (drawFireWeaponIfCarryingPreviously && who->carryingFireWeaponsPrevioulsy && who->playerWeaponManager) who->playerWeaponManager->checkIfDrawSingleOrDualWeapon();
        if (drawMeleeWeaponIfCarryingPreviously && who->carryingMeleeWeaponsPreviously) MVX_Utils::drawMeleeWeaponGrabbed(character);
    }
    updateOccupancy();
    callDriverEvents(*who, before);
    if (character) callPassengerEvents(*who, remoteEventNameListGetOff);
}
/// Upright on the vehicle's floor, unless the vehicle leaves him his own gravity. Answers what is up for him now.
vector3 IKDrivingSystem::standUpright(const passengerComponents& who, vector3 normal) const {
    const vector3 currentUp = who.playerControllerManager->getCurrentNormal();
    const vector3 up = vehicleGravityManager && vehicleGravityManager->changeDriverGravityWhenGetsOffActive() ? normal : currentUp;
    transform& character = who.currentPassenger->transform;
    const rotation upright = alignedToNormal(up, character);
    setGravity::reevaluate(character.object());
    if (who.playerGravityManager && !(currentUp == up)) who.playerGravityManager->setNormal(up);
    character.setRotation(upright);
    return up;
}
void IKDrivingSystem::detachFromSeat(passengerComponents& who) {
    playerController& body = *who.playerControllerManager;
    if (who.IKManager) who.IKManager->setDrivingState(false, nullptr);
    for (const int pose : {sittingID, ridingID}) if (body.animator) body.animator->setBool(pose, false);
    setCarrier(&who.currentPassenger->transform, nullptr);
    if (who.mainRigidbody) who.mainRigidbody->setKinematic(false);
    body.setPlayerSetAsChildOfParentState(false);
    body.enableOrDisablePlayerControllerScript(true);
    if (who.playerWeaponManager && hidePlayerWeaponsWhileDriving) who.playerWeaponManager->enableOrDisableEnabledWeaponsMesh(true);
}
