#include "save/checkpointSystem.h"
#include "blocks/screenParts.h"
#include "character/locomotion/playerController.h"
#include "core/gameManager.h"
#include "core/playerCharactersManager.h"
#include "core/playerComponentsManager.h"
#include "damage/applyDamage.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "platform/physics/boxCollider.h"
#include "platform/physics/queries.h"
#include "platform/scene/rules.h"
#include "save/checkpointElement.h"
#include "save/saveGameSystem.h"

static std::string duplicateIdFault(const checkpointElement& element) {
    for (const auto& other : checkedScene::all<checkpointElement>()) {
        if (other == &element) break;  // told once, of the later one
        if (other->checkpointID == element.checkpointID && other->checkpointManager == element.checkpointManager)
            return "it has the checkpointID of " + other->object().path() + ": whoever goes on at one can't save at the other";
    }
    return {};
}

static const faults checkpoints[] = {
        {[](const checkpointElement& element) { return !element.checkpointManager; },
                "it hangs below no checkpointSystem: whoever dies doesn't come back to it"},
        {[](const checkpointElement& element) { return element.checkpointID <= 0; }, "it needs a checkpointID of its own, from 1 on"},
        {[](const checkpointElement& element) { return element.tagToSave.empty(); }, "it is for nobody: say tagToSave"},
        {duplicateIdFault},
};

void checkpointSystem::dataLoaded() {
    for (const auto& element : object().allBelow<checkpointElement>(true))
        if (!contains(checkPoinElementtList, element)) checkPoinElementtList.push_back(element);
    checkPointList.clear();
    for (const auto& element : checkPoinElementtList) {
        checkPointList.push_back(&element->object().transform);
        if (!element->checkpointManager) element->checkpointManager = this;
    }
}

void checkpointSystem::setCurrentCheckpointElement(ref<transform> checkpoint) {
    for (std::size_t i = 0; i < checkPointList.size(); ++i)
        if (checkpoint && checkPointList[i] == checkpoint) currentCheckpointElement = checkPoinElementtList[i];
}

void checkpointSystem::respawnPlayer(ref<sceneObject> player) {
    if (!player || !currentCheckpointElement) return;
    const checkpointElement& element = *currentCheckpointElement;
    const transform& target =
            element.useCustomSaveTransform && element.customSaveTransform ? *element.customSaveTransform : element.object().transform;
    const vector3 up = target.up();
    const bool hasGround = findSolid(target.position() + up, -up, hit, endless, layerToRespawn);
    gameManager::teleport(player, hasGround ? hit.point : target.position(), target.rotation());
}

void checkpointSystem::disableCheckPoint(int checkpointID) {
    for (const auto& element : std::vector(checkPoinElementtList))
        if (element) setActiveIfPresent(&element->object(), element->checkpointID != checkpointID);
}

// For tools

void checkpointSystem::addNewCheckpoint() {
    if (!checkPointTemplate) return;
    const transform* last = checkPointList.empty() ? nullptr : checkPointList.back().get();
    const ref<sceneObject> copy =
            world().copy(checkPointTemplate, last ? last->position() + last->forward() : object().transform.position(), {}, &object());
    const int number = static_cast<int>(checkPointList.size()) + 1;
    copy->name = "Checkpoint " + toText(number);
    if (const auto zone = copy->get<boxCollider>()) zone->setSize(triggerScale);
    const auto element = copy->getOrAdd<checkpointElement>();
    element->setCheckPointManager(this);
    element->checkpointID = number;
    checkPointList.push_back(&copy->transform);
    checkPoinElementtList.push_back(element);
}

void checkpointSystem::removeCheckpoint(int index) {
    if (checkPoinElementtList.at(index)) world().destroy(&checkPoinElementtList[index]->object());
    checkPoinElementtList.erase(checkPoinElementtList.begin() + index);
    checkPointList.erase(checkPointList.begin() + index);
}

void checkpointSystem::removeAllCheckpoints() {
    while (!checkPoinElementtList.empty()) removeCheckpoint(static_cast<int>(checkPoinElementtList.size()) - 1);
}

// One of them

void checkpointElement::switchedOn() {
    if (mainCollider && !std::exchange(wasColliderDelayed, true)) delayColliderRoutine = delayCollider();
}

void checkpointElement::switchedOff() {
    delayColliderRoutine.stop();
    if (mainCollider) mainCollider->setEnabled(true);
}

routine checkpointElement::delayCollider() {
    mainCollider->setEnabled(false);
    co_await seconds(1);
    if (mainCollider) mainCollider->setEnabled(true);
}

/// Who lies there as a ragdoll doesn't count. While somebody is dead nothing is saved, only noted who was here. A partner led by
/// the AI saves for the player, a vehicle for its driver.
void checkpointElement::triggerEntered(ref<collider> other) {
    if ((checkpointAlreadyFound && !saveInEveryTriggerEnter) || !contains(tagToSave, other->object().tag())) return;
    const ref<sceneObject> visitor = &other->object(),
                           character = applyDamage::isVehicle(visitor) ? applyDamage::getVehicleDriver(visitor) : visitor;
    if (!character) return;
    const auto ragdoll = partOf(character, &playerComponentsManager::mainRagdollActivator);
    if (ragdoll && ragdoll->playerState != ragdollActivator::healthState::alive) return;
    const auto parts = character->get<playerComponentsManager>();
    if (!parts) return;
    const auto players = world().first<playerCharactersManager>();
    const bool isAIControlled = parts->mainPlayerController && parts->mainPlayerController->isCharacterUsedByAI();
    const auto saveSystem = isAIControlled && players && players->currentPlayeraInfoActive
            ? players->currentPlayeraInfoActive->mainSaveGameSystem
            : parts->mainSaveGameSystem;
    if (players && players->anyCharacterDead()) return void(players->lastAtCheckpoint = saveSystem);
    checkpointAlreadyFound = true;
    const int sceneID = checkpointManager ? checkpointManager->checkpointSceneID : 0;
    const bool isSaved = saveSystem
            && saveSystem->saveGameCheckpoint(useCustomSaveTransform ? customSaveTransform : nullptr, checkpointID, sceneID,
                    overwriteThisCheckpoint, false);
    if (isSaved && players) players->lastAtCheckpoint = saveSystem;
    if (!checkpointManager) return;
    checkpointManager->setCurrentCheckpointElement(&object().transform);
    if (ragdoll) ragdoll->checkpointManager = checkpointManager;  // it may sleep when he dies
}
