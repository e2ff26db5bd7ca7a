// The states of a body, and who has control of it: falling, dying, getting up.
#include "abilities/powers/otherPowers.h"
#include "blocks/assignMissing.h"
#include "camera/playerCamera.h"
#include "character/feet/footStepManager.h"
#include "character/gravity/gravitySystem.h"
#include "character/gravity/zeroGravityRoomSystem.h"
#include "character/ik/IKSystem.h"
#include "character/locomotion/playerControllerHeld.h"
#include "core/MVX_Utils.h"
#include "core/playerComponentsManager.h"
#include "core/playerStatesManager.h"
#include "damage/health.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "damage/ragdoll/ragdollBuilder.h"
#include "input/playerInputManager.h"
#include "melee/closecombat/closeCombatSystem.h"
#include "melee/grab/grabObjects.h"
#include "melee/grab/grabbedObjectState.h"
#include "melee/meleeWeaponsGrabbedManager.h"
#include "platform/audio/soundSource.h"
#include "platform/physics/collider.h"
#include "platform/physics/queries.h"
#include "save/checkpointSystem.h"
#include "save/saveGameSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

using held = playerController::held;

void ragdollActivator::created() {
    mainTransform = &object().transform;
    assignMissing(object(), weaponsManager, statesManager, healthManager, mainCollider, playerInput, mainAnimator, playerControllerManager,
            powersManager, gravityManager, IKSystemManager, mainRigidbody, stepsManager, combatManager);
    for (ref<transform> t = mainTransform; t && !mainRagdollBuilder; t = t->parent())
        mainRagdollBuilder = t->object().get<ragdollBuilder>();
    getUpFromBellyAnimatorID = animatorId(getUpFromBellyAnimatorName);
    getUpFromBackAnimatorID = animatorId(getUpFromBackAnimatorName);
    deathAnimatorID = animatorId(deathAnimatorName);
    actionIDAnimatorID = animatorId(actionIDAnimatorName);
    if (!playerCOM && IKSystemManager) playerCOM = IKSystemManager->IKBodyCOM;
    if (characterBody && mainAnimator && !rootMotionTransform) setCharacterBody(characterBody, mainAnimator);
    if (colliderBodyParts.empty()) setBodyColliderList();
    if (rigidbodyBodyParts.empty()) setBodyRigidbodyList();
    if (bodyParts.empty()) setBodyParts();
    if (rootMotionTransform) {
        if (const auto p = rootMotionTransform->parent()) skeleton = &p->object();
        if (!hipsRigidbody) hipsRigidbody = rootMotionTransform->object().get<rigidBody>();
    }
    if (characterBody) {
        const transform& figure = characterBody->transform;
        figureLocalPose = {figure.localPosition(), figure.localRotation(), figure.localScale()};
        if (rootMotionTransform) bellyDirection = rootMotionTransform->directionToLocal(figure.forward());
    }
    ragdollAdded = !rigidbodyBodyParts.empty() && hipsRigidbody && characterBody;
    setKinematic(true);
}

// Control

/// Writes the state, and all flags that follow from it.
void ragdollActivator::setState(healthState newHealthState, ragdollState newRagdollState, bool awaitsControl) {
    playerState = newHealthState;
    currentState = newRagdollState;
    enableBehaviour = awaitsControl;
    canMove = newHealthState == healthState::alive && newRagdollState == ragdollState::animated && !awaitsControl;
    if (!playerControllerManager) return;
    playerControllerManager->setPlayerDeadState(!canMove);
    if (canMove) playerControllerManager->setCanRagdollMoveState(true);
}

/// Whoever falls lets go of everything first; only then it counts as limp, since nobody limp can leave a device. False when
/// somebody who was told of it has brought the character back already.
bool ragdollActivator::tryLoseControl(healthState newState) {
    const bool dies = newState == healthState::dead;
    if (hasControl() && weaponsManager)
        carryinWeaponsPreviously =
                dies ? weaponsManager->isPlayerCarringWeapon() : weaponsManager->isUsingWeapons() || weaponsManager->changingWeapon;
    const ref<rigidBody> movingBody = currentState == ragdollState::ragdolled ? hipsRigidbody : mainRigidbody;
    playerVelocity = movingBody ? movingBody->velocity() : vector3::zero;
    platformVelocity = movingBody ? movingBody->platformVelocity() : vector3::zero;
    resetGetUpAnimations();
    setState(newState, currentState);
    if (playerControllerManager) playerControllerManager->hold({held::movement, held::look, held::headTracking}, this);
    if (playerInput) {
        playerInput->setIgnorePlayerIsDeadOnCameraAxisState(false);
        if (!usedByAI) playerInput->hold(playerInputManager::held::inputNotActive, this);
    }
    eventOnEnterRagdoll();
    if (dies && weaponsManager) weaponsManager->setDeadState(true);
    if (statesManager) statesManager->letGoOfEverything();
    else if (const auto grabber = partOf(&object(), &playerComponentsManager::mainGrabObjects))
        grabber->checkToDropObjectIfNotPhysicalWeaponElseKeepWeapon();
    if (carryinWeaponsPreviously && weaponsManager) weaponsManager->setDrawOnNextShot();
    if (playerState != newState) return false;
    setFootstepsAndMeleeState(false);
    if (playerControllerManager) playerControllerManager->setCanRagdollMoveState(false);
    return true;
}

