#include "vehicles/seats/IKDrivingSystem.h"
#include "blocks/getFrom.h"
#include "character/actions/actionSystem.h"
#include "character/actions/playerActionSystem.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerController.h"
#include "core/playerComponentsManager.h"
#include "core/remoteEventSystem.h"
#include "damage/breaking/explosionOf.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "devices/core/usingDevicesSystem.h"
#include "input/inputActionManager.h"
#include "platform/physics/collider.h"
#include "platform/physics/queries.h"
#include "vehicles/driving/vehicleGravityControl.h"
#include "vehicles/hub/vehicleHUDManager.h"
#include "vehicles/seats/vehicleCameraController.h"
#include "vehicles/weapons/vehicleWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

// Who gets which seat, and where one can stand afterwards.

using components = playerComponentsManager;

static void assignMissingPlaces(const ref<actionSystem>& action, const ref<transform>& place) {
    if (action)
        for (const auto& step : action->actionInfoList)
            for (ref<transform>* to : {&step->positionToAdjustPlayer, &step->playerFacingDirectionTransform})
                if (!*to) *to = place;
}

void IKDrivingSystem::created() {
    if (!vehicle && HUDManager) vehicle = &HUDManager->object();
    if (!vehicelCameraSceneObject && vehicleCameraManager) vehicelCameraSceneObject = &vehicleCameraManager->object();
    originalCanBeDrivenRemotelyValue = canBeDrivenRemotely;
    for (const auto& seat : IKVehiclePassengersList) {
        const seatInfo& info = seat->vehicleSeatInfo;
        if (!seat->playerBodyParent) seat->playerBodyParent = info.seatTransform;
        assignMissingPlaces(info.actionSystemToEnterVehicle, info.seatTransform);
        for (const auto& out : {info.actionSystemToExitVehicle, info.actionSystemToJumpOffFromVehicle})
            assignMissingPlaces(out, info.getOffTransform(info.getOffPlace));
    }
}

void IKDrivingSystem::start() { startInVehicleRoutine = checkStartGameInVehicleRoutine(); }

void IKDrivingSystem::frame() {
    removeDestroyedPassengers();
    for (const auto& passengerInfo : std::vector(passengerComponentsList)) {
        if (!passengerInfo->currentPassenger->isActiveInScene()) putOut(passengerInfo->currentPassenger);
        else if (passengerInfo->phase == passengerComponents::phases::sitting) {  // AI may control him now, or no longer
            const playerRoles roleBefore = passengerInfo->playerRole;
            applyPlayerRole(*passengerInfo);
            if (passengerInfo->playerRole == playerRoles::passenger) keepViewUpright(*passengerInfo);
            callDriverChangeEvents(*passengerInfo, roleBefore);
        }
    }
}

void IKDrivingSystem::switchedOff() {
    if (!world().isClearing())
        for (const auto& character : getPassengerSceneObjectList()) putOut(character);
}

// Who

IKDrivingSystem::sharedPassenger IKDrivingSystem::findPassengerInfo(const ref<sceneObject>& character) const {
    for (const auto& passengerInfo : passengerComponentsList)
        if (character && passengerInfo->currentPassenger == character) return passengerInfo;
    return {};
}

bool IKDrivingSystem::isPlayer(const passengerComponents& passengerInfo) {
    return passengerInfo.playerControllerManager && !passengerInfo.playerControllerManager->isCharacterUsedByAI();
}

static bool isDriving(const passengerComponents& passengerInfo) {
    return passengerInfo.passengerOnDriverSeat && passengerInfo.phase == passengerComponents::phases::sitting;
}

ref<sceneObject> IKDrivingSystem::driver() const {
    for (const auto& passengerInfo : passengerComponentsList)
        if (isDriving(*passengerInfo)) return passengerInfo->currentPassenger;
    return {};
}

int IKDrivingSystem::seatedCount() const {
    return static_cast<int>(std::ranges::count_if(passengerComponentsList,
            [](const auto& passengerInfo) { return passengerInfo->phase == passengerComponents::phases::sitting; }));
}

