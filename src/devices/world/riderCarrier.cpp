#include "devices/world/riderCarrier.h"
#include "character/locomotion/playerController.h"
#include "platform/physics/collider.h"
#include "vehicles/hub/vehicleHUDManager.h"

// Characters

static bool canAttach(const playerController& controller) {
    const auto body = controller.getRigidbody();
    return controller.object().isActiveInScene() && !controller.isPlayerDriving() && !(body && body->isKinematic);
}

/// It comes down on his head, and would take him along into the ground.
static bool isUnderneath(const transform& passenger, const transform& parent) {
    const auto zone = parent.object().get<collider>();
    if (!zone) return false;
    const bounds box = zone->box();
    const vector3 up = parent.up(), half = box.halfSize;
    constexpr float stepHeight = 0.3f;
    // Half the box's extent along `up`, as in the separating axis test.
    return dot(passenger.position() - box.center, up)
            < -std::fabs(up.x * half.x) - std::fabs(up.y * half.y) - std::fabs(up.z * half.z) - stepHeight;
}

static void attach(riderCarrier::passengersInfo& passenger, const ref<transform>& parent) {
    const auto& controller = passenger.playerControllerManager;
    if (!controller || !passenger.playerTransform || isUnderneath(*passenger.playerTransform, *parent)) return;
    const bool isStillAttached =
            passenger.isAttached && passenger.attachedParent && passenger.playerTransform->parent() == passenger.attachedParent;
    const bool hasOtherParent = controller->isPlayerSetAsChildOfParent() && !controller->isMovingOnPlatformActive();
    if (!isStillAttached && (!canAttach(*controller) || hasOtherParent)) return;
    if (!isStillAttached) controller->setPlayerAndCameraParent(parent);
    controller->setMovingOnPlatformActiveState(true);
    passenger.attachedParent = passenger.playerTransform->parent();
    passenger.isAttached = true;
}

static void detach(riderCarrier::passengersInfo& passenger) {
    const auto& controller = passenger.playerControllerManager;
    if (!std::exchange(passenger.isAttached, false) || !controller || !passenger.playerTransform) return;
    const auto parent = passenger.playerTransform->parent();
    if (!parent || parent == passenger.attachedParent) controller->setPlayerAndCameraParent(nullptr);
    else if (controller->isPlayerDriving()) controller->setPlayerSetAsChildOfParentState(false);
    controller->setMovingOnPlatformActiveState(false);  // another platform that carries him by now says so again
}

void riderCarrier::addPassenger(ref<transform> newPassenger) {
    for (const auto& p : passengersInfoList)
        if (p->playerTransform == newPassenger) return;
    passengersInfoList.push_back(std::make_shared<passengersInfo>(passengersInfo{
            newPassenger, newPassenger->object().get<playerController>(), {}, false}));
}

void riderCarrier::removePassenger(ref<transform> passenger) {
    std::erase_if(passengersInfoList, [&](const auto& p) { return !p->playerTransform || p->playerTransform == passenger; });
}

void riderCarrier::setPlayerParent(ref<transform> parent, ref<transform> passenger) {
    for (const auto& p : std::vector(passengersInfoList))
        if (p->playerTransform == passenger) parent ? attach(*p, parent) : detach(*p);
}

void riderCarrier::setAllPlayersParent(ref<transform> parent) {
    for (const auto& p : std::vector(passengersInfoList)) parent ? attach(*p, parent) : detach(*p);
}

void riderCarrier::reattachPassengers(ref<transform> parent) {
    for (const auto& p : std::vector(passengersInfoList)) {
        const auto& controller = p->playerControllerManager;
        const bool isStillAttached = p->isAttached && p->playerTransform && p->playerTransform->parent() == p->attachedParent;
        if (isStillAttached || (controller && !controller->isPlayerSetAsChildOfParent())) attach(*p, parent);
    }
}

// Vehicles

static void attach(riderCarrier::vehiclesInfo& vehicle, const ref<transform>& parent) {
    if (!vehicle.HUDManager || !vehicle.vehicleTransform) return;
    if (vehicle.isAttached && vehicle.attachedParent && vehicle.vehicleTransform->parent() == vehicle.attachedParent) return;
    vehicle.HUDManager->setVehicleAndCameraParent(parent);
    vehicle.attachedParent = vehicle.vehicleTransform->parent();
    vehicle.isAttached = true;
}

static void detach(riderCarrier::vehiclesInfo& vehicle) {
    if (!std::exchange(vehicle.isAttached, false) || !vehicle.HUDManager || !vehicle.vehicleTransform) return;
    const auto parent = vehicle.vehicleTransform->parent();
    if (!parent || parent == vehicle.attachedParent) vehicle.HUDManager->setVehicleAndCameraParent(nullptr);
}

void riderCarrier::addVehicle(ref<transform> newVehicle) {
    for (const auto& v : vehiclesInfoList)
        if (v->vehicleTransform == newVehicle) return;
    vehiclesInfoList.push_back(std::make_shared<vehiclesInfo>(vehiclesInfo{
            newVehicle, newVehicle->object().get<vehicleHUDManager>(), {}, false}));
}

void riderCarrier::removeVehicle(ref<transform> vehicle) {
    std::erase_if(vehiclesInfoList, [&](const auto& v) { return !v->vehicleTransform || v->vehicleTransform == vehicle; });
}

void riderCarrier::setVehicleParent(ref<transform> parent, ref<transform> vehicle) {
    for (const auto& v : std::vector(vehiclesInfoList))
        if (v->vehicleTransform == vehicle) parent ? attach(*v, parent) : detach(*v);
}

void riderCarrier::setAllVehiclesParent(ref<transform> parent) {
    for (const auto& v : std::vector(vehiclesInfoList)) parent ? attach(*v, parent) : detach(*v);
}