void ragdollActivator::restoreControl() {
    resetGetUpAnimations();
    setState(healthState::alive, ragdollState::animated);
    setManagersDownState(false);
    if (std::exchange(dropCamera, false)) dropOrPickCamera(false);
    if (playerControllerManager) {
        playerControllerManager->setEnabled(true);
        playerControllerManager->setApplyRootMotionAlwaysActiveState(false);
        if (previouslyRagdolled) playerControllerManager->checkAnimatorIsEnabled(isFirstPerson());
        if (!previouslyRagdolled) playerControllerManager->hold(held::capsule, this);  // off and on, so that zones notice who is back
        playerControllerManager->letGoAll(this);
    }
    if (playerInput) {
        playerInput->setIgnorePlayerIsDeadOnCameraAxisState(false);
        playerInput->hold(playerInputManager::held::inputNotActive, this, false);
    }
    previouslyRagdolled = false;
    if (healthManager) healthManager->setSliderOwnerDownedState(false);
    // he may have fallen out of it
    if (gravityManager && gravityManager->currentZeroGravityRoom) gravityManager->currentZeroGravityRoom->checkObjectToRemove(&object());
    eventOnExitRagdoll();
    if (hasControl() && !isFirstPerson()) checkDrawWeaponsWhenResurrect();
}

void ragdollActivator::resetGetUpAnimations() {
    if (mainAnimator)
        for (const int id : {getUpFromBellyAnimatorID, getUpFromBackAnimatorID}) mainAnimator->setBool(id, false);
}

void ragdollActivator::setManagersDownState(bool state) {
    if (gravityManager) gravityManager->death(state);
    if (cameraManager) cameraManager->death(state, typeOfDeath == deathType::ragdoll || currentState == ragdollState::ragdolled);
    if (powersManager) powersManager->death(state);
}

void ragdollActivator::setFootstepsAndMeleeState(bool state) {
    if (combatManager) combatManager->enableOrDisableTriggers(state);
    if (stepsManager) stepsManager->enableOrDisableFootSteps(state);
}

void ragdollActivator::checkDrawWeaponsWhenResurrect() {
    if (!carryinWeaponsPreviously || !weaponsManager || !weaponsManager->drawWeaponWhenResurrect
            || !weaponsManager->checkIfWeaponsAvailable())
        return;
    carryinWeaponsPreviously = false;
    const auto meleeWeapons = partOf(&object(), &playerComponentsManager::mainMeleeWeaponsGrabbedManager);
    if (meleeWeapons && meleeWeapons->characterIsCarryingWeapon()) return;  // he was given it, or chose it, meanwhile
    weaponsManager->setWeaponsModeActive(true);
    weaponsManager->checkIfDrawSingleOrDualWeapon();  // the mode has been on all the time
}

bool ragdollActivator::isFirstPerson() const { return cameraManager && cameraManager->isFirstPersonActive(); }

// Dying

void ragdollActivator::die(vector3 pos) {
    damagePos = pos;
    waitsForDeathMenu = !usedByAI;
    usedCustomGetUpTimeActive = false;
    deadMenuTimer = timeToShowMenu;
    lastTimeDeadActive.setToNow();
    if (!tryLoseControl(healthState::dead)) return;

    rayHit ground;
    if (!ragdollAdded) typeOfDeath = deathType::deathAnimation;
    const bool inAir = ragdollAdded && !findSolid(mainTransform->position() + mainTransform->up(), -mainTransform->up(), ground, 2, layer);
    if (inAir || currentState != ragdollState::animated || (typeOfDeath == deathType::ragdoll && !isFirstPerson()))
        enableOrDisableRagdoll(true);
    else {
        if (playerControllerManager) playerControllerManager->setApplyRootMotionAlwaysActiveState(true);
        setManagersDownState(true);
        if (mainAnimator && !isFirstPerson()) {
            mainAnimator->setBool(deathAnimatorID, true);
            mainAnimator->setInteger(actionIDAnimatorID, deathAnimationID);
        }
    }
    if (usedByAI && originalTag.empty()) {
        originalTag = object().tag();
        object().setTag("Untagged");
    }
    if (useDeathSound && mainAudioSource && deathSound) mainAudioSource->playOnce(deathSound);
    stopSedateStateRoutine();
}