ref<sceneObject> IKDrivingSystem::getcurrentDriver() const {
    if (hidePlayerFromNPCs) return {};
    const auto firstOccupant = [this](bool driverSeatOnly) -> ref<sceneObject> {
        for (const auto& seat : IKVehiclePassengersList)
            if (const seatInfo& s = seat->vehicleSeatInfo; !s.seatIsFree && (s.isDriverSeat || !driverSeatOnly)) return s.currentPassenger;
        return {};
    };
    const auto atWheel = firstOccupant(true);
    return atWheel ? atWheel : firstOccupant(false);
}

shared<IKDrivingInformation> IKDrivingSystem::getIKVehiclePassengerInfo(ref<sceneObject> character) const {
    const auto passengerInfo = findPassengerInfo(character);
    return passengerInfo ? passengerInfo->seat : nullptr;
}

// Seats

int IKDrivingSystem::getDriverSeatPassengerIndex() const {
    for (std::size_t i = 0; i < IKVehiclePassengersList.size(); ++i)
        if (const seatInfo& s = IKVehiclePassengersList[i]->vehicleSeatInfo; s.isDriverSeat && s.seatIsFree) return static_cast<int>(i);
    return -1;
}

int IKDrivingSystem::getClosestSeatToPassengerIndex(ref<sceneObject> character) const {
    const auto controller = character->get<playerController>();
    int closest = -1;
    float minDistance = endless;
    for (std::size_t i = 0; i < IKVehiclePassengersList.size(); ++i) {
        const seatInfo& s = IKVehiclePassengersList[i]->vehicleSeatInfo;
        const bool isForbidden = s.isDriverSeat && controller && !controller->canCharacterDrive();
        if (!s.seatIsFree || !s.seatTransform || isForbidden) continue;
        const float away = distance(s.seatTransform->position(), character->transform.position());
        if (away < minDistance) minDistance = away, closest = static_cast<int>(i);
    }
    return closest;
}

std::optional<vector3> IKDrivingSystem::getPassengerGetOffPosition(ref<sceneObject> character) {
    if (const auto passengerInfo = findPassengerInfo(character)) {
        if (passengerInfo->phase != passengerComponents::phases::sitting || !passengerInfo->passengerPhysicallyOnVehicle)
            return character->transform.position();
        return findFreeExit(passengerInfo->seat->vehicleSeatInfo);
    }
    const auto controller = character ? character->get<playerController>() : nullptr;
    if (!controller) logWarning("WARNING: player not found", this);
    if (vehicleDestroyed || isVehicleFull() || !character) return {};
    const bool isDefaultDriver = controller && !controller->isCharacterUsedByAI() && playerIsAlwaysDriver;
    if (isDefaultDriver && showDebugPrint)
        logInformation(isBeingDriven ? "vehicle is already being driven, setting new character as passenger"
                                     : "vehicle is not being driven, setting new character as driver",
                this);
    int index = getDriverPosition || (isDefaultDriver && !isBeingDriven) ? getDriverSeatPassengerIndex() : -1;
    if (index < 0 && !getDriverPosition) index = getClosestSeatToPassengerIndex(character);
    if (index < 0) return {};
    setPassengerInfo(IKVehiclePassengersList[index], character);
    return vector3();
}

vector3 IKDrivingSystem::getGetOffPosition(const IKDrivingInformation& seat) const {
    const auto& place = seat.vehicleSeatInfo.getOffTransform(seat.vehicleSeatInfo.getOffPlace);
    return place ? place->position() : positionOnTop();
}

/// From where one gets out: the vehicle's middle, or before the net around the world if it is stuck in that, since behind it
/// nobody gets back.
vector3 IKDrivingSystem::centerInsideWorld() const {
    constexpr float clearance = 2;
    vector3 center = vehicle->transform.position();
    if (!vehicleGravityManager) return center;
    for (const ref<collider>& border : overlapSphere(center, 0.001f, HUDManager->layer)) {
        if (border->isTrigger || !border->object().hasTag(vehicleGravityManager->settings.tagForBorders)) continue;
        const transform& borderTransform = border->object().transform;
        const float rayLength = 2 * length(border->box().halfSize);
        float minDepth = rayLength;
        vector3 exitDirection;
        for (const vector3 direction : {borderTransform.right(), -borderTransform.right(), borderTransform.up(), -borderTransform.up(),
                     borderTransform.forward(), -borderTransform.forward()})
            for (const rayHit& hit : castRayAll(center + direction * rayLength, -direction, rayLength, HUDManager->layer))
                if (hit.collider == border && rayLength - hit.distance < minDepth)
                    minDepth = rayLength - hit.distance, exitDirection = direction;
        center += exitDirection * (minDepth + clearance);
    }
    return center;
}

