#include "damage/areas/applyEffectOnArea.h"
#include "abilities/stats/playerStatsSystem.h"
#include "blocks/getFrom.h"
#include "core/playerComponentsManager.h"
#include "core/remoteEventSystem.h"
#include "damage/applyDamage.h"
#include "platform/physics/collider.h"
#include "platform/physics/queries.h"
#include "platform/physics/rigidBody.h"
#include "platform/scene/rules.h"

static const faults areas[] = {{[](const applyEffectOnArea& area) { return area.layerToAffect.bits == 0 && area.tagToAffectList.empty(); },
        "its area affects nobody: say layerToAffect or tagToAffectList"}};

// On and off

void applyEffectOnArea::start() {
    if (!activateAreaEffectAtStart) return;
    if (areaEffectDuration > 0) setEffectActiveStateWithDuration();
    else setEffectActiveState(true);
}

void applyEffectOnArea::setEffectActiveState(bool state) {
    if (!effectEnabled) return;
    const bool wasActive = std::exchange(effectActive, state);
    if (!state) {
        areaDurationRoutine.stop();  // it would end what begins after this
        activeForDuration = false;
    }
    forgetDetected();
    if (mainCollider) {
        if (state) mainCollider->setEnabled(true);
        else if (disableEffectAreaTriggerOnDisableArea) {
            mainCollider->setEnabled(false);
            triggerOccupants.clear();  // switched on again, it tells anew who is inside
        }
    }
    (state ? eventOnEffectActive : eventOnEffectDeactivate)();
    if (!effectActive) return;
    // without a rate it acts once on each, however often it is switched on
    if (useEffectRate || !wasActive)
        for (const auto& target : triggerOccupants.all()) startAffecting(target);
    if (!useOverlapOnUpdate) checkObjectsWithOverlap();
}

void applyEffectOnArea::setEffectActiveStateWithDuration() { areaDurationRoutine = activateForDuration(); }

routine applyEffectOnArea::activateForDuration() {
    activeForDuration = true;
    setEffectActiveState(true);
    co_await seconds(areaEffectDuration);
    activeForDuration = false;
    setEffectActiveState(false);
}

void applyEffectOnArea::switchedOff() {
    forgetDetected();
    triggerOccupants.clear();
    if (!activeForDuration) return;
    activeForDuration = effectActive = false;  // its routine has stopped and won't do it
    if (mainCollider && disableEffectAreaTriggerOnDisableArea) mainCollider->setEnabled(false);
}

void applyEffectOnArea::forgetDetected() {
    detectedObjectList.clear();
    playerStatsSystemList.clear();
    sphereOccupants.clear();
    staleTargets.clear();
    objectsInside = false;
    lastTime.clear();
}

// Who is inside

void applyEffectOnArea::triggerEntered(ref<collider> c) {
    if (useColliderTriggerForDetection) checkTriggerInfo(c, true);
}

void applyEffectOnArea::triggerLeft(ref<collider> c) {
    if (useColliderTriggerForDetection) checkTriggerInfo(c, false);
}

void applyEffectOnArea::setObjectToCheckManually(ref<sceneObject> objectToCheck) {
    const auto c = getFrom<collider>(objectToCheck);
    const auto target = c && useColliderTriggerForDetection && passesFilter(*objectToCheck) ? targetOf(c) : nullptr;
    if (!target || !effectActive) return;
    if (useEffectRate) triggerOccupants.enter(c, target);
    startAffecting(target);
}

void applyEffectOnArea::checkTriggerInfo(ref<collider> col, bool isEnter) {
    if (!col) return;
    if (isEnter) return handleEntry(triggerOccupants, col);
    const auto target = targetOf(col);
    if (!triggerOccupants.leave(col)) return;
    if (!useOverlapOnUpdate) sphereOccupants.forget(target);  // it looked only once and won't notice
    handleExits();
}

void applyEffectOnArea::checkObjectsWithOverlap() {
    if (!useOverlapSphereForDetection) return;
    if (!overlapCenterPosition) overlapCenterPosition = &object().transform;
    auto found = overlapSphere(overlapCenterPosition->position(), overlapSphereRadius, layerToAffect);
    std::erase_if(found, [](const ref<collider>& c) { return c->isTrigger; });
    // before others are removed: a ragdoll's new colliders replace the character's
    for (const auto& c : found)
        if (c) handleEntry(sphereOccupants, c);
    if (!sphereOccupants.removeAllExcept(found).empty()) handleExits();
}

/// Who has lost his colliders inside counts as gone only a step later: a ragdoll's may replace them.
void applyEffectOnArea::step() {
    const bool hadStaleTargets = !staleTargets.empty();
    staleTargets = triggerOccupants.removeInactive();
    // else the next look tells
    if (!useOverlapOnUpdate)
        for (const auto& target : sphereOccupants.removeInactive()) staleTargets.push_back(target);
    if (hadStaleTargets) handleExits();
}

