// Following a partner, also into vehicles.
#include "npc/brain/findObjectivesSystem.h"
#include "blocks/getFrom.h"
#include "character/locomotion/playerController.h"
#include "damage/applyDamage.h"
#include "devices/core/usingDevicesSystem.h"
#include "npc/brain/characterFactionManager.h"
#include "npc/movement/AINavMesh.h"
#include "npc/movement/AIPatrolSystem.h"
#include "vehicles/hub/vehicleHUDManager.h"
#include "vehicles/seats/IKDrivingSystem.h"

void findObjectivesSystem::considerAsPartner(ref<sceneObject> character) {
    const auto vehicle = applyDamage::getVehicleHUDManager(character);
    const ref<sceneObject> driver = vehicle && vehicle->isBeingDriven ? vehicle->getCurrentDriver() : nullptr;
    const ref<sceneObject> newPartner = driver ? driver : character;
    if (partnerFound || newPartner == AISceneObject
            || !factionManager->checkIfCharacterBelongsToFaction(factionToFollowAsPartner, newPartner))
        return;
    if (checkCharacterFaction(newPartner, false)) {
        removeNotEnemy(newPartner);
        return enemyDetected(newPartner);
    }
    if (!followPartnerOnTrigger || applyDamage::checkIfDead(newPartner)) return;
    goAlongWith(newPartner);
    if (onSpotted) return;  // it follows after the fight
    AINavMeshManager->setMoveGoal(moveGoal::partner, &newPartner->transform);
    if (useEventOnPartnerFound) eventOnPartnerFound();
}

void findObjectivesSystem::goAlongWith(ref<sceneObject> newPartner) {
    partner = newPartner;
    playerControllerPartner = newPartner->get<playerController>();
    partnerFound = true;
    disableWanderValues();
    if (checkingNoiseActive) checkIfResumeAfterCheckingNoise();
    AINavMeshManager->setPartnerFoundInfo(&newPartner->transform);
}

/// Who lies on the ground sees nobody, but gets up and follows.
void findObjectivesSystem::addPlayerAsPartner(ref<sceneObject> objectToCheck) {
    followPartnerOnTrigger = true;
    if (paused && isAliveAndActive()) considerAsPartner(objectToCheck);
    else checkObject(objectToCheck);
}

// While it has one

void findObjectivesSystem::checkPartnerState() {
    if (!partnerFound) return;
    const bool isGone = !partner || !partner->isActiveInScene() || (removePartnerIfDead && applyDamage::checkIfDead(partner));
    if (isGone) {
        forceFovTriggerToDetectAnythingAround();  // to find another partner
        return removePartnerAndResume();
    }
    if (playerControllerPartner) {
        const bool isWaiting = AINavMeshManager->isCharacterWaiting();
        if (!isWaiting && !paused) rideWithPartner();
        // while waiting it only gets up with him
        crouchWithPartner(playerControllerPartner->isCrouching() && !onSpotted && (!isWaiting || isCrouchingWithPartner));
        keepUpWithPartner();
    }
    if (AINavMeshManager->isCharacterAttacking() && !resumeRoutine.running()) obeyAttackOrder();
}

/// Crouches and hides with its partner, or it would give him away. A crouch set by an event stays.
void findObjectivesSystem::crouchWithPartner(bool state) {
    playerController& controller = *playerControllerManager;
    if (state || isCrouchingWithPartner)
        controller.setCrouchState(state), controller.setStealthModeActiveState(state), controller.roseToAim = false;
    isCrouchingWithPartner = state || (isCrouchingWithPartner && controller.isCrouching());  // until it has room to stand
}

/// It runs only while its partner runs, since running is heard, and joins him in lifts.
void findObjectivesSystem::keepUpWithPartner() {
    const bool isFollowing = !onSpotted && AINavMeshManager->getCurrentTarget() == &partner->transform;
    if (isFollowing && playerControllerPartner->isMovingOnPlatformActive()) AINavMeshManager->comeCloser();
    runWithPartner(isFollowing && playerControllerPartner->isPlayerRunning()
            && distance(AITransform->position(), partner->transform.position()) > (isRunningWithPartner ? 5 : 8));
}

void findObjectivesSystem::runWithPartner(bool state) {
    playerController& controller = *playerControllerManager;
    if ((std::exchange(isRunningWithPartner, state) || state) && controller.isPlayerRunning() != state) controller.setRunnningState(state);
}

/// Attacks the ordered target, whatever its faction; it may be dead by now.
void findObjectivesSystem::obeyAttackOrder() {
    const auto& enemy = AINavMeshManager->attackOrderTarget;
    if (!enemy || applyDamage::checkIfDead(&enemy->object())) {
        if (onSpotted) return;
        AINavMeshManager->removeTarget();
        return resumeRegularActivity();
    }
    addEnemy(&enemy->object());
}