/// With the truck on which a gun is mounted.
ref<transform> IKDrivingSystem::outermostVehicle() const {
    ref<transform> outermost = &vehicle->transform;
    for (ref<transform> t = outermost->parent(); t; t = t->parent())
        if (t->object().get<vehicleHUDManager>()) outermost = t;
    return outermost;
}

/// Where one gets off on that side if the vehicle is turned by `tilt`; none when something is in the way.
std::optional<vector3> IKDrivingSystem::findFreeExitOnSide(const seatInfo& seat, seatInfo::getOffSide side, rotation tilt) const {
    const auto& place = seat.getOffTransform(side);
    if (!place || !seat.seatTransform) return {};
    const vector3 up = HUDManager->up(), vehiclePosition = vehicle->transform.position(), center = centerInsideWorld();
    const vector3 exitPosition = center + tilt * (place->position() - vehiclePosition),
                  exitStart = exitPosition + tilt * project(seat.seatTransform->position() - place->position(), place->right());
    const ref<transform> ownVehicle = outermostVehicle();
    constexpr float radius = 0.1f, height = 0.5f;
    rayHit hit;
    const vector3 aboveSeat = center + tilt * (seat.seatTransform->position() - vehiclePosition) + up * height,
                  sweepStart = exitStart + up * height;
    if (findSolid(aboveSeat, sweepStart - aboveSeat, hit, distance(aboveSeat, sweepStart), HUDManager->layer, {ownVehicle})
            || findSolid(sweepStart, radius, exitPosition - exitStart, hit, distance(exitStart, exitPosition), HUDManager->layer,
                    {ownVehicle})) {
        if (showDebugPrint) {
            logInformation(std::string("Obstacle detected at the ") + (side == seatInfo::getOffSide::right ? "right" : "left") + " side",
                    this);
            logInformation("Obstacle detected is " + hit.object->name + " at a distance of " + toText(hit.distance), this);
        }
        return {};
    }
    float rayHeight = std::max(height, dot(aboveSeat - exitPosition, up));  // beside a mounted gun one stands on its truck
    if (findSolid(exitPosition + up * height, up, hit, rayHeight - height, HUDManager->layer, {ownVehicle}))
        rayHeight = height;  // not on the roof above him
    return findSolid(exitPosition + up * rayHeight, -up, hit, seat.getOffDistance + rayHeight, HUDManager->layer, {&vehicle->transform})
            ? hit.point
            : exitPosition;
}

std::optional<vector3> IKDrivingSystem::findFreeExit(const seatInfo& seat) const {
    const auto otherSide = seat.getOffPlace == seatInfo::getOffSide::left ? seatInfo::getOffSide::right : seatInfo::getOffSide::left;
    // as it lies, then as if upright: a side may be underground
    for (const rotation tilt : {rotation(), rotation::between(vehicle->transform.up(), HUDManager->up())}) {
        if (const auto position = findFreeExitOnSide(seat, seat.getOffPlace, tilt)) return position;
        if (showDebugPrint) logInformation("Checking the other side to get off", this);
        if (const auto position = findFreeExitOnSide(seat, otherSide, tilt)) return position;
    }
    return {};
}

vector3 IKDrivingSystem::positionOnTop() const {
    const vector3 up = HUDManager->up(), center = centerInsideWorld();
    constexpr float maxHeight = 6, headroom = 2;
    rayHit hit;
    const float clearHeight = findSolid(center, up, hit, maxHeight, HUDManager->layer, {&vehicle->transform})
            ? std::max(hit.distance - headroom, 0.f)
            : maxHeight;
    return findSolid(center + up * clearHeight, -up, hit, clearHeight) ? hit.point : center + up * clearHeight;
}

