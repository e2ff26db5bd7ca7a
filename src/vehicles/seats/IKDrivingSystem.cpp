#include "vehicles/seats/IKDrivingSystem.h"
#include "blocks/getFrom.h"
#include "character/actions/actionSystem.h"
#include "character/actions/playerActionSystem.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerController.h"
#include "core/playerComponentsManager.h"
#include "core/remoteEventSystem.h"
#include "damage/breaking/makeExplosion.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "devices/core/usingDevicesSystem.h"
#include "input/inputActionManager.h"
#include "platform/physics/collider.h"
#include "platform/physics/queries.h"
#include "vehicles/hub/vehicleHUDManager.h"
#include "vehicles/models/vehicleGravityControl.h"
#include "vehicles/seats/vehicleCameraController.h"
#include "vehicles/weapons/vehicleWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

// Who gets which seat, and where one can stand afterwards.

using components = playerComponentsManager;

static void setActionGoal(const ref<actionSystem>& action, const ref<transform>& place) {
    if (action) for (const auto& step : action->actionInfoList)
        for (ref<transform>* to : {&step->positionToAdjustPlayer, &step->playerFacingDirectionTransform}) if (!*to) *to = place;
}
void IKDrivingSystem::created() {
    if (!vehicle && HUDManager) vehicle = &HUDManager->object();
    if (!vehicelCameraSceneObject && vehicleCameraManager) vehicelCameraSceneObject = &vehicleCameraManager->object();
    originalCanBeDrivenRemotelyValue = canBeDrivenRemotely;
    for (const auto& seat : IKVehiclePassengersList) {
        const seatInfo& info = seat->vehicleSeatInfo;
        if (!seat->playerBodyParent) seat->playerBodyParent = info.seatTransform;
        setActionGoal(info.actionSystemToEnterVehicle, info.seatTransform);
        for (const auto& out : {info.actionSystemToExitVehicle, info.actionSystemToJumpOffFromVehicle}) setActionGoal(out, info.getOffTransform(info.getOffPlace));
    }
}
void IKDrivingSystem::start() { startRoutine = checkStartGameInVehicleRoutine(); }
void IKDrivingSystem::frame() {
    removeDestroyedPassengers();
    for (const auto& who : std::vector(passengerComponentsList)) {
        if (!who->currentPassenger->isActiveInScene()) removePassenger(who->currentPassenger);
        else if (who->phase == passengerComponents::phases::sitting) {     // the game may lead him now, or no longer
            const playerRoles before = who->playerRole;
            updatePlayerRole(*who);
            if (who->playerRole == playerRoles::passenger) keepViewUpright(*who);
            callDriverEvents(*who, before);
        }
    }
}
void IKDrivingSystem::switchedOff() { if (!world().isClosing()) for (const auto& who : getPassengerSceneObjectList()) removePassenger(who); }

// Who

IKDrivingSystem::passenger IKDrivingSystem::findPassenger(const ref<sceneObject>& character) const {
    for (const auto& who : passengerComponentsList) if (character && who->currentPassenger == character) return who;
    return {};
}
bool IKDrivingSystem::isPlayer(const passengerComponents& who) { return who.playerControllerManager && !who.playerControllerManager->isCharacterUsedByAI(); }
static bool isDriving(const passengerComponents& who) { return who.passengerOnDriverSeat && who.phase == passengerComponents::phases::sitting; }
ref<sceneObject> IKDrivingSystem::driver() const {
    for (const auto& who : passengerComponentsList) if (isDriving(*who)) return who->currentPassenger;
    return {};
}
int IKDrivingSystem::seatedCount() const {
    return static_cast<int>(std::ranges::count_if(passengerComponentsList, [](const auto& who) { return who->phase == passengerComponents::phases::sitting; }));
}
ref<sceneObject> IKDrivingSystem::getcurrentDriver() const {
    if (hidePlayerFromNPCs) return {};
    const auto seated = [this](bool driverSeatOnly) -> ref<sceneObject> {
        for (const auto& seat : IKVehiclePassengersList) if (const seatInfo& s = seat->vehicleSeatInfo; !s.seatIsFree && (s.isDriverSeat || !driverSeatOnly)) return s.currentPassenger;
        return {};
    };
    const auto first = seated(true);
    return first ? first : seated(false);
}
shared<IKDrivingInformation> IKDrivingSystem::getIKVehiclePassengerInfo(ref<sceneObject> character) const {
    const auto who = findPassenger(character);
    return who ? who->seat : nullptr;
}

