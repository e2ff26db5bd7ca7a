#include "core/behaviours/addForceToObjectSystem.h"
#include "character/locomotion/externalControllerBehavior.h"
#include "character/traversal/paragliderSystem.h"
#include "core/playerComponentsManager.h"
#include "platform/physics/rigidBody.h"
#include "platform/platform.h"

void addForceToObjectSystem::addNewObject(ref<sceneObject> newObject) {
    const auto body = newObject ? newObject->get<rigidBody>() : nullptr;
    if (!body) return;
    for (const auto& known : rigidbodyInfoList) if (known->mainObject == newObject) return;
    const auto info = std::make_shared<rigidbodyInfo>();
    info->Name = newObject->name;
    info->mainObject = newObject;
    info->mainRigidbody = body;
    info->isPlayer = newObject->hasTag(playerTag);
    if (info->isPlayer) info->mainExternalControllerBehavior = partOf(newObject, &playerComponentsManager::mainParagliderSystem);
    rigidbodyInfoList.push_back(info);
    objectsDetected = true;
    if (info->mainExternalControllerBehavior) info->mainExternalControllerBehavior->setExternalForceActiveState(true);
}
void addForceToObjectSystem::leave(rigidbodyInfo& info) {
    if (info.mainExternalControllerBehavior) info.mainExternalControllerBehavior->setExternalForceActiveState(false);
}
template <class F> void addForceToObjectSystem::removeWhere(F fits) {
    auto& list = rigidbodyInfoList;
    for (auto at = list.begin(); (at = std::find_if(list.begin(), list.end(), fits)) != list.end();) {
        const auto info = *at;
        list.erase(at);
        leave(*info);
    }
    objectsDetected = !list.empty();
}
void addForceToObjectSystem::removeObject(ref<sceneObject> objectToRemove) {
    removeWhere([&](const auto& info) { return info->mainObject == objectToRemove; });
}
void addForceToObjectSystem::removeAllObjects() {
    for (const auto& info : std::exchange(rigidbodyInfoList, {})) leave(*info);
    objectsDetected = false;
}

/// Its trigger tells nobody that they left when it is switched off; neither when they are.
void addForceToObjectSystem::switchedOff() { if (isRemoved() || !object().isActiveInScene()) removeAllObjects(); }

void addForceToObjectSystem::step() {
    removeWhere([](const auto& info) { return !info->mainObject || !info->mainObject->isActiveInScene(); });
    if (!objectsDetected || !forceDirection) return;
    forceDirectionForward = forceDirection->forward();
    for (std::size_t i = 0; i < rigidbodyInfoList.size(); ++i) {
        currentRigidbodyInfo = rigidbodyInfoList[i];
        if (currentRigidbodyInfo->mainRigidbody) push(*currentRigidbodyInfo);
    }
}
void addForceToObjectSystem::push(rigidbodyInfo& info) {
    if (!info.isPlayer) return info.mainRigidbody->addForce(forceDirectionForward * forceAmountRegularObjects, forceModeRegularObjects);
    const auto glider = info.mainExternalControllerBehavior;
    if (affectToPlayerOnlyOnAIr && glider) {   // without one nobody knows whether the player is in the air
        if (glider->isCharacterOnGround()) return;
        if (affectOnlyOnParagliderActive) return glider->updateExternalForceActiveState(forceDirectionForward, forceAmountOnParaglider);
    }
    info.mainRigidbody->addForce(forceDirectionForward * forceAmountCharacters, forceModeCharacters);
}