// Records

void IKDrivingSystem::setPassengerInfo(const shared<IKDrivingInformation>& seat, const ref<sceneObject>& character) {
    const auto passengerInfo = std::make_shared<passengerComponents>();
    setPassengerComponents(*passengerInfo, character);
    passengerInfo->seat = seat;
    seat->vehicleSeatInfo.currentPassenger = character;
    seat->vehicleSeatInfo.seatIsFree = false;
    passengerInfo->passengerOnDriverSeat = seat->vehicleSeatInfo.isDriverSeat;
    passengerSceneObjectList.push_back(character);
    passengerComponentsList.push_back(passengerInfo);
    passengersOnVehicle = true;
}

void IKDrivingSystem::setPassengerComponents(passengerComponents& passengerInfo, const ref<sceneObject>& character) const {
    passengerInfo.currentPassenger = character;
    passengerInfo.playerControllerManager = character->get<playerController>();
    passengerInfo.usingDevicesManager = partOf(character, &components::mainUsingDevicesSystem);
    passengerInfo.playerCameraManager = partOf(character, &components::mainPlayerCamera);
    passengerInfo.playerGravityManager = partOf(character, &components::mainGravitySystem);
    passengerInfo.playerWeaponManager = partOf(character, &components::mainPlayerWeaponsManager);
    passengerInfo.mainRigidbody = character->get<rigidBody>();
    passengerInfo.IKManager = partOf(character, &components::mainIKSystem);
    passengerInfo.healthManager = partOf(character, &components::mainHealth);
    passengerInfo.statesManager = partOf(character, &components::mainPlayerStatesManager);
    passengerInfo.pauseManager = partOf(character, &components::mainPauseManager);
    passengerInfo.mainPlayerHUDManager = partOf(character, &components::mainPlayerHUDManager);
    passengerInfo.mainRemoteEventSystem = partOf(character, &components::mainRemoteEventSystem);
    passengerInfo.mainPlayerActionSystem = partOf(character, &components::mainPlayerActionSystem);
    // an action puts them away
    passengerInfo.carryingFireWeaponsPrevioulsy = passengerInfo.playerWeaponManager && passengerInfo.playerWeaponManager->isUsingWeapons();
    passengerInfo.carryingMeleeWeaponsPreviously =
            passengerInfo.playerControllerManager && passengerInfo.playerControllerManager->isPlayerUsingMeleeWeapons();
}

void IKDrivingSystem::removePassengerInfo(const sharedPassenger& passengerInfo) {
    passengerInfo->actionSystemRoutine.stop();
    seatInfo& seat = passengerInfo->seat->vehicleSeatInfo;
    seat.currentPassenger = nullptr;
    seat.seatIsFree = true;
    seat.enterExitActionInProcess = false;
    const auto at = std::find(passengerComponentsList.begin(), passengerComponentsList.end(), passengerInfo);
    if (at == passengerComponentsList.end()) return;
    passengerSceneObjectList.erase(passengerSceneObjectList.begin() + (at - passengerComponentsList.begin()));
    passengerComponentsList.erase(at);
    passengersOnVehicle = !passengerSceneObjectList.empty();
    canBeDrivenRemotely = originalCanBeDrivenRemotelyValue;
}

/// Who is destroyed cannot get out.
void IKDrivingSystem::removeDestroyedPassengers() {
    const auto before = passengerComponentsList.size();
    for (const auto& passengerInfo : std::vector(passengerComponentsList))
        if (!passengerInfo->currentPassenger) removePassengerInfo(passengerInfo);
    if (passengerComponentsList.size() != before) updateOccupancy();
}

void IKDrivingSystem::updateOccupancy() {
    isBeingDriven = bool(driver());
    const auto passengerInfo = drivingPlayer();
    isBeingDrivenRemotely = passengerInfo && !passengerInfo->passengerPhysicallyOnVehicle;
    for (const auto& character : std::vector(passengersInsideTrigger)) updateSeatOffer(character);
    if (!HUDManager) return;
    HUDManager->updateOccupancy();
    if (!HUDManager->isBeingDriven)
        for (const auto& seat : IKVehiclePassengersList) seat->currentAngularDirection = {};
}