// Falling

void ragdollActivator::damageToFall() {
    if (playerState != healthState::alive || isFirstPerson() || !ragdollAdded) return;
    damagePos = rootMotionTransform->position();
    deadMenuTimer = timeToGetUp;
    if (tryLoseControl(healthState::fallen)) enableOrDisableRagdoll(true);
}

void ragdollActivator::pushCharacter(vector3 direction) {
    if (!hipsRigidbody || (playerState == healthState::alive && !canMove)) return;  // who rises is spared
    damagePos = hipsRigidbody->object().transform.position();
    damageDirection = direction;
    damageToFall();
    if (playerState == healthState::alive) damageDirection = {};
}

void ragdollActivator::pushFullCharacter(vector3 direction) {
    pushAllBodyParts = true;
    pushCharacter(direction);
    pushAllBodyParts = false;  // who lies or rises took no notice
}

void ragdollActivator::pushCharacterOnLastVelocity(float speedMultiplier) {
    if (mainRigidbody) pushFullCharacter(mainRigidbody->velocity() * speedMultiplier);
}

void ragdollActivator::pushCharacterWithoutForce() {
    const bool before = std::exchange(applyForceOnRagdollActive, false);
    damageToFall();
    applyForceOnRagdollActive = before;
}

void ragdollActivator::pushCharacterWithoutForceXAmountOfTime(float newValue) {
    if (playerState != healthState::alive) return;
    usedCustomGetUpTimeActive = true;
    customGetUpTime = newValue;
    pushCharacterWithoutForce();
    if (playerState == healthState::alive) usedCustomGetUpTimeActive = false;
}

void ragdollActivator::pushCharacterWithoutForceAfterDeath() {
    const bool before = std::exchange(applyForceOnRagdollActive, false);
    enableOrDisableRagdoll(true);
    applyForceOnRagdollActive = before;
}

void ragdollActivator::throwUp(float speed) {
    pushCharacterWithoutForce();
    const vector3 up = object().transform.up(), spin = object().transform.right() * -speed;  // head over heels
    for (const auto& body : rigidbodyBodyParts) {
        if (!body) continue;
        body->setVelocity(up * speed + cross(spin, body->object().transform.position() - rootMotionTransform->position()));
        body->setAngularVelocity(spin);
    }
}

void ragdollActivator::pushHipsRigidobdy(vector3 direction) {
    if (isRagdollActive() && hipsRigidbody) hipsRigidbody->addForce(direction, forceMode::velocityChange);
}

// Asleep

void ragdollActivator::sedateCharacter(float sedateDelay, bool sedateUntilReceiveDamage, float sedateDuration) {
    sedateRoutine = sedate(sedateActive ? 0 : sedateDelay, sedateUntilReceiveDamage, sedateDuration);
}

routine ragdollActivator::sedate(float delay, bool untilReceiveDamage, float duration) {
    if (delay > 0) co_await seconds(delay);
    if (playerState == healthState::dead) co_return;
    sedateUntilReceiveDamageState = untilReceiveDamage;
    currentSedateDuration = duration;
    lastTimeSedated.setToNow();
    sedateActive = true;
    damageToFall();
    if (playerState != healthState::fallen) sedateActive = false;  // in first person nobody falls, and nobody would wake
    else if (healthManager) healthManager->setSedateState(true);
}

void ragdollActivator::stopSedateStateRoutine() {
    sedateRoutine.stop();
    sedateUntilReceiveDamageState = false;
    if (std::exchange(sedateActive, false) && healthManager) healthManager->setSedateState(false);
}

// Getting up

bool ragdollActivator::isCarried() const {
    const auto state = rootMotionTransform ? rootMotionTransform->object().get<grabbedObjectState>() : nullptr;
    return state && state->isGrabbed();
}

/// Who is carried stands up from the ground, not out of somebody's arms.
void ragdollActivator::dropFromCarrier() {
    if (rootMotionTransform) MVX_Utils::checkDropObject(&rootMotionTransform->object());
}