/// Attacks whoever has spotted its partner, even behind its back.
void findObjectivesSystem::defendPartner() {
    if (!partner || onSpotted) return;
    for (const auto& characters : {notEnemies, enemies})
        for (const auto& character : characters) {
            const auto brain = getFrom<findObjectivesSystem>(character);
            const bool isAttacking = brain && brain->onSpotted && !brain->runningAway;
            if (!isAttacking || brain->targetToAttack != partner || shouldIgnore(character)) continue;
            addEnemy(character);
            hasBeenAttacked = true;
        }
}

void findObjectivesSystem::leaveDistantPartner() {
    if (removePartnerIfTooFarFromAI && partner
            && distance(AITransform->position(), partner->transform.position()) > minDistanceToRemovePartner)
        removePartnerAndResume();
}

// In his vehicle

static ref<IKDrivingSystem> seatsOf(const ref<vehicleHUDManager>& vehicle) { return vehicle ? vehicle->IKDrivingManager : nullptr; }

void findObjectivesSystem::rideWithPartner() {
    const bool isInOtherVehicle = currentVehicle && currentVehicle != playerControllerPartner->getCurrentVehicle();
    if (!playerControllerPartner->isPlayerDriving() || isInOtherVehicle || AINavMeshManager->isCharacterAttacking())
        return getOffFromVehicle();
    if (characterOnVehicle) {
        const auto seats = seatsOf(currentVehicleHUDManagerToGetOn);
        if (seats && !seats->isAboard(AISceneObject)) getOffFromVehicle();  // thrown out, or the vehicle left too soon
        return;
    }
    if (!currentVehicle) {  // `AINavMesh` needs a frame to update the distance
        currentVehicle = playerControllerPartner->getCurrentVehicle();
        currentVehicleHUDManagerToGetOn = currentVehicle ? currentVehicle->get<vehicleHUDManager>() : nullptr;
        if (!currentVehicleHUDManagerToGetOn) return;
        AINavMeshManager->extraDistanceToFriend = currentVehicleHUDManagerToGetOn->vehicleRadius;
        return addNotEnemey(partner);
    }
    const bool hasArrived = AINavMeshManager->getCurrentTarget() == &partner->transform && !AINavMeshManager->isFollowingTarget();
    if (!hasArrived || !usingDevicesManager || !playerControllerManager->canCharacterGetOnVehicles()) return;
    if (!currentVehicleHUDManagerToGetOn || currentVehicleHUDManagerToGetOn->isVehicleFull()) return;
    if (getsInOnlyWhereItStands && !currentVehicleHUDManagerToGetOn->usedByAI
            && length(currentVehicleHUDManagerToGetOn->currentVehicleVelocity()) > 1)
        return;
    characterOnVehicle = true;
    AINavMeshManager->pauseAI(true);
    usingDevicesManager->addDeviceToList(currentVehicle);
    usingDevicesManager->getclosestDevice(false, false);
    usingDevicesManager->setCurrentVehicle(currentVehicle);
    usingDevicesManager->useCurrentDevice(currentVehicle);
}

void findObjectivesSystem::getOffFromVehicle() {
    if (characterOnVehicle) {
        const auto seats = seatsOf(currentVehicleHUDManagerToGetOn);
        // toggles: it gets out, or climbs in no further
        if (seats && seats->isAboard(AISceneObject)) usingDevicesManager->useCurrentDevice(currentVehicle);
        AINavMeshManager->pauseAI(false);
    }
    if (characterOnVehicle || currentVehicleHUDManagerToGetOn) removeStateOnVehicle();
}

void findObjectivesSystem::removeStateOnVehicle() {
    currentVehicle = {};
    currentVehicleHUDManagerToGetOn = {};
    characterOnVehicle = false;
    AINavMeshManager->extraDistanceToFriend = 0;
}

// Without him

void findObjectivesSystem::removeCurrentPartner() {
    followPartnerOnTrigger = false;
    removePartner();
}

void findObjectivesSystem::removePartner() {
    getOffFromVehicle();  // or it would stay inside
    crouchWithPartner(false);
    runWithPartner(false);
    partnerFound = false;
    partner = {};
    playerControllerPartner = {};
    AINavMeshManager->removePartner();
}

void findObjectivesSystem::removePartnerAndResume() {
    removePartner();
    checkIfResumeAfterRemovingPartner();
}

void findObjectivesSystem::checkIfResumeAfterRemovingPartner() {
    if (onSpotted) return;  // it returns after the fight
    if (hasPatrol() && !wanderEnabled) resumePatrol();
    else if (returnToPositionWhenPartnerRemoved) returnTo(positionToReturnAfterPartnerRemoved, adjustPlayerRotationAfterPlayerRemoved);
}