void IKDrivingSystem::callPassengerEvents(const passengerComponents& passengerInfo, const std::vector<std::string>& names) const {
    if (useRemoteEventsOnPassengers) remoteEventSystem::callEvents(passengerInfo.mainRemoteEventSystem, names);
}

void IKDrivingSystem::addPassenger() {
    IKVehiclePassengersList.push_back(std::make_shared<IKDrivingInformation>());
    IKVehiclePassengersList.back()->Name = "New Seat";
}

// In and out

/// Only a free seat is offered.
void IKDrivingSystem::updateSeatOffer(const ref<sceneObject>& character) {
    const auto user = partOf(character, &components::mainUsingDevicesSystem);
    if (!user || user->usedByAI || isAboard(character)) return;
    if (isVehicleFull()) user->removeDeviceFromList(vehicle);
    else if (user->mainCollider->touches(mainCollider)) user->addDeviceToList(vehicle);
}

/// The vehicle offers itself to whoever stands in its zone. Bodies that are switched off leave unheard.
void IKDrivingSystem::checkTriggerInfo(ref<collider> col, bool isEnter) {
    const ref<sceneObject> character = &col->object();
    const auto controller = character->get<playerController>();
    const auto user = controller ? partOf(character, &components::mainUsingDevicesSystem) : nullptr;
    if (!user) return;
    if (isEnter) {
        if (!controller->canCharacterGetOnVehicles() || isAboard(character)) return;
        if (!user->driving) user->setCurrentVehicle(vehicle);  // or who drives from afar would use this one
        if (!contains(passengersInsideTrigger, character)) passengersInsideTrigger.push_back(character);
        updateSeatOffer(character);
    } else {
        std::erase(passengersInsideTrigger, character);
        if (isAboard(character)) return;
        user->removeDeviceFromList(vehicle);
        user->removeCurrentVehicle(vehicle);
    }
}

bool IKDrivingSystem::startOrStopVehicle(ref<sceneObject> character, ref<transform>, vector3 normal, vector3 nextPlayerPos) {
    using phases = passengerComponents::phases;
    const auto passengerInfo = findPassengerInfo(character);
    if (!passengerInfo) return false;
    const bool isDriverSeat = passengerInfo->passengerOnDriverSeat;
    switch (passengerInfo->phase) {
    case phases::seatReserved:
        if (shouldClimb(*passengerInfo)) passengerInfo->actionSystemRoutine = climbIn(passengerInfo);
        else sitDown(passengerInfo);
        break;
    case phases::climbingIn:
        logInformation("character was entering on vehicle, but that is going to be cancelled", this);
        cancelEntry(passengerInfo, !passengerInfo->currentPassenger->transform.parent());
        break;
    case phases::sitting:
        checkDisableShowControlsMenu();
        if (shouldClimb(*passengerInfo)) passengerInfo->actionSystemRoutine = climbOut(passengerInfo);
        else standUp(passengerInfo, nextPlayerPos, normal);
        break;
    case phases::braking:  // he stays, after all
        logInformation("character entering from vehicle already in process", this);
        passengerInfo->actionSystemRoutine.stop();
        passengerInfo->phase = phases::sitting;
        passengerInfo->seat->vehicleSeatInfo.enterExitActionInProcess = false;
        updateOccupancy();
        break;
    case phases::climbingOut: break;
    }
    return isDriverSeat;
}

void IKDrivingSystem::putOut(ref<sceneObject> character) {
    using phases = passengerComponents::phases;
    const auto passengerInfo = findPassengerInfo(character);
    if (!passengerInfo) return;
    if (passengerInfo->phase == phases::seatReserved || passengerInfo->phase == phases::climbingIn)
        return cancelEntry(passengerInfo, false);
    checkDisableShowControlsMenu();
    std::optional<vector3> position;
    if (passengerInfo->phase == phases::climbingOut) passengerInfo->mainPlayerActionSystem->stopAllActions();
    const bool hasJumpedOff = passengerInfo->phase == phases::climbingOut && !character->transform.parent();
    if (passengerInfo->passengerPhysicallyOnVehicle && !hasJumpedOff) {
        position = findFreeExit(passengerInfo->seat->vehicleSeatInfo);
        if (!position) position = positionOnTop();
    }
    standUp(passengerInfo, position, HUDManager->up());
}

