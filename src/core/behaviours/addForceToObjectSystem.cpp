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
void addForceToObjectSystem::removeObject(ref<sceneObject> objectToRemove) {
    std::erase_if(rigidbodyInfoList, [](const auto& i) { return !i->mainObject; });
    const auto at = std::find_if(rigidbodyInfoList.begin(), rigidbodyInfoList.end(), [&](const auto& i) { return i->mainObject == objectToRemove; });
    if (at != rigidbodyInfoList.end()) {
        const auto info = *at;
        rigidbodyInfoList.erase(at);
        leave(*info);
    }
    objectsDetected = !rigidbodyInfoList.empty();
}
void addForceToObjectSystem::removeAllObjects() {
    for (const auto& info : std::exchange(rigidbodyInfoList, {})) leave(*info);
    objectsDetected = false;
}

void addForceToObjectSystem::step() {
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
