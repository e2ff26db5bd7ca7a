/*
 * Sends a named shake, with a strength and optional events, to the headBob of one fixed player or
 * of those found in a sphere. The public calls settle the events and the target, and all end in
 * setExternalShakeSignal, which works out the strength and starts the shake.
 */
#include "camera/externalCameraShakeSystem.h"
#include "blocks/named.h"
#include "camera/externalShakeListManager.h"
#include "camera/headBob.h"
#include "core/MVX_Utils.h"
#include "core/playerComponentsManager.h"
#include "platform/physics/collider.h"
#include "platform/physics/queries.h"

void externalCameraShakeSystem::setCameraShake() {
    // The exchange lets this assignment happen on the first call only; later calls keep the head
    // already found.
    if (setPlayerManually && !std::exchange(playerAssignedManually, true)) setCurrentPlayer(currentPlayer);
    shakeWithEvents(useShakeEvent, eventAtStart, eventAtEnd, externalShakeName);
}

void externalCameraShakeSystem::setCameraShakeByAction(const std::string& actionName) {
    const auto action = firstNamed(shakeTriggeredByActionList, actionName, &shakeTriggeredByActionInfo::actionName);
    if (!action) return;
    setPlayerManually = true;  // from now on
    setCurrentPlayer(currentPlayer);
    shakeWithEvents(action->useShakeEvent, action->eventAtStart, action->eventAtEnd, action->shakeName);
}

void externalCameraShakeSystem::shakeWithEvents(bool useEvents, const event<>& atStart, const event<>& atEnd,
        const std::string& shakeName) {
    // The events travel in members because the calls below take just a name. The flag is cleared
    // afterwards, so a later direct setCameraShakeByName carries none of them.
    currentUseShakeEventValue = useEvents;
    if (useEvents) currentEventAtStart = atStart, currentEventAtEnd = atEnd;
    setCameraShakeByName(shakeName);
    currentUseShakeEventValue = false;
}

void externalCameraShakeSystem::setCameraShakeByName(const std::string& shakeName) {
    if (setPlayerManually) return setExternalShakeSignal(currentPlayer, shakeName);
    for (const auto& c : overlapSphere(object().transform.position(), minDistanceToShake, layer))
        if (c && !c->isTrigger) setExternalShakeSignal(&c->object(), shakeName);
}

void externalCameraShakeSystem::setExternalShakeSignal(ref<sceneObject> objectToCall, const std::string& shakeName) {
    distancePercentage = 1;
    if (objectToCall && shakeUsingDistance) {
        const float away = distance(objectToCall->transform.position(), object().transform.position());
        if (away > minDistanceToShake) return;
        // Strength falls evenly with distance: with a reach of 10, 4 away gives 0.6 and 10 away
        // gives 0. At distance 0 it stays 1, which also avoids 0 / 0 when the reach is 0.
        if (away > 0) distancePercentage = 1 - away / minDistanceToShake;
    }
    // A fixed player's head is looked up once and kept; in a sphere it is looked up anew for each
    // object.
    if (objectToCall && !(setPlayerManually && headBobManager))
        headBobManager = partOf(objectToCall, &playerComponentsManager::mainHeadBob);
    if (!headBobManager) return;
    // Set before the shake starts; the other branch drops the use of events left from an earlier
    // shake.
    if (currentUseShakeEventValue) headBobManager->setCurrentExternalCameraShakeSystemEvents(currentEventAtStart, currentEventAtEnd);
    else headBobManager->disableUseShakeEventState();
    headBobManager->setExternalShakeStateByName(shakeName, distancePercentage);
}

void externalCameraShakeSystem::setCurrentPlayer(ref<sceneObject> player) {
    currentPlayer = player;
    const auto parts = currentPlayer ? currentPlayer->get<playerComponentsManager>() : nullptr;
    if (parts) headBobManager = parts->mainHeadBob;
}

void externalCameraShakeSystem::getExternalShakeList() {
    if (!externalShakeManager) externalShakeManager = MVX_Utils::findOrCreateManager<externalShakeListManager>(mainManagerName);
    // Rebuilt from nothing in the manager's order, so an index means the same shake in both lists.
    nameList.clear();
    if (externalShakeManager)
        for (const auto& shake : externalShakeManager->externalShakeInfoList) nameList.push_back(shake->name);
}