void IKDrivingSystem::getOffFromVehicle() {
    const auto passengerInfo = findPassengerInfo(driver());
    if (passengerInfo && passengerInfo->usingDevicesManager) passengerInfo->usingDevicesManager->useDevice();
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
        else
            logWarning("Warning: assign the player to drive this car in the field Player For Vehicle in IK Driving System inspector", this);
    }
    checkIfPlayerStartInVehicle = true;
}

void IKDrivingSystem::setDriverExternally(ref<sceneObject> character) {
    const auto user = partOf(character, &components::mainUsingDevicesSystem);
    if (!user) return;
    if (const auto other = user->driving ? getFrom<vehicleHUDManager>(user->currentVehicle) : nullptr; other && other != HUDManager)
        other->putOut(character);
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
    applyDamage::explosion blast = explosionOf(*this);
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
    for (const auto& character : getPassengerSceneObjectList()) putOut(character);
    for (const auto& part : {vehicelCameraSceneObject, vehicle, ref<sceneObject>(&object())})
        if (part) world().destroy(part);
}

/// They fly up, or die; who only drives from afar does neither.
void IKDrivingSystem::ejectVehiclePassengers(bool ejectPassenger, float ejectForce) {
    std::vector<ref<collider>> limbs;
    for (const auto& passengerInfo : std::vector(passengerComponentsList)) {
        const bool inside = passengerInfo->passengerPhysicallyOnVehicle;
        const auto character = passengerInfo->currentPassenger;
        putOut(character);
        if (!inside || !character) continue;
        if (const auto ragdoll = vehicleDestroyed ? partOf(character, &components::mainRagdollActivator) : nullptr)
            limbs.insert(limbs.end(), ragdoll->colliderBodyParts.begin(), ragdoll->colliderBodyParts.end());
        if (ejectPassenger) {
            if (isPlayer(*passengerInfo) && passengerInfo->playerGravityManager
                    && (activateFreeFloatingModeOnEject || std::exchange(activateFreeFloatingModeOnEjectEnabled, false)))
                passengerInfo->playerGravityManager->setfreeFloatingModeOnStateWithDelay(activateFreeFloatingModeOnEjectDelay, true);
            passengerInfo->playerControllerManager->ejectPlayerFromVehicle(ejectForce);
        } else {
            hitInfo hit;
            hit.damagePosition = vehicle->transform.position();
            hit.fromDirection = normalized(character->transform.position() - hit.damagePosition);
            hit.attacker = hit.projectile = vehicle;
            applyDamage::killCharacter(character, hit);
        }
    }
    if (vehicleDestroyed) CollidersStateRoutine = makeWreckSolid(limbs);
}

routine IKDrivingSystem::makeWreckSolid(std::vector<ref<collider>> limbs) {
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
    if (!addCollisionForceDirectionToPassengers || !HUDManager->isBeingDriven
            || (useMinCollisionForce && length(forceDirection) <= minCollisionForce))
        return;
    for (const auto& seat : IKVehiclePassengersList)
        if (!seat->vehicleSeatInfo.seatIsFree && !seat->vehicleSeatInfo.currentlyOnFirstPerson)
            seat->currentSeatShake = toSeatRotation(scaled(forceDirection, extraCollisionForceAmount));
}

void IKDrivingSystem::setPassengerFirstPersonState(bool state, ref<sceneObject> character) {
    if (addCollisionForceDirectionToPassengers || addAngularDirectionToPassengers)
        for (const auto& seat : IKVehiclePassengersList)
            if (character && seat->vehicleSeatInfo.currentPassenger == character) seat->vehicleSeatInfo.currentlyOnFirstPerson = state;
}
