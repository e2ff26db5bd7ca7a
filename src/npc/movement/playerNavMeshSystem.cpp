// Its lifecycle, and the point-and-click mode.
#include "npc/movement/playerNavMeshSystem.h"
#include "camera/playerCamera.h"
#include "character/locomotion/playerController.h"
#include "damage/applyDamage.h"
#include "ui/menuPause.h"

void playerNavMeshSystem::created() {
    navMeshWalker::created();
    AIMoveInput->AIEnableInputMovementOnStrafe = true;  // or who aims would go where he looks
    if (!transformToFollow) transformToFollow = &world().create("Transform To Follow (Nav Mesh)", &object())->transform;
    if (transformToFollow->isSameOrBelow(&object().transform)) transformToFollow->setFollowsParent(false);  // or it would run ahead
    transformToFollow->object().setActive(false);
    updateAgentEnabled();
}

void playerNavMeshSystem::frame() {
    if (!playerControllerManager || !(playerNavMeshEnabled || suspended)) return;
    if (applyDamage::checkIfDead(&object())) return suspend();
    if (std::exchange(suspended, false)) enableIfPointAndClick();
    if (!playerNavMeshEnabled) return;
    if (isBehindMenu()) return halt();
    if (!usingPlayerNavmeshExternally) handlePointerInput();
    if (navMeshPaused) return dropPath();
    onGround = playerControllerManager->isPlayerOnGround();
    if (isJumpOver(crossingDuration)) jumpEnded();
    if (checkingToResumeNavmesh) {
        if (onGround || swimsOrFloats()) recalculatePath(), checkingToResumeNavmesh = false;
        return;
    }
    const bool isInterrupted = playerControllerManager->isPlayerAiming() || playerControllerManager->isPlayerDead();  // also knocked over
    if (isInterrupted && !usingPlayerNavmeshExternally) removeTarget();
    if (lookingPathAfterJump) return updateCrossing();
    if (targetToReach && agent && agent->isEnabled()) return swimsOrFloats() ? swim() : walk();
    turnView(object().transform.forward());
    moveNavMesh({}, false);
    dropPath();
}

/// Actions continue behind menus, and so does walking to them.
bool playerNavMeshSystem::isBehindMenu() const {
    return playerControllerManager->isGamePaused() || (playerControllerManager->isPlayerMenuActive() && !usingPlayerNavmeshExternally);
}

void playerNavMeshSystem::dropPath() {
    if (std::exchange(followingTarget, false) && agent) agent->resetPath();
    tracker.reset();
    hidePath();
}

void playerNavMeshSystem::suspend() {
    if (!playerNavMeshEnabled) return;
    usingPlayerNavmeshExternally = false;
    setPlayerNavMeshEnabledState(false);
    suspended = true;
}

void playerNavMeshSystem::switchedOff() {
    if (!world().isClearing()) suspend();
    if (pauseManager) pauseManager->letGoAll(this);
}

// The mode

void playerNavMeshSystem::setPlayerNavMeshEnabledState(bool state) {
    enablePlayerNavmeshWithoutPointAndClick(state);
    transformToFollow->object().setActive(state);
    if (!pauseManager) return;
    pauseManager->usingPointAndClickState(state);
    if (!state) pauseManager->letGo(menuPause::held::cursor, this);
    else if (!showCursorPaused) pauseManager->hold(menuPause::held::cursor, this);
}

void playerNavMeshSystem::enableIfPointAndClick() {
    if (playerCameraManager && playerCameraManager->isPointAndClickView()) setPlayerNavMeshEnabledState(true);
}

void playerNavMeshSystem::endUsingPlayerNavmeshExternally() {
    usingPlayerNavmeshExternally = false;
    setPlayerNavMeshEnabledState(false);
    if (!suspended) enableIfPointAndClick();
}

void playerNavMeshSystem::enablePlayerNavmeshWithoutPointAndClick(bool state) {
    playerNavMeshEnabled = state;
    if (!state) {
        removeTarget();
        setHovered({});
        if (!usingPlayerNavmeshExternally) disablePanelInfo();
        halt();
        dropPath();
        lookingPathAfterJump = false;
    }
    updateAgentEnabled();
    if (playerControllerManager) playerControllerManager->setPlayerNavMeshEnabledState(state);
    if (playerCameraManager) playerCameraManager->setPlayerNavMeshEnabledState(state);
}

void playerNavMeshSystem::pauseAI(bool state) {
    navMeshPaused = state;
    if (state) halt();
    checkingToResumeNavmesh = !state;  // once it stands
    updateAgentEnabled();
    !state&& followingTarget ? showPath(c) : hidePath();
}

/// Enabled in the mode, unless paused.
void playerNavMeshSystem::updateAgentEnabled() {
    if (agent) agent->setEnabled(playerNavMeshEnabled && !navMeshPaused);
}

void playerNavMeshSystem::setTargetType(bool isFriendly, bool isObject, bool isSurface) {
    targetIsFriendly = isFriendly;
    targetIsObject = isObject;
    targetIsSurface = isSurface;
    if (isFriendly) setCharacterStates(false, false, false, false);
}

void playerNavMeshSystem::removeTarget() {
    targetToReach = {};
    followingTarget = targetSelected = targetIsFriendly = targetIsObject = targetIsSurface = false;
    canUseTargetParticles = true;
    if (particlesInTransformToFollow) particlesInTransformToFollow->setActive(false);
    hidePath();
}
