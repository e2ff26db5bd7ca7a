#include "abilities/stats/drainStatSystem.h"
#include "abilities/powers/powerAim.h"
#include "abilities/stats/playerStatsSystem.h"
#include "blocks/getFrom.h"
#include "core/playerComponentsManager.h"
#include "core/remoteEventSystem.h"
#include "damage/health.h"
#include "npc/brain/characterFactionManager.h"
#include "platform/physics/collider.h"
#include "platform/physics/queries.h"

static ref<playerStatsSystem> statsOf(const ref<sceneObject>& character) {
    return partOf(character, &playerComponentsManager::mainPlayerStatsSystem);
}

void drainStatSystem::checkTargetToDrain() {
    if (!drainEnabled || drainActionPaused) return;
    if (drainActive) return stopDrainDirectly ? stopDrain() : envetOnEndDrain();
    if (!findTargets()) return reportNothingThere(*this);
    logInformation("start drain");
    drainActive = true;
    if (activateDrainRoutineDirectly) startDrainRoutine();
    eventOnStartDrain();
}

/// Who was hit, if only on his shield.
static ref<sceneObject> characterWithStats(const rayHit& hit) {
    const auto parts = hit.object->getAbove<playerComponentsManager>();
    return parts && parts->mainPlayerStatsSystem ? &parts->object() : nullptr;
}

static bool areFriends(const ref<sceneObject>& character, const ref<sceneObject>& other) {
    const auto ownFaction = partOf(character, &playerComponentsManager::mainCharacterFactionManager),
               otherFaction = partOf(other, &playerComponentsManager::mainCharacterFactionManager);
    return ownFaction && otherFaction && ownFaction->isCharacterFriendly(otherFaction->factionName);
}

/// It has no crosshair, so somebody close to the view's centre will do, but for friends.
static bool findCharacterNearAim(vector3 from, vector3 direction, float maxDistance, layerMask layers, const ref<sceneObject>& ownCharacter,
        rayHit& hit) {
    static constexpr float radius = 0.9f;  // the camera looks past his shoulder, that far aside
    for (const rayHit& candidate : castSphereAll(from, radius, direction, maxDistance, layers)) {
        const auto character = candidate.collider->isTrigger ? nullptr : characterWithStats(candidate);
        if (!character || character == ownCharacter || areFriends(ownCharacter, character)) continue;
        rayHit cover;
        const vector3 offset = candidate.point - from;
        if (findSolid(from, offset, cover, length(offset), layers, {&character->transform})) continue;
        hit = candidate;
        return true;
    }
    return false;
}

bool drainStatSystem::findTargets() {
    rayHit hit;
    if (!mainCameraTransform) return false;
    const auto [from, direction] = aimRayOf(*this, *mainCameraTransform, layerToCheck);
    bool hasHit = findSolid(from, direction, hit, maxDrainDistance, layerToCheck, {playerTransform});
    if (!hasHit || !characterWithStats(hit))
        hasHit |= findCharacterNearAim(from, direction, hasHit ? hit.distance : maxDrainDistance, layerToCheck,
                playerTransform ? &playerTransform->object() : nullptr, hit);
    if (!hasHit) return false;
    if (!useSphereCastAll) {
        currentObjectDetected = characterWithStats(hit);
        statsSystemDetected = statsOf(currentObjectDetected);
        return bool(currentObjectDetected);
    }
    playerStatsSystemList.clear();
    detectedSceneObjectList.clear();
    for (const rayHit& found : castSphereAll(hit.point, sphereCastAllRadius, direction, maxDrainDistance, layerToCheck)) {
        const auto stats = statsOf(found.object);
        if (!stats || stats == mainPlayerStatsSystem || contains(detectedSceneObjectList, found.object)) continue;
        playerStatsSystemList.push_back(stats);
        detectedSceneObjectList.push_back(found.object);
    }
    return !detectedSceneObjectList.empty();
}

std::vector<ref<sceneObject>> drainStatSystem::targets() const {
    auto found = useSphereCastAll ? detectedSceneObjectList : std::vector{currentObjectDetected};
    std::erase_if(found, [](const ref<sceneObject>& target) { return !target; });
    return found;
}