void ragdollActivator::getUp() {
    if (playerState == healthState::alive || ignoresGetUp) return;
    const bool wasDead = playerState == healthState::dead;
    dropFromCarrier();
    setEnabled(true);  // an NPC's may rest meanwhile
    lastTimeStateEnabled.setToNow();
    setState(healthState::alive, currentState, true);
    onGround = waitsForDeathMenu = usedCustomGetUpTimeActive = false;
    if (sedateActive) stopSedateStateRoutine();
    restoreTag();
    if (mainCollider) mainCollider->setTrigger(false);
    setFootstepsAndMeleeState(true);
    unpinHips();
    damageDirection = {};
    resetManagersAfterFall();

    if (mainAnimator) mainAnimator->setBool(deathAnimatorID, false);
    if (isRagdollActive()) enableOrDisableRagdoll(false);
    else if (isFirstPerson()) restoreControl();
    else if (mainAnimator)
        mainAnimator->setBool(useGetUpFromBellyAfterDeathActive ? getUpFromBellyAnimatorID : getUpFromBackAnimatorID, true);
    // last, since whoever hears of it may want him up at once
    if (wasDead && healthManager && healthManager->dead) healthManager->resurrect();
}

/// Up at once: no blend, no clip.
void ragdollActivator::quickGetUp() {
    setEnabled(true);
    if (hasControl()) return;
    carryinWeaponsPreviously = ignoresGetUp = false;
    if (std::exchange(dropCamera, false)) {
        dropOrPickCameraMovement.stop();
        mainCameraTransform->setLocalPose(originalFirtPersonPivotPosition, {});
    }
    getUp();
    if (playerState != healthState::alive) return;
    if (currentState != ragdollState::animated) setPlayerToRegularState();
    if (mainAnimator) mainAnimator->play("Grounded");
    if (!hasControl()) restoreControl();
}

/// Nobody who comes back has been idle all the time.
void ragdollActivator::resetManagersAfterFall() {
    if (playerControllerManager) playerControllerManager->setLastTimeMoved();
    if (cameraManager) cameraManager->setLastTimeMoved();
    if (powersManager) powersManager->setLastTimeFired();
    if (weaponsManager) weaponsManager->setLastTimeFired(), weaponsManager->setDeadState(false);
}

void ragdollActivator::restoreTag() {
    if (!originalTag.empty()) object().setTag(std::exchange(originalTag, {}));
}

/// After a death: back to the last checkpoint, or up where it lies. Who falls for ever lies nowhere.
void ragdollActivator::setcheckToGetUpState() {
    if (playerState != healthState::dead) return;
    if (usedByAI) return getUp();
    assignMissingFromScene(checkpointManager);
    const auto managersObject = playerControllerManager ? playerControllerManager->playerManagersParentSceneObject : nullptr;
    const auto saveSystem = managersObject ? managersObject->get<saveGameSystem>() : nullptr;
    if (checkpointManager && checkpointManager->thereIsLasCheckpoint()) switch (checkpointManager->deathLoackCheckpointType) {
        case checkpointSystem::deathLoadCheckpoint::reloadScene:
            if (saveSystem && saveSystem->reloadLastCheckpoint()) return;
            break;  // nothing was saved there
        case checkpointSystem::deathLoadCheckpoint::respawn: quickGetUp(); return checkpointManager->respawnPlayer(&object());
        case checkpointSystem::deathLoadCheckpoint::none:
            if (saveSystem && saveSystem->isOverAbyss()) break;
            return getUp();
        }
    if (saveSystem && saveSystem->isOverAbyss()) return quickGetUp(), saveSystem->standWhereHeStood();
    waitsForDeathMenu = false;
    dropFromCarrier();  // who holds him keeps him from rising
    deadMenuTimer = 0.3f;
    setState(healthState::fallen, currentState);
    ignoresGetUp = true;  // it rises once it lies still, whatever the events of resurrection call
    if (healthManager && healthManager->dead) healthManager->resurrect();
    ignoresGetUp = false;
}

void ragdollActivator::setCheckGetUpPausedState(bool state) {
    checkGetUpPaused = state;
    if (!state) deadMenuTimer = timeToGetUp;
}

void ragdollActivator::checkIfDisableRagdollActivatorComponent() {
    if (!activateRagdollAfterDeath) setEnabled(false);
}

void ragdollActivator::switchedOff() {
    stopSedateStateRoutine();
    if ((dropCamera || dropOrPickCameraMovement.running()) && mainCameraTransform) mainCameraTransform->setLocalPose({}, {});
}
