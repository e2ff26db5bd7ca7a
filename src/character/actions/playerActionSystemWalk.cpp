// Walking to where an action begins, and away from it when its animation is over.
#include "blocks/ground.h"
#include "camera/playerCamera.h"
#include "character/actions/playerActionSystem.h"
#include "character/locomotion/playerControllerHeld.h"
#include "npc/movement/AINavMesh.h"
#include "npc/movement/playerNavMeshSystem.h"

using held = playerController::held;

/// Players and NPCs have different movers, which take the same calls; some characters have none.
template <class Function>
static void withMover(const playerActionSystem& actions, Function function) {
    if (actions.usingAINavmesh) function(*actions.mainAINavmesh);
    else if (actions.mainPlayerNavMeshSystem) function(*actions.mainPlayerNavMeshSystem);
}

void playerActionSystem::setPlayerWalkState(bool playAnimationAtEnd) {
    stopNavigation();
    setState(playAnimationAtEnd ? phase::walkingAway : phase::walkingThere);
    stopStepAnimation();  // the legs walk
    mainPlayerController->hold({held::movement, held::capsule, held::solidBody, held::gravity, held::groundCheck, held::friction,
                                       held::inMovingAction, held::rootMotion, held::inAction},
            this, false);
    startNavigation();
    playerWalkRoutine = setPlayerWalkStateRoutine(playAnimationAtEnd);
}

void playerActionSystem::stopSetPlayerWalkState() {
    playerWalkRoutine.stop();
    stopNavigation();
    if (walkingToDirectionActive) setState(actionActive ? phase::stepEnded : phase::offered);
}

routine playerActionSystem::setPlayerWalkStateRoutine(bool playAnimationAtEnd) {
    constexpr double stuckTimeout = 5;
    constexpr float nearDistance = 2, minProgress = 0.5f;
    const auto step = currentActionInfo;
    bool following = bool(walk.actionStep), switchOnPending = true, switchOffPending = true;
    vector3 lastPosition = playerTransform->position();
    timestamp lastProgress;
    lastProgress.setToNow();
    while (following && step->playerWalkTarget) {
        co_await seconds(0.6);  // the mover finds its way first
        const vector3 position = playerTransform->position();
        if (step->playerWalkTarget) currentDistanceToTarget = distance(step->playerWalkTarget->position(), position);
        bool& isSwitchPending = currentDistanceToTarget < nearDistance ? switchOffPending : switchOnPending;
        const bool switchesDetection = std::exchange(isSwitchPending, false) && step->activateDynamicObstacleDetection;
        withMover(*this, [&](auto& mover) {
            if (switchesDetection) mover.useDynamicObstacleDetection = currentDistanceToTarget >= nearDistance;
            currentWalkDirection = mover.currentMovementDirection;
            following = mover.followingTarget;
        });
        if (distance(position, lastPosition) > minProgress) lastPosition = position, lastProgress.setToNow();
        if (following && lastProgress.hasElapsed(stuckTimeout)) {
            if (!playAnimationAtEnd) {
                stopAllActions();
                co_return;
            }
            break;
        }
    }
    co_await nextFrame();
    finishWalk(playAnimationAtEnd);
}

void playerActionSystem::startNavigation() {
    const auto& step = currentActionInfo;
    const auto& target = step->playerWalkTarget;
    if (!target || (!usingAINavmesh && !mainPlayerNavMeshSystem)) return;
    if (step->useRaycastToAdjustTargetTransform) snapToGround(*target, playerTransform->up(), step->layerForRaycast);
    walk = {.actionStep = step, .strafingWasFree = !mainPlayerController->isHeld(held::strafing)};
    mainPlayerController->hold(held::strafing, this);

    const bool isFirstWalk = !std::exchange(navmeshUsedOnAction, true);
    if (usingAINavmesh) {
        if (isFirstWalk) navmeshPreviouslyActive = !savedState.hasPausedAI && !mainAINavmesh->navMeshPaused;
        mainAINavmesh->pauseAI(false);
        mainAINavmesh->setTarget(target);
        mainAINavmesh->setTargetType(false, true);
    } else {
        auto& mover = *mainPlayerNavMeshSystem;
        if (isFirstWalk) navmeshPreviouslyActive = mover.playerNavMeshEnabled;
        mover.setShowCursorPausedState(true);
        mover.setUsingPlayerNavmeshExternallyState(true);
        mover.setPlayerNavMeshEnabledState(true);
        mover.checkRaycastPositionWithVector3(target->position());
    }
    if (mainPlayerCamera) mainPlayerCamera->setPlayerNavMeshEnabledState(false);  // the view stays the player's
    withMover(*this, [&](auto& mover) {
        mover.enableCustomNavMeshSpeed(step->maxWalkSpeed);
        mover.enableCustomMinDistance(usingAINavmesh ? 0.22f : 0.09f);
    });
}

void playerActionSystem::stopNavigation() {
    const auto lastWalk = std::exchange(walk, {});
    if (!lastWalk.actionStep) return;
    if (lastWalk.strafingWasFree && !lastWalk.actionStep->pauseStrafeState) mainPlayerController->letGo(held::strafing, this);
    withMover(*this, [&](auto& mover) {
        if (lastWalk.actionStep->activateDynamicObstacleDetection) mover.setOriginalUseDynamicObstacleDetection();
        mover.disableCustomNavMeshSpeed();
        mover.disableCustomMinDistance();
    });
    if (usingAINavmesh) {
        mainAINavmesh->removeTarget();
        mainAINavmesh->pauseAI(true);
    } else {
        mainPlayerNavMeshSystem->setPlayerNavMeshEnabledState(false);
        mainPlayerNavMeshSystem->setUsingPlayerNavmeshExternallyState(false);
        mainPlayerNavMeshSystem->setShowCursorPausedState(false);
    }
}

/// Clicks on the ground lead a player again, and its own mind an NPC, if they
/// did before. A view that he has come into meanwhile decides for itself.
void playerActionSystem::restoreNavigation() {
    if (!std::exchange(navmeshUsedOnAction, false)) return;
    bool wasActive = std::exchange(navmeshPreviouslyActive, false);
    if (!usingAINavmesh && mainPlayerCamera && mainPlayerCamera->playerNavMeshManager) wasActive = mainPlayerCamera->isPointAndClickView();
    if (!wasActive) return;
    if (!usingAINavmesh) mainPlayerNavMeshSystem->setPlayerNavMeshEnabledState(true);
    else if (!mainPlayerController->isPlayerDead()) mainAINavmesh->pauseAI(false);
}

void playerActionSystem::finishWalk(bool walkedAway) {
    stopNavigation();
    mainPlayerController->hold(held::movement, this);
    walkedAway ? endAction() : activateAnimation();
}