// Seats

int IKDrivingSystem::getDriverSeatPassengerIndex() const {
    for (std::size_t i = 0; i < IKVehiclePassengersList.size(); ++i) if (const seatInfo& s = IKVehiclePassengersList[i]->vehicleSeatInfo; s.isDriverSeat && s.seatIsFree) return static_cast<int>(i);
    return -1;
}
int IKDrivingSystem::getClosestSeatToPassengerIndex(ref<sceneObject> character) const {
    const auto body = character->get<playerController>();
    int closest = -1;
    float minDistance = endless;
    for (std::size_t i = 0; i < IKVehiclePassengersList.size(); ++i) {
        const seatInfo& s = IKVehiclePassengersList[i]->vehicleSeatInfo;
        const bool isForOthers = s.isDriverSeat && body && !body->canCharacterDrive();
        if (!s.seatIsFree || !s.seatTransform || isForOthers) continue;
        const float away = distance(s.seatTransform->position(), character->transform.position());
        if (away < minDistance) minDistance = away, closest = static_cast<int>(i);
    }
    return closest;
}
std::optional<vector3> IKDrivingSystem::getPassengerGetOffPosition(ref<sceneObject> character) {
    if (const auto who = findPassenger(character)) {
        if (who->phase != passengerComponents::phases::sitting || !who->passengerPhysicallyOnVehicle) return character->transform.position();
        return exitPosition(who->seat->vehicleSeatInfo);
    }
    const auto body = character ? character->get<playerController>() : nullptr;
    if (!body) logWarning("WARNING: player not found", this);
    if (vehicleDestroyed || isVehicleFull() || !character) return {};
    const bool wantsToDrive = body && !body->isCharacterUsedByAI() && playerIsAlwaysDriver;
    if (wantsToDrive && showDebugPrint)
        logInformation(isBeingDriven ? "vehicle is already being driven, setting new character as passenger" : "vehicle is not being driven, setting new character as driver", this);
    int index = getDriverPosition || (wantsToDrive && !isBeingDriven) ? getDriverSeatPassengerIndex() : -1;
    if (index < 0 && !getDriverPosition) index = getClosestSeatToPassengerIndex(character);
    if (index < 0) return {};
    setPassengerInfo(IKVehiclePassengersList[index], character);
    return vector3();
}
vector3 IKDrivingSystem::getGetOffPosition(const IKDrivingInformation& seat) const {
    const auto& place = seat.vehicleSeatInfo.getOffTransform(seat.vehicleSeatInfo.getOffPlace);
    return place ? place->position() : positionOnTop();
}
/// Where one gets out: in the middle of the vehicle, or before the net around the world if it is stuck in that, since behind it
/// nobody gets back.
vector3 IKDrivingSystem::exitCenter() const {
    constexpr float clearance = 2;
    vector3 middle = vehicle->transform.position();
    if (!vehicleGravityManager) return middle;
    for (const ref<collider>& border : overlapSphere(middle, 0.001f, HUDManager->layer)) {
        if (border->isTrigger || !border->object().hasTag(vehicleGravityManager->settings.tagForBorders)) continue;
        const transform& borderTransform = border->object().transform;
        const float rayLength = 2 * length(border->box().halfSize);
        float minDepth = rayLength;
        vector3 exitDirection;
        for (const vector3 direction : {borderTransform.right(), -borderTransform.right(), borderTransform.up(), -borderTransform.up(), borderTransform.forward(), -borderTransform.forward()})
            for (const rayHit& hit : castRayAll(middle + direction * rayLength, -direction, rayLength, HUDManager->layer))
                if (hit.collider == border && rayLength - hit.distance < minDepth) minDepth = rayLength - hit.distance, exitDirection = direction;
        middle += exitDirection * (minDepth + clearance);
    }
    return middle;
}
/// With the truck on which a gun is mounted.
ref<transform> IKDrivingSystem::outermostVehicle() const {
    ref<transform> outermost = &vehicle->transform;
    for (ref<transform> t = outermost->parent(); t; t = t->parent()) if (t->object().get<vehicleHUDManager>()) outermost = t;
    return outermost;
}
/// Where one gets off on that side if the vehicle is turned by `tilt`; none when something is in the way.
std::optional<vector3> IKDrivingSystem::exitPositionBeside(const seatInfo& seat, seatInfo::getOffSide side, rotation tilt) const {
    const auto& place = seat.getOffTransform(side);
    if (!place || !seat.seatTransform) return {};
    const vector3 up = HUDManager->up(), vehiclePosition = vehicle->transform.position(), center = exitCenter();
    const vector3 to = center + tilt * (place->position() - vehiclePosition), from = to + tilt * project(seat.seatTransform->position() - place->position(), place->right());
    const ref<transform> ownVehicle = outermostVehicle();
    constexpr float thickness = 0.1f, height = 0.5f;
    rayHit hit;
    const vector3 seatPosition = center + tilt * (seat.seatTransform->position() - vehiclePosition) + up * height, start = from + up * height;
    if (findSolid(seatPosition, start - seatPosition, hit, distance(seatPosition, start), HUDManager->layer, {ownVehicle})
            || findSolid(start, thickness, to - from, hit, distance(from, to), HUDManager->layer, {ownVehicle})) {
        if (showDebugPrint) {
            logInformation(std::string("Obstacle detected at the ") + (side == seatInfo::getOffSide::right ? "right" : "left") + " side", this);
            logInformation("Obstacle detected is " + hit.object->name + " at a distance of " + toText(hit.distance), this);
        }
        return {};
    }
    const float above = std::max(height, dot(seatPosition - to, up));        // a wide truck is what one stands on beside its gun
    return findSolid(to + up * above, -up, hit, seat.getOffDistance + above, HUDManager->layer, {&vehicle->transform}) ? hit.point : to;
}
std::optional<vector3> IKDrivingSystem::exitPosition(const seatInfo& seat) const {
    const auto otherSide = seat.getOffPlace == seatInfo::getOffSide::left ? seatInfo::getOffSide::right : seatInfo::getOffSide::left;
    for (const rotation tilt : {rotation(), rotation::between(vehicle->transform.up(), HUDManager->up())}) {    // where it leans on a wall its own side lies below the ground
        if (const auto place = exitPositionBeside(seat, seat.getOffPlace, tilt)) return place;
        if (showDebugPrint) logInformation("Checking the other side to get off", this);
        if (const auto place = exitPositionBeside(seat, otherSide, tilt)) return place;
    }
    return {};
}
vector3 IKDrivingSystem::positionOnTop() const {
    const vector3 up = HUDManager->up(), middle = exitCenter();
    constexpr float highest = 6, headroom = 2;
    rayHit hit;
    const float clearHeight = findSolid(middle, up, hit, highest, HUDManager->layer, {&vehicle->transform}) ? std::max(hit.distance - headroom, 0.f) : highest;
    return findSolid(middle + up * clearHeight, -up, hit, clearHeight) ? hit.point : middle + up * clearHeight;
}

