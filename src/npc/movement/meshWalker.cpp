#include "npc/movement/meshWalker.h"
#include "character/locomotion/playerController.h"
#include "platform/graphics/lineDrawer.h"

void meshWalker::created() {
    if (!agent) agent = object().get<navigationAgent>();
    if (!playerControllerManager) playerControllerManager = object().get<playerController>();
    originalUseDynamicObstacleDetection = useDynamicObstacleDetection;
}
void meshWalker::setCharacterStates(bool attackState, bool followState, bool waitState, bool hideState) {
    attacking = attackState;
    following = followState;
    waiting = waitState;
    hiding = hideState;
}
void meshWalker::recalculatePath() { if (agent && agent->isEnabled()) agent->setStopped(false); }
void meshWalker::halt() {
    steering.forget();
    currentMovementDirection = AIMoveInput->moveInput = {};
    AIMoveInput->crouchInput = AIMoveInput->jumpInput = false;
    if (playerControllerManager) playerControllerManager->Move(AIMoveInput);
}

void meshWalker::beginJump() {
    lookingPathAfterJump = true;
    hasFlown = false;
    jumped.set();
}
bool meshWalker::hasLanded(float longest) {
    if (!lookingPathAfterJump) return false;
    hasFlown |= !onGround;
    return onGround && (hasFlown || jumped.isOver(longest));
}

void meshWalker::showPath(color look) {
    if (!showPathRenderer) return hidePath();
    if (!lineRenderer) {
        lineRenderer = world().create("Path", &object())->add<lineDrawer>();
        lineRenderer->setWidth(0.5f);
    }
    lineRenderer->startColor = lineRenderer->endColor = look;
    lineRenderer->setPoints(pathCorners);
    lineRenderer->setEnabled(true);
}
void meshWalker::hidePath() { if (lineRenderer) lineRenderer->setEnabled(false); }
