// What MVX_Utils does to characters.
#include "abilities/abilities/playerAbilitiesSystem.h"
#include "abilities/effects/timeBullet.h"
#include "blocks/getFrom.h"
#include "character/gravity/artificialObjectGravity.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerController.h"
#include "core/MVX_Utils.h"
#include "core/playerCharactersManager.h"
#include "core/playerComponentsManager.h"
#include "melee/grab/closeObjectsGrabber.h"
#include "melee/grab/grabObjects.h"
#include "melee/grab/grabbedObjectState.h"
#include "melee/grabbedObjectMeleeAttackSystem.h"
#include "melee/meleeWeaponsGrabbedManager.h"
#include "npc/brain/characterFactionManager.h"
#include "npc/brain/enemyDetector.h"

static ref<sceneObject> objectOf(const ref<transform>& t) { return t ? &t->object() : nullptr; }

void MVX_Utils::pauseOrResumeAIOnScene(bool paused) {
    for (const auto& controller : world().all<playerController>())
        if (controller && controller->isCharacterUsedByAI()) controller->setAnimationStoppedState(paused);
}

void MVX_Utils::pauseOrResumeAllCharactersScene(bool paused) {
    for (const auto& controller : world().all<playerController>())
        if (controller) controller->setAnimationStoppedState(paused);
}

void MVX_Utils::removeEnemiesFromNewFriendFaction(ref<transform> characterTransform) {
    const auto character = objectOf(characterTransform);
    const auto brain = getFrom<enemyDetector>(character);
    if (brain) brain->fullEnemyList.clear();
    // players have no brain that would do this
    if (const auto faction = getFrom<characterFactionManager>(character)) faction->removeCharacterAsTargetOnSameFaction(character);
    if (brain) brain->resetAITargets();
    // whoever is around notices it anew
    if (const auto controller = partOf(character, &playerComponentsManager::mainPlayerController))
        controller->reactivateColliderIfPossible();
}

void MVX_Utils::setGravityValueOnObjectFromPlayerValues(ref<artificialObjectGravity> newArtificialObjectGravity,
        ref<sceneObject> currentPlayer, float gravityForceForCircumnavigationOnProjectile) {
    const auto gravity = partOf(currentPlayer, &playerComponentsManager::mainGravitySystem);
    if (!newArtificialObjectGravity || !gravity || !gravity->isCurcumnavigating()) return;
    const auto surface = gravity->getCurrentSurfaceBelowPlayer();
    if (!surface) return;
    newArtificialObjectGravity->setUseCenterPointActiveState(true, &surface->transform);
    newArtificialObjectGravity->setGravityForceValue(false, gravityForceForCircumnavigationOnProjectile);
}

void MVX_Utils::eventOnPressingKeyboardInput(int controllerNumber) {
    playerCharactersManager::checkPanelsActiveOnGamepadOrKeyboard(true, controllerNumber);
}

void MVX_Utils::eventOnPressingGamepadInput(int controllerNumber) {
    playerCharactersManager::checkPanelsActiveOnGamepadOrKeyboard(false, controllerNumber);
}

// What a character holds

void MVX_Utils::checkDropObject(ref<sceneObject> objectToDrop) {
    if (const auto grabState = getFrom<grabbedObjectState>(objectToDrop)) dropObject(grabState->currentHolder, objectToDrop);
}

void MVX_Utils::dropObject(ref<sceneObject> character, ref<sceneObject> objectToDrop) {
    if (const auto grab = getFrom<grabObjects>(character)) grab->checkIfDropObject(objectToDrop);
    if (character)
        for (const auto& grabber : character->all<closeObjectsGrabber>()) grabber->checkIfDropObject(objectToDrop);
}

void MVX_Utils::dropObject(ref<sceneObject> character) {
    if (const auto grab = getFrom<grabObjects>(character)) grab->checkIfDropObject();
}

void MVX_Utils::dropObjectIfNotGrabbedPhysically(ref<sceneObject> character, bool dropIfGrabbedPhysicallyWithIK) {
    const auto grab = getFrom<grabObjects>(character);
    if (!grab) return;
    const bool staysInHands =
            grab->carryingPhysicalObject && !(grab->IKSystemEnabledOnCurrentGrabbedObject && dropIfGrabbedPhysicallyWithIK);
    if (!staysInHands) grab->checkIfDropObject();
}

void MVX_Utils::checkIfKeepGrabbedObjectDuringAction(ref<sceneObject> character, bool keepGrabbedObjectOnActionIfNotDropped,
        bool keepGrabbedObject) {
    const auto grab = getFrom<grabObjects>(character);
    if (grab && keepGrabbedObjectOnActionIfNotDropped && grab->isGrabbedObject()) grab->keepOrCarryGrabbebObject(keepGrabbedObject);
}

void MVX_Utils::keepMeleeWeaponGrabbed(ref<sceneObject> character) {
    const auto grab = getFrom<grabObjects>(character);
    if (!grab || !grab->isGrabbedObject()) return;
    const auto melee = grab->mainGrabbedObjectMeleeAttackSystem;
    if (melee && melee->objectThrownTravellingToTarget) return;  // his hands are empty, and it would be lost
    if (melee) melee->drawOrKeepMeleeWeapon();
    if (grab && grab->isGrabbedObject()) grab->checkIfDropObject();
}

void MVX_Utils::drawMeleeWeaponGrabbed(ref<sceneObject> character) {
    const auto grab = getFrom<grabObjects>(character);
    if (!grab || grab->isGrabbedObject()) return;
    if (const auto melee = grab->mainGrabbedObjectMeleeAttackSystem) melee->drawOrKeepMeleeWeaponWithoutCheckingInputActive();
}

ref<weaponObjectInfo> MVX_Utils::getMeleeWeaponObjectInfo(const std::string& weaponName, ref<meleeWeaponsGrabbedManager> manager) {
    return manager ? manager->getWeaponGrabbedByName(weaponName) : nullptr;
}

// Abilities and slow motion

static ref<playerAbilitiesSystem> abilitiesOf(const ref<transform>& character) {
    return partOf(objectOf(character), &playerComponentsManager::mainPlayerAbilitiesSystem);
}

void MVX_Utils::enableOrDisableAbilityGroupByName(ref<transform> characterTransform, bool state,
        const std::vector<std::string>& abilityNameList) {
    if (const auto abilities = abilitiesOf(characterTransform)) abilities->enableOrDisableAbilityGroupByName(abilityNameList, state);
}

void MVX_Utils::activateAbilityByName(ref<transform> characterTransform, const std::string& abilityName,
        bool abilityIsTemporallyActivated) {
    const auto abilities = abilitiesOf(characterTransform);
    if (!abilities) return;
    abilities->inputSelectAndPressDownNewAbilityTemporally(abilityName, abilityIsTemporallyActivated);
    abilities->resetKeyState();
}

bool MVX_Utils::checkIfAbilitiesOnUseOrCooldown(ref<transform> characterTransform, const std::string& abilityName) {
    const auto abilities = abilitiesOf(characterTransform);
    return abilities && abilities->checkIfAbilitiesOnUseOrCooldown(abilityName);
}

void MVX_Utils::activateTimeBulletXSeconds(float timeBulletDuration, float timeScale) {
    const auto slowMotion = world().first<timeBullet>();
    if (!slowMotion) return;
    if (timeBulletDuration > 0) slowMotion->activateTimeBulletXSeconds(timeBulletDuration, timeScale);
    else slowMotion->setBulletTimeState(timeScale != 1, timeScale);
}