// Records

void IKDrivingSystem::setPassengerInfo(const shared<IKDrivingInformation>& seat, const ref<sceneObject>& character) {
    const auto who = std::make_shared<passengerComponents>();
    setPassengerComponents(*who, character);
    who->seat = seat;
    seat->vehicleSeatInfo.currentPassenger = character;
    seat->vehicleSeatInfo.seatIsFree = false;
    who->passengerOnDriverSeat = seat->vehicleSeatInfo.isDriverSeat;
    passengerSceneObjectList.push_back(character);
    passengerComponentsList.push_back(who);
    passengersOnVehicle = true;
}
void IKDrivingSystem::setPassengerComponents(passengerComponents& who, const ref<sceneObject>& character) const {
    who.currentPassenger = character;
    who.playerControllerManager = character->get<playerController>();
    who.usingDevicesManager = partOf(character, &components::mainUsingDevicesSystem);
    who.playerCameraManager = partOf(character, &components::mainPlayerCamera);
    who.playerGravityManager = partOf(character, &components::mainGravitySystem);
    who.playerWeaponManager = partOf(character, &components::mainPlayerWeaponsManager);
    who.mainRigidbody = character->get<rigidBody>();
    who.IKManager = partOf(character, &components::mainIKSystem);
    who.healthManager = partOf(character, &components::mainHealth);
    who.statesManager = partOf(character, &components::mainPlayerStatesManager);
    who.pauseManager = partOf(character, &components::mainPauseManager);
    who.mainPlayerHUDManager = partOf(character, &components::mainPlayerHUDManager);
    who.mainRemoteEventSystem = partOf(character, &components::mainRemoteEventSystem);
    who.mainPlayerActionSystem = partOf(character, &components::mainPlayerActionSystem);
    who.carryingFireWeaponsPrevioulsy = who.playerWeaponManager && who.playerWeaponManager->isUsingWeapons();         // an action puts them away
    who.carryingMeleeWeaponsPreviously = who.playerControllerManager && who.playerControllerManager->isPlayerUsingMeleeWeapons();
}
void IKDrivingSystem::removePassengerInfo(const passenger& who) {
    who->actionSystemRoutine.stop();
    seatInfo& seat = who->seat->vehicleSeatInfo;
    seat.currentPassenger = nullptr;
    seat.seatIsFree = true;
    seat.enterExitActionInProcess = false;
    const auto at = std::find(passengerComponentsList.begin(), passengerComponentsList.end(), who);
    if (at == passengerComponentsList.end()) return;
    passengerSceneObjectList.erase(passengerSceneObjectList.begin() + (at - passengerComponentsList.begin()));
    passengerComponentsList.erase(at);
    passengersOnVehicle = !passengerSceneObjectList.empty();
    canBeDrivenRemotely = originalCanBeDrivenRemotelyValue;
}
/// Who is destroyed cannot get out.
void IKDrivingSystem::removeDestroyedPassengers() {
    const auto before = passengerComponentsList.size();
    for (const auto& who : std::vector(passengerComponentsList)) if (!who->currentPassenger) removePassengerInfo(who);
    if (passengerComponentsList.size() != before) updateOccupancy();
}
void IKDrivingSystem::updateOccupancy() {
    isBeingDriven = bool(driver());
    const auto who = drivingPlayer();
    isBeingDrivenRemotely = who && !who->passengerPhysicallyOnVehicle;
    for (const auto& near : std::vector(passengersInsideTrigger)) updateSeatOffer(near);
    if (!HUDManager) return;
    HUDManager->updateOccupancy();
    if (!HUDManager->isBeingDriven) for (const auto& seat : IKVehiclePassengersList) seat->currentAngularDirection = {};
}
void IKDrivingSystem::callPassengerEvents(const passengerComponents& who, const std::vector<std::string>& names) const {
    if (useRemoteEventsOnPassengers) remoteEventSystem::callAll(who.mainRemoteEventSystem, names);
}
void IKDrivingSystem::addPassenger() {
    IKVehiclePassengersList.push_back(std::make_shared<IKDrivingInformation>());
    IKVehiclePassengersList.back()->Name = "New Seat";
}

