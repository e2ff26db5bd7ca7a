#include "devices/world/oneWayPlatformSystem.h"
#include "character/locomotion/playerController.h"
#include "platform/physics/collider.h"
#include "platform/scene/rules.h"

static const faults platforms[] = {
        {[](const oneWayPlatformSystem& platform) { return platform.tagToCheck.empty(); }, "it is for nobody: say tagToCheck"}};

float oneWayPlatformSystem::depthBelowTop(const visitor& v) const {
    const transform& platformTop = platformTransform ? *platformTransform : object().transform;
    return dot(platformTop.position() - v.character->transform.position(), v.character->transform.up());
}

/// Its trigger may reach up to whoever stands on the next one.
bool oneWayPlatformSystem::standsHigher(const visitor& v) const {
    constexpr float maxHeight = 0.3f;
    const transform& feet = v.character->transform;
    return platformCollider && dot(feet.position() - platformCollider->box().nearest(feet.position()), feet.up()) > maxHeight;
}

bool oneWayPlatformSystem::wantsToDrop(const visitor& v) const {
    if (!ignoreCollisionOnTop || !v.controller || standsHigher(v)) return false;
    const bool crouches = v.controller->crouching, pullsBack = v.controller->verticalInput < 0;
    if (useOnlyCrouchToIgnore && crouches) return true;
    return pullsBack && (crouches || !playerNeedsToCrouchToIgnore);
}

/// The trigger may reach down to the next floor: there he stands, though he has not left it.
bool oneWayPlatformSystem::hasLandedBelow(const visitor& v) const {
    constexpr float minDepth = 0.1f, maxFallSpeed = 0.2f;
    const auto body = v.controller ? v.controller->getRigidbody() : nullptr;
    return body && depthBelowTop(v) > minDepth && dot(body->velocity(), v.character->transform.up()) > -maxFallSpeed;
}

void oneWayPlatformSystem::setDropping(visitor& v, bool state) {
    v.isDropping = state;
    if (v.controller) v.controller->setcheckOnGroundStatePausedState(state);
}

void oneWayPlatformSystem::setSolidFor(const visitor& v, bool state) {
    if (platformCollider)
        for (const auto& part : v.colliders)
            if (part) platformCollider->ignore(part, !state);
}

void oneWayPlatformSystem::triggerEntered(ref<collider> c) {
    const ref<sceneObject> character = &c->object();
    if (c->isTrigger || !contains(tagToCheck, character->tag())) return;
    const bool isNew = zoneOccupants.enter(c, character);
    if (isNew) {
        visitors.push_back(std::make_shared<visitor>());
        visitors.back()->character = character;
        visitors.back()->controller = character->get<playerController>();
    }
    for (const auto& v : visitors) {
        if (v->character != character) continue;
        if (!contains(v->colliders, c)) v->colliders.push_back(c);
        if (isNew) v->comesFromBelow = ignoreCollisionOnBottom && isBelowTop(*v);
        if (v->comesFromBelow || v->isDropping) setSolidFor(*v, false);
        currentPlayerTransform = &character->transform;
        currentPlayerCollider = c;
        currentPlayerControllerManager = v->controller;
    }
    updatePlayerFlags();
}

void oneWayPlatformSystem::triggerLeft(ref<collider> c) {
    const ref<sceneObject> character = &c->object();
    if (zoneOccupants.leave(c)) removeVisitor(character);
}

void oneWayPlatformSystem::removeVisitor(const ref<sceneObject>& character) {
    for (const auto& v : std::vector(visitors)) {
        if (v->character && v->character != character) continue;
        setSolidFor(*v, true);
        if (v->isDropping) setDropping(*v, false);
        std::erase(visitors, v);
    }
    updatePlayerFlags();
}

void oneWayPlatformSystem::updatePlayerFlags() {
    playerFound = !visitors.empty();
    ignoringPlayerCollider = std::any_of(visitors.begin(), visitors.end(), [](const auto& v) { return v->comesFromBelow; });
}

void oneWayPlatformSystem::switchedOff() {
    zoneOccupants.clear();
    for (const auto& v : std::vector(visitors)) removeVisitor(v->character);
}

void oneWayPlatformSystem::frame() {
    for (const auto& character : zoneOccupants.removeInactive(&object())) removeVisitor(character);
    for (const auto& v : visitors) {
        if (!v->character) continue;
        if (v->comesFromBelow && !isBelowTop(*v)) {
            v->comesFromBelow = false;
            setSolidFor(*v, true);
        }
        if (!v->comesFromBelow && (v->isDropping || ignoreCollisionOnBottom) && hasLandedBelow(*v)) {
            if (v->isDropping) setDropping(*v, false);
            v->comesFromBelow = true;  // his head may still be in it
            setSolidFor(*v, false);
        }
        if (v->isDropping || v->comesFromBelow || !wantsToDrop(*v)) continue;
        setDropping(*v, true);
        setSolidFor(*v, false);
    }
    updatePlayerFlags();
}
