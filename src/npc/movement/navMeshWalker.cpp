#include "npc/movement/navMeshWalker.h"
#include "character/locomotion/playerController.h"
#include "platform/graphics/lineDrawer.h"

void navMeshWalker::created() {
    if (!agent) agent = object().get<navigationAgent>();
    if (!playerControllerManager) playerControllerManager = object().get<playerController>();
    originalUseDynamicObstacleDetection = useDynamicObstacleDetection;
}

void navMeshWalker::setCharacterStates(bool attackState, bool followState, bool waitState, bool hideState) {
    attacking = attackState;
    following = followState;
    waiting = waitState;
    hiding = hideState;
}

void navMeshWalker::recalculatePath() {
    if (agent && agent->isEnabled()) agent->setStopped(false);
}

void navMeshWalker::halt() {
    steering.reset();
    currentMovementDirection = AIMoveInput->moveInput = {};
    AIMoveInput->crouchInput = AIMoveInput->jumpInput = false;
    if (playerControllerManager) playerControllerManager->Move(AIMoveInput);
}

bool navMeshWalker::swimsOrFloats() const {
    const playerController& body = *playerControllerManager;
    return body.isSwimModeActive() || (body.isPlayerOnZeroGravityMode() && !body.isPlayerOnGround());
}

void navMeshWalker::expectLanding() {
    lookingPathAfterJump = true;
    leftGround = false;
    jumpedAt.setToNow();
}

bool navMeshWalker::isJumpOver(float timeout) {
    if (!lookingPathAfterJump) return false;
    leftGround |= !onGround;
    return swimsOrFloats() || (onGround && (leftGround || jumpedAt.hasElapsed(timeout)));
}

void navMeshWalker::showPath(color lineColor) {
    if (!showPathRenderer) return hidePath();
    if (!lineRenderer) {
        lineRenderer = world().create("Path", &object())->add<lineDrawer>();
        lineRenderer->setWidth(0.5f);
    }
    lineRenderer->startColor = lineRenderer->endColor = lineColor;
    lineRenderer->setPoints(pathCorners);
    lineRenderer->setEnabled(true);
}

void navMeshWalker::hidePath() {
    if (lineRenderer) lineRenderer->setEnabled(false);
}