// In and out

/// Only a free seat is offered.
void IKDrivingSystem::updateSeatOffer(const ref<sceneObject>& who) {
    const auto user = partOf(who, &components::mainUsingDevicesSystem);
    if (!user || user->usedByAI || isAboard(who)) return;
    if (isVehicleFull()) user->removeDeviceFromList(vehicle);
    else if (user->mainCollider->touches(mainCollider)) user->addDeviceToList(vehicle);
}
/// The vehicle offers itself to whoever stands in its zone. Bodies that are switched off leave unheard.
void IKDrivingSystem::checkTriggerInfo(ref<collider> col, bool isEnter) {
    const ref<sceneObject> who = &col->object();
    const auto body = who->get<playerController>();
    const auto user = body ? partOf(who, &components::mainUsingDevicesSystem) : nullptr;
    if (!user) return;
    if (isEnter) {
        if (!body->canCharacterGetOnVehicles() || isAboard(who)) return;
        user->setCurrentVehicle(vehicle);
        if (!contains(passengersInsideTrigger, who)) passengersInsideTrigger.push_back(who);
        updateSeatOffer(who);
    } else {
        std::erase(passengersInsideTrigger, who);
        if (isAboard(who)) return;
        user->removeDeviceFromList(vehicle);
        user->removeCurrentVehicle(vehicle);
    }
}
bool IKDrivingSystem::startOrStopVehicle(ref<sceneObject> character, ref<transform>, vector3 normal, vector3 nextPlayerPos) {
    using phases = passengerComponents::phases;
    const auto who = findPassenger(character);
    if (!who) return false;
    const bool isDriverSeat = who->passengerOnDriverSeat;
    switch (who->phase) {
    case phases::boarding:
        if (usesActions(*who)) who->actionSystemRoutine = climbIn(who);
        else sitDown(who);
        break;
    case phases::climbingIn:
        logInformation("character was entering on vehicle, but that is going to be cancelled", this);
        cancelEntry(who, !who->currentPassenger->transform.parent());
        break;
    case phases::sitting:
        checkDisableShowControlsMenu();
        if (usesActions(*who)) who->actionSystemRoutine = climbOut(who);
        else standUp(who, nextPlayerPos, normal);
        break;
    case phases::braking:                               // he stays, after all
        logInformation("character entering from vehicle already in process", this);
        who->actionSystemRoutine.stop();
        who->phase = phases::sitting;
        who->seat->vehicleSeatInfo.enterExitActionInProcess = false;
        updateOccupancy();
        break;
    case phases::climbingOut: break;
    }
    return isDriverSeat;
}
void IKDrivingSystem::removePassenger(ref<sceneObject> character) {
    using phases = passengerComponents::phases;
    const auto who = findPassenger(character);
    if (!who) return;
    if (who->phase == phases::boarding || who->phase == phases::climbingIn) return cancelEntry(who, false);
    checkDisableShowControlsMenu();
    std::optional<vector3> place;
    if (who->phase == phases::climbingOut) who->mainPlayerActionSystem->stopAllActions();
    const bool hasJumpedOff = who->phase == phases::climbingOut && !character->transform.parent();
    if (who->passengerPhysicallyOnVehicle && !hasJumpedOff) {
        place = exitPosition(who->seat->vehicleSeatInfo);
        if (!place) place = positionOnTop();
    }
    standUp(who, place, HUDManager->up());
}
void IKDrivingSystem::getOffFromVehicle() {
    const auto who = findPassenger(driver());
    if (who && who->usingDevicesManager) who->usingDevicesManager->useDevice();
}

