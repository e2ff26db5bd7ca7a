#include "devices/world/riders.h"
#include "character/locomotion/playerController.h"
#include "platform/physics/collider.h"
#include "vehicles/hub/vehicleHUDManager.h"

// Characters

static bool isFree(const playerController& body) {
    const auto solid = body.getRigidbody();
    return body.object().isActiveInScene() && !body.isPlayerDriving() && !(solid && solid->isKinematic);
}
/// It comes down on his head, and would take him along into the ground.
static bool isBelow(const transform& who, const transform& father) {
    const auto zone = father.object().get<collider>();
    if (!zone) return false;
    const bounds box = zone->box();
    const vector3 up = father.up(), half = box.halfSize;
    constexpr float step = 0.3f;
    // Along a direction n a box reaches |n| · half its size to either side, as in the separating axis test.
    return dot(who.position() - box.center, up) < -std::fabs(up.x * half.x) - std::fabs(up.y * half.y) - std::fabs(up.z * half.z) - step;
}
static void hang(riders::passengersInfo& who, const ref<transform>& father) {
    const auto& body = who.playerControllerManager;
    if (!body || !who.playerTransform || isBelow(*who.playerTransform, *father)) return;
    const bool hangsHere = who.hangs && who.seat && who.playerTransform->parent() == who.seat;
    const bool isHeldElsewhere = body->isPlayerSetAsChildOfParent() && !body->isMovingOnPlatformActive();
    if (!hangsHere && (!isFree(*body) || isHeldElsewhere)) return;
    if (!hangsHere) body->setPlayerAndCameraParent(father);
    body->setMovingOnPlatformActiveState(true);
    who.seat = who.playerTransform->parent();
    who.hangs = true;
}
static void release(riders::passengersInfo& who) {
    const auto& body = who.playerControllerManager;
    if (!std::exchange(who.hangs, false) || !body || !who.playerTransform) return;
    const auto parent = who.playerTransform->parent();
    if (!parent || parent == who.seat) body->setPlayerAndCameraParent(nullptr);
    else if (body->isPlayerDriving()) body->setPlayerSetAsChildOfParentState(false);
    body->setMovingOnPlatformActiveState(false);       // another platform that carries him by now says so again
}

void riders::addPassenger(ref<transform> newPassenger) {
    for (const auto& p : passengersInfoList) if (p->playerTransform == newPassenger) return;
    passengersInfoList.push_back(std::make_shared<passengersInfo>(passengersInfo{newPassenger, newPassenger->object().get<playerController>(), {}, false}));
}
void riders::removePassenger(ref<transform> newPassenger) {
    std::erase_if(passengersInfoList, [&](const auto& p) { return !p->playerTransform || p->playerTransform == newPassenger; });
}
void riders::setPlayerParent(ref<transform> father, ref<transform> newPassenger) {
    for (const auto& p : std::vector(passengersInfoList)) if (p->playerTransform == newPassenger) father ? hang(*p, father) : release(*p);
}
void riders::setAllPlayersParent(ref<transform> father) { for (const auto& p : std::vector(passengersInfoList)) father ? hang(*p, father) : release(*p); }
void riders::keepPassengersOn(ref<transform> father) {
    for (const auto& p : std::vector(passengersInfoList)) {
        const auto& body = p->playerControllerManager;
        const bool hangsHere = p->hangs && p->playerTransform && p->playerTransform->parent() == p->seat;
        if (hangsHere || (body && !body->isPlayerSetAsChildOfParent())) hang(*p, father);
    }
}

// Vehicles

static void hang(riders::vehiclesInfo& what, const ref<transform>& father) {
    if (!what.HUDManager || !what.vehicleTransform) return;
    if (what.hangs && what.seat && what.vehicleTransform->parent() == what.seat) return;
    what.HUDManager->setVehicleAndCameraParent(father);
    what.seat = what.vehicleTransform->parent();
    what.hangs = true;
}
static void release(riders::vehiclesInfo& what) {
    if (!std::exchange(what.hangs, false) || !what.HUDManager || !what.vehicleTransform) return;
    const auto parent = what.vehicleTransform->parent();
    if (!parent || parent == what.seat) what.HUDManager->setVehicleAndCameraParent(nullptr);
}

void riders::addVehicle(ref<transform> newVehicle) {
    for (const auto& v : vehiclesInfoList) if (v->vehicleTransform == newVehicle) return;
    vehiclesInfoList.push_back(std::make_shared<vehiclesInfo>(vehiclesInfo{newVehicle, newVehicle->object().get<vehicleHUDManager>(), {}, false}));
}
void riders::removeVehicle(ref<transform> newVehicle) {
    std::erase_if(vehiclesInfoList, [&](const auto& v) { return !v->vehicleTransform || v->vehicleTransform == newVehicle; });
}
void riders::setVehicleParent(ref<transform> father, ref<transform> newVehicle) {
    for (const auto& v : std::vector(vehiclesInfoList)) if (v->vehicleTransform == newVehicle) father ? hang(*v, father) : release(*v);
}
void riders::setAllVehiclesParent(ref<transform> father) { for (const auto& v : std::vector(vehiclesInfoList)) father ? hang(*v, father) : release(*v); }