bool applyEffectOnArea::passesFilter(sceneObject& object) const {
    const auto isIgnored = [this](const ref<sceneObject>& o) { return o && contains(objectsToIgnoreList, o); };
    if (!contains(tagToAffectList, object.tag()) && !layerToAffect.has(object.layer())) return false;
    return !(useObjectsToIgnoreList && (isIgnored(&object) || isIgnored(applyDamage::getCharacterOrVehicle(&object))));
}

/// A character or vehicle with all its parts, else the very thing.
ref<sceneObject> applyEffectOnArea::targetOf(const ref<collider>& c) const {
    const ref<sceneObject> object = &c->object();
    if (const auto owner = applyDamage::getCharacterOrVehicle(object)) return owner;
    return checkIfObjectHasRigidbody && !getFrom<rigidBody>(object) ? nullptr : object;
}

bool applyEffectOnArea::isInside(const ref<sceneObject>& target) const {
    return triggerOccupants.has(target) || sphereOccupants.has(target) || contains(staleTargets, target);
}

void applyEffectOnArea::handleEntry(occupants& where, const ref<collider>& c) {
    if (!passesFilter(c->object())) return;
    const auto target = targetOf(c);
    if (!target) return;
    // healing leaves out who is in full health: he may be hurt by now
    const bool isNew = !isInside(target), isRetried = useOverlapOnUpdate && useEffectRate;
    where.enter(c, target);
    if (isNew || isRetried) startAffecting(target);
}

void applyEffectOnArea::startAffecting(const ref<sceneObject>& target) {
    if (!effectActive || contains(detectedObjectList, target)) return;  // the one before may have switched it off
    if (!canAffect(target)) return ignoreUntilReentry(target);
    detectedObjectList.push_back(target);
    if (showDebugPrint) logInformation("Object detected " + target->name);
    if (const auto stats = partOf(target, &playerComponentsManager::mainPlayerStatsSystem)) playerStatsSystemList.push_back(stats);
    objectsInside = true;
    callRemoteEvents(target);
    if (useEffectRate) return;
    checkEffectToDetectedObjects();
    applyEffectOnStats();
    removeDetectedObject(target);
}

void applyEffectOnArea::callRemoteEvents(const ref<sceneObject>& target) const {
    if (!useRemoteEventOnObjectsFound) return;
    auto events = getFrom<remoteEventSystem>(target);
    if (!events) events = partOf(target, &playerComponentsManager::mainRemoteEventSystem);
    remoteEventSystem::callEvents(events, removeEventNameList);
}

void applyEffectOnArea::handleExits() {
    for (const auto& target : std::vector(detectedObjectList)) {
        if (isInside(target)) continue;
        if (target && target->isActiveInScene()) checkApplyEffectOnExit(target);
        removeDetectedObject(target);
    }
}

void applyEffectOnArea::ignoreUntilReentry(const ref<sceneObject>& target) {
    removeDetectedObject(target);
    triggerOccupants.forget(target);
    sphereOccupants.forget(target);
}

void applyEffectOnArea::removeDetectedObject(ref<sceneObject> objectToRemove) {
    std::erase(detectedObjectList, objectToRemove);
    if (const auto stats = partOf(objectToRemove, &playerComponentsManager::mainPlayerStatsSystem))
        std::erase(playerStatsSystemList, stats);
    objectsInside = !detectedObjectList.empty();
}

// What it does to them

void applyEffectOnArea::frame() {
    if (!effectActive) return;
    if (objectsInside && useEffectRate && lastTime.hasElapsed(effectRate)) {
        lastTime.advanceToDueTime(effectRate);
        checkEffectToDetectedObjects();
        applyEffectOnStats();
    }
    if (useOverlapOnUpdate) checkObjectsWithOverlap();
}

void applyEffectOnArea::checkEffectToDetectedObjects() {
    for (const auto& target : std::vector(detectedObjectList)) {
        if (!target || !contains(detectedObjectList, target)) continue;
        valueToAdd = effectAmount;
        applyEffect(target);
    }
}

void applyEffectOnArea::applyEffectOnStats() {
    for (const auto& stats : std::vector(playerStatsSystemList))
        for (const auto& s : statInfoList)
            if (stats) stats->addOrRemovePlayerStateAmount(s->Name, s->amountToAdd);
}

void applyEffectOnArea::applyEffect(ref<sceneObject> objectToAffect) {
    if (sendObjectsDetectedOnEvent) eventToSendObjectsDetected(objectToAffect);
}