void IKDrivingSystem::setPlayerToStartGameOnThisVehicle(ref<sceneObject> player) {
    playerForVehicle = player;
    startGameInThisVehicle = true;
    checkIfPlayerStartInVehicle = false;
}
routine IKDrivingSystem::checkStartGameInVehicleRoutine() {
    co_await seconds(0.01);
    checkStartGameInVehicle();
}
void IKDrivingSystem::checkStartGameInVehicle() {
    if (checkIfPlayerStartInVehicle) return;
    if (startGameInThisVehicle) {
        if (partOf(playerForVehicle, &components::mainUsingDevicesSystem)) setDriverExternally(playerForVehicle);
        else logWarning("Warning: assign the player to drive this car in the field Player For Vehicle in IK Driving System inspector", this);
    }
    checkIfPlayerStartInVehicle = true;
}
void IKDrivingSystem::setDriverExternally(ref<sceneObject> character) {
    const auto user = partOf(character, &components::mainUsingDevicesSystem);
    if (!user) return;
    user->clearDeviceList();
    user->addDeviceToList(vehicle);
    user->setCurrentVehicle(vehicle);
    getDriverPosition = true;
    user->useCurrentDevice(vehicle);
    getDriverPosition = false;
}

// Its end

void IKDrivingSystem::shutDown() {
    vehicleDestroyed = true;
    if (mainCollider) mainCollider->setEnabled(false);
    ejectVehiclePassengers(ejectPlayerWhenDestroyed, ejectingPlayerForce);
    if (currentVehicleWeaponSystem && currentVehicleWeaponSystem->isEnabled()) currentVehicleWeaponSystem->changeWeaponState(false);
    if (vehicleCameraManager) vehicleCameraManager->setEnabled(false);
    if (vehicle) vehicle->send("disableVehicle");
    if (vehicleGravityManager) vehicleGravityManager->setEnabled(false);
    for (const auto& who : std::exchange(passengersInsideTrigger, {}))
        if (const auto user = partOf(who, &components::mainUsingDevicesSystem)) {
            user->removeDeviceFromList(vehicle);
            user->removeCurrentVehicle(vehicle);
        }
}
void IKDrivingSystem::disableVehicle() {
    shutDown();
    if (!useExplosionForceWhenDestroyed || !vehicle) return;
    applyDamage::explosion blast = makeExplosion(*this);
    blast.explosionPosition = vehicle->transform.position();
    blast.explosionRadius = explosionRadius;
    blast.userLayerMask = useLayerMask;
    blast.explosionOwner = vehicle;
    blast.explosionOwnerTransform = &vehicle->transform;
    blast.canDamageProjectileOwner = true;
    blast.checkObjectsInsideExplosionOwner = false;
    blast.pushCharacters = pushCharactersOnExplosion;
    blast.forceMode = forceMode;
    blast.remoteEventNameToActivate = removeEventName;
    applyDamage::setExplosion(blast);
}
/// The rig may still show somebody's picture: he has it back first.
void IKDrivingSystem::destroyVehicle() {
    for (const auto& who : getPassengerSceneObjectList()) removePassenger(who);
    for (const auto& part : {vehicelCameraSceneObject, vehicle, ref<sceneObject>(&object())}) if (part) world().destroy(part);
}
/// They fly up, or die; who only drives from afar does neither.
void IKDrivingSystem::ejectVehiclePassengers(bool ejectPassenger, float ejectForce) {
    std::vector<ref<collider>> limbs;
    for (const auto& who : std::vector(passengerComponentsList)) {
        const bool inside = who->passengerPhysicallyOnVehicle;
        const auto character = who->currentPassenger;
        removePassenger(character);
        if (!inside || !character) continue;
        if (const auto ragdoll = vehicleDestroyed ? partOf(character, &components::mainRagdollActivator) : nullptr)
            limbs.insert(limbs.end(), ragdoll->colliderBodyParts.begin(), ragdoll->colliderBodyParts.end());
        if (ejectPassenger) {
            const bool floats = activateFreeFloatingModeOnEject || std::exchange(activateFreeFloatingModeOnEjectEnabled, false);
            if (floats && isPlayer(*who) && who->playerGravityManager) who->playerGravityManager->setfreeFloatingModeOnStateWithDelay(activateFreeFloatingModeOnEjectDelay, true);
            who->playerControllerManager->ejectPlayerFromVehicle(ejectForce);
        } else {
            hitInfo hit;
            hit.damagePosition = vehicle->transform.position();
            hit.fromDirection = normalized(character->transform.position() - hit.damagePosition);
            hit.attacker = hit.projectile = vehicle;
            applyDamage::killCharacter(character, hit);
        }
    }
    if (vehicleDestroyed) CollidersStateRoutine = ignorePassengerColliders(limbs);
}
routine IKDrivingSystem::ignorePassengerColliders(std::vector<ref<collider>> limbs) {
    if (!limbs.empty()) {
        HUDManager->ignoreCollisionWithVehicleColliderList(limbs, true);
        co_await seconds(1);
        HUDManager->ignoreCollisionWithVehicleColliderList(limbs, false);
    }
    co_await seconds(0.5);
    HUDManager->setVehiceColliderWithMeshListLayer("Default");
}

