// The fast run: when it starts and ends, what it shows, and how it leads up walls.
#include "abilities/powers/otherPowers.h"
#include "blocks/ground.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerController.h"
#include "platform/graphics/renderer.h"
#include "platform/graphics/trailDrawer.h"

void otherPowers::checkIfCanRun() {
    if (!playerControllerManager) return;
    const playerController& controller = *playerControllerManager;
    const bool isOnFeet = controller.playerOnGround || controller.wallRunningActive,
               isChangingGravity = controller.gravityManager && controller.gravityManager->searchingSurface;
    const bool canStart =
            !(controller.currentMoveInput == vector3::zero) && !controller.gravityPowerActive && isOnFeet && !isChangingGravity;
    if ((!canStart && !running) || !controller.playerCanRunNow()) return;
    if ((controller.crouching && !settings.runOnCrouchEnabled) || wallWalk) return;
    buttonTimer += frameTime();
    if (!running) {
        run();
        lastTimeRun = buttonTimer;
        if (gravityManager) normalOrig = gravityManager->getCurrentRotatingNormal();
    }
    if (!wallWalkEnabled || buttonTimer <= 0.5f || !gravityManager || gravityManager->circumnavigableSurfaceFound) return;
    wallWalk = true;
    gravityManager->stopRotateToSurfaceRoutine();
}

void otherPowers::run() {
    if (wallWalkEnabled) setRunEffects(true);
    lastTimeMoving = now();
    running = true;
    playerControllerManager->setRunnningState(true);
}

void otherPowers::checkIfStopRun() {
    if (running && (buttonTimer > 0.5f || buttonTimer - lastTimeRun > 0.12f)) stopRun();
}

/// Only while running: `setRunnningState` affects stamina.
void otherPowers::stopRun() {
    if (!running) return;
    setRunEffects(false);
    if (std::exchange(wallWalk, false) && gravityManager) {
        if (!stopGravityAdherenceWhenStopRun) gravityManager->changeColor(!gravityManager->isUsingRegularGravity());
        else if (!(gravityManager->getCurrentRotatingNormal() == normalOrig)) rotateGravityTo(normalOrig);
        if (stopGravityAdherenceWhenStopRun && playerControllerManager) playerControllerManager->setCurrentNormalCharacter(normalOrig);
    }
    running = checkRunGravity = false;
    lastTimeRun = buttonTimer = 0;  // however it ended: the next tap is a tap again
    if (playerControllerManager) playerControllerManager->setRunnningState(false);
}

/// Standing still ends the run.
void otherPowers::endIdleRun() {
    if (!running || !playerControllerManager) return;
    const playerController& controller = *playerControllerManager;
    if (controller.currentMoveInput == vector3::zero && now() > lastTimeMoving + 0.26f) return stopRun();
    lastTimeMoving = controller.isPlayerMoving(0.05f) || controller.isPlayerUsingInput() ? now() : 0;
}

// Up walls

void otherPowers::rotateGravityTo(vector3 normal) {
    gravityManager->stopRotateToSurfaceWithOutParentRoutine();
    gravityManager->checkRotateToSurface(normal, 2);
    if (playerControllerManager) playerControllerManager->setCurrentNormalCharacter(normal);
}

/// What the feet can't walk up by themselves: stairs and ramps recede from the knees up.
bool otherPowers::findWallAhead(rayHit& wall) const {
    constexpr float reach = 2, kneeToMiddle = 0.6f;
    const ref<transform> ownTransform = &object().transform;
    const vector3 center = ownTransform->position() + ownTransform->up();
    if (!findSolid(center, ownTransform->forward(), wall, reach, settings.layer, {ownTransform}) || isDynamic(wall.body)) return false;
    rayHit knee;
    if (!playerControllerManager
            || !findSolid(center - ownTransform->up() * kneeToMiddle, ownTransform->forward(), knee, reach, settings.layer, {ownTransform}))
        return true;
    // The slope of the line through both points that were hit.
    return std::atan2(kneeToMiddle, wall.distance - knee.distance) * radiansToDegrees > playerControllerManager->maxWalkSurfaceAngle;
}

/// Where the wall ends, gravity turns back. He takes no other wall before
/// he has stood on the ground: in the air he would only meet the same one.
void otherPowers::updateWallWalk() {
    if (!gravityManager) return;
    const transform& ownTransform = object().transform;
    const bool hasOriginalGravity = gravityManager->getCurrentRotatingNormal() == normalOrig;
    if (checkRunGravity) {
        checkRunGravity =
                !hasOriginalGravity || gravityManager->rotating || (playerControllerManager && !playerControllerManager->playerOnGround);
        return;
    }
    rayHit wall, below;
    if (findWallAhead(wall) && !(wall.normal == gravityManager->getCurrentRotatingNormal())) {
        gravityManager->checkRotateToSurfaceWithoutParent(wall.normal, wallWalkRotationSpeed);
        if (playerControllerManager) playerControllerManager->setCurrentNormalCharacter(wall.normal);
    }
    if (hasOriginalGravity
            || findSolid(ownTransform.position() + ownTransform.up(), -ownTransform.up(), below, 5, settings.layer, {&object().transform}))
        return;
    checkRunGravity = true;
    gravityManager->checkRotateToSurfaceWithoutParent(normalOrig, wallWalkRotationSpeed);  // about his feet, which are level with the top
    if (playerControllerManager) playerControllerManager->setCurrentNormalCharacter(normalOrig);
}

void otherPowers::leaveWall() {
    if (!std::exchange(wallWalk, false) || !gravityManager) return;
    checkRunGravity = false;
    if (gravityManager->getCurrentRotatingNormal() == normalOrig && !gravityManager->isCharacterRotatingToSurface()) return;
    const auto zone = gravityManager->getCurrentSetGravityManager();
    gravityManager->setNormal(normalOrig);
    gravityManager->setCurrentSetGravityManager(zone);
    gravityManager->gravityPowerActive = !gravityManager->isUsingRegularGravity();
}

// What one sees of it

void otherPowers::setRunEffects(bool state) {
    if (settings.trailsActive && state && !firstPersonActive) {
        for (const auto& trail : trails)
            if (trail) {
                trail->time = 1;
                trail->setEnabled(true);
            }
        trailTimer = -1;
    } else if (settings.trailsActive && !state && !trails.empty()) trailTimer = 2;
    if (!settings.changePlayerMaterialsOnWallRun || !playerRenderer || !settings.runMat || state == showsRunMaterials) return;
    showsRunMaterials = state;
    if (state) {
        auxMats = playerRenderer->materials;
        playerRenderer->setMaterials(std::vector(playerRenderer->partCount(), settings.runMat));
    } else playerRenderer->setMaterials(std::exchange(auxMats, {}));
}

void otherPowers::fadeTrails() {
    if (trailTimer <= 0) return;
    trailTimer -= frameTime();
    for (const auto& trail : trails)
        if (trail) {
            trail->time = std::max(trail->time - frameTime(), 0.f);
            if (trailTimer <= 0) trail->setEnabled(false);
        }
    if (trailTimer <= 0) trailTimer = -1;
}