routine drainStatSystem::activateDrainStatRoutine() {
    co_await seconds(startDrainDelay);
    do { co_await seconds(drainStatRate); } while (!drainAndCheckDone());
    letGo();
}

/// True when nobody has anything left of what one entry takes, or nobody is there any more.
bool drainStatSystem::drainAndCheckDone() {
    auto activeTargets = targets();
    std::erase_if(activeTargets, [](const ref<sceneObject>& target) { return !target->isActiveInScene(); });
    bool isFinished = activeTargets.empty();
    for (const auto& entry : statsInfoList) {
        if (activeTargets.empty()) break;
        if (mainPlayerStatsSystem) mainPlayerStatsSystem->addOrRemovePlayerStateAmount(entry->statToIncrease, entry->increaseStatAmount);
        bool isDepleted = !entry->statToDrainList.empty();
        for (const std::string& name : entry->statToDrainList)
            for (const auto& target : activeTargets)
                if (const auto stats = statsOf(target)) {
                    const auto targetHealth = partOf(target, &playerComponentsManager::mainHealth);
                    // names the killer if it dies
                    if (targetHealth) targetHealth->drainedBy = playerTransform ? &playerTransform->object() : &object();
                    stats->addOrRemovePlayerStateAmount(name, entry->drainStatAmount);
                    if (targetHealth) targetHealth->drainedBy = nullptr;
                    if (stats->getStatValue(name) > 0) isDepleted = false;
                }
        isFinished |= isDepleted;
    }
    return isFinished;
}

void drainStatSystem::stopDrain() {
    if (drainEnabled && endIfActive() && stopDrainDirectly) envetOnEndDrain();
}

void drainStatSystem::letGo() {
    if (endIfActive()) envetOnEndDrain();
}

void drainStatSystem::switchedOff() {
    if (!world().isClearing()) letGo();
}

/// False when none ran.
bool drainStatSystem::endIfActive() {
    if (!std::exchange(drainActive, false)) return false;
    logInformation("stop drain");
    drainRoutine.stop();
    checkRemoteEventOnEnd();
    currentObjectDetected = nullptr;
    moveObjectActive = drainActionPaused = false;
    moveRoutine.stop();
    return true;
}

// Pulled closer

void drainStatSystem::setMoveObjectActiveState(bool state) {
    moveObjectActive = state;
    if (state) startMoveObjectRoutine();
}

routine drainStatSystem::moveObjectRoutine() {
    while (drainActive) {
        if (moveObjectCloserToPlayer && moveObjectActive && playerTransform)
            for (const auto& target : targets()) pullAndTurn(*target);
        co_await nextFrame();
    }
}

void drainStatSystem::pullAndTurn(sceneObject& target) const {
    transform& body = target.transform;
    const vector3 offset = playerTransform->position() - body.position();
    if (length(offset) > minDistanceToMove) body.move(offset * (1 - std::exp(-moveObjectSpeed * frameTime())));
    const vector3 direction = projectOnPlane(offset, body.up());
    if (length(direction) > 0)
        body.setRotation(slerp(body.rotation(), rotation::looking(direction, body.up()), 1 - std::exp(-lookObjectSpeed * frameTime())));
}

// Remote events

void drainStatSystem::checkRemoteEventOnStart() {
    if (!useRemoteEventOnObjectsFound) return;
    if (!useSphereCastAll) currentRemoteEventSystem = getFrom<remoteEventSystem>(currentObjectDetected);
    for (const auto& target : targets()) remoteEventSystem::callEvents(getFrom<remoteEventSystem>(target), remoteEventNameListOnStart);
}

void drainStatSystem::checkRemoteEventOnEnd() {
    if (!useRemoteEventOnObjectsFound) return;
    if (!useSphereCastAll) return remoteEventSystem::callEvents(std::exchange(currentRemoteEventSystem, nullptr), remoteEventNameListOnEnd);
    for (const auto& target : targets()) remoteEventSystem::callEvents(getFrom<remoteEventSystem>(target), remoteEventNameListOnEnd);
}