// Bodies that sway and shake

/// Forward and sideways are exchanged: who is pushed ahead leans about the axis to his side.
static vector3 toSeatRotation(vector3 push) { return {push.z, push.y, push.x}; }

void IKDrivingSystem::applySeatsForces() {
    if (!addAngularDirectionToPassengers || !HUDManager->isBeingDriven) return;
    for (const auto& seat : IKVehiclePassengersList) {
        const seatInfo& s = seat->vehicleSeatInfo;
        if (s.seatIsFree) continue;
        if (!s.currentlyOnFirstPerson) newAngularDirection = lerp(newAngularDirection, {}, frameTime() * vehicleStabilitySpeed);
        seat->currentAngularDirection = s.currentlyOnFirstPerson ? vector3() : toSeatRotation(newAngularDirection);
    }
}
void IKDrivingSystem::setCollisionForceDirectionToPassengers(vector3 forceDirection) {
    if (!addCollisionForceDirectionToPassengers || !HUDManager->isBeingDriven || (useMinCollisionForce && length(forceDirection) <= minCollisionForce)) return;
    for (const auto& seat : IKVehiclePassengersList)
        if (!seat->vehicleSeatInfo.seatIsFree && !seat->vehicleSeatInfo.currentlyOnFirstPerson) seat->currentSeatShake = toSeatRotation(scaled(forceDirection, extraCollisionForceAmount));
}
void IKDrivingSystem::setPassengerFirstPersonState(bool state, ref<sceneObject> character) {
    if (addCollisionForceDirectionToPassengers || addAngularDirectionToPassengers)
        for (const auto& seat : IKVehiclePassengersList) if (character && seat->vehicleSeatInfo.currentPassenger == character) seat->vehicleSeatInfo.currentlyOnFirstPerson = state;
}
