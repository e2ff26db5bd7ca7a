#include "core/behaviours/addForceToObjectSystem.h"
#include "blocks/forceModes.h"
#include "character/locomotion/playerController.h"
#include "character/traversal/paragliderSystem.h"
#include "core/playerComponentsManager.h"
#include "platform/physics/rigidBody.h"

void addForceToObjectSystem::addNewObject(ref<sceneObject> newObject) {
    const auto body = newObject ? newObject->get<rigidBody>() : nullptr;
    if (!body) return;
    for (const auto& known : rigidbodyInfoList)
        if (known->mainObject == newObject) return;
    const auto info = std::make_shared<rigidbodyInfo>();
    info->Name = newObject->name;
    info->mainObject = newObject;
    info->mainRigidbody = body;
    info->isPlayer = newObject->hasTag(playerTag);
    if (info->isPlayer) info->mainExternalControllerBehavior = partOf(newObject, &playerComponentsManager::mainParagliderSystem);
    rigidbodyInfoList.push_back(info);
    objectsDetected = true;
    setInWind(*info, isEnabled());
}

void addForceToObjectSystem::setInWind(rigidbodyInfo& info, bool inWind) {
    const bool isChanged = std::exchange(info.inWind, inWind) != inWind;
    if (isChanged && info.mainExternalControllerBehavior) info.mainExternalControllerBehavior->setExternalForceActiveState(inWind);
}

template <class F>
void addForceToObjectSystem::removeWhere(F fits) {
    auto& list = rigidbodyInfoList;
    for (auto at = list.begin(); (at = std::find_if(list.begin(), list.end(), fits)) != list.end();) {
        const auto info = *at;
        list.erase(at);
        setInWind(*info, false);
    }
    objectsDetected = !list.empty();
}

void addForceToObjectSystem::removeObject(ref<sceneObject> objectToRemove) {
    removeWhere([&](const auto& info) { return info->mainObject == objectToRemove; });
}

void addForceToObjectSystem::removeAllObjects() {
    for (const auto& info : std::exchange(rigidbodyInfoList, {})) setInWind(*info, false);
    objectsDetected = false;
}

void addForceToObjectSystem::switchedOn() {
    for (const auto& info : std::vector(rigidbodyInfoList)) setInWind(*info, true);
}

/// A trigger reports no leaving when its own object or the leaver's is switched off.
void addForceToObjectSystem::switchedOff() {
    if (isRemoved() || !object().isActiveInScene()) return removeAllObjects();
    for (const auto& info : std::vector(rigidbodyInfoList)) setInWind(*info, false);
}

void addForceToObjectSystem::step() {
    removeWhere([](const auto& info) { return !info->mainObject || !info->mainObject->isActiveInScene(); });
    if (!objectsDetected || !forceDirection) return;
    forceDirectionForward = forceDirection->forward();
    for (std::size_t i = 0; i < rigidbodyInfoList.size(); ++i) {
        currentRigidbodyInfo = rigidbodyInfoList[i];
        if (currentRigidbodyInfo->mainRigidbody) applyWind(*currentRigidbodyInfo);
    }
}

void addForceToObjectSystem::applyWind(rigidbodyInfo& info) {
    if (!info.isPlayer) return info.mainRigidbody->addForce(forceDirectionForward * forceAmountRegularObjects, forceModeRegularObjects);
    if (affectToPlayerOnlyOnAIr) {
        const auto glider = info.mainExternalControllerBehavior;
        if (glider && affectOnlyOnParagliderActive)
            return glider->isCharacterOnGround() ? void()
                                                 : glider->updateExternalForceActiveState(forceDirectionForward, forceAmountOnParaglider);
        const auto controller = info.mainObject->get<playerController>();
        if (controller && controller->playerOnGround) return;
    }
    info.mainRigidbody->addForce(forceDirectionForward * forceAmountCharacters, ignoringMass(forceModeCharacters));
}
