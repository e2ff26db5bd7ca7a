// Taking hold of a ledge, or with a key of any wall.
#include "abilities/powers/otherPowers.h"
#include "blocks/easedMove.h"
#include "blocks/ground.h"
#include "camera/headBob.h"
#include "camera/playerCamera.h"
#include "character/gravity/parentAssignedSystem.h"
#include "character/locomotion/playerControllerHeld.h"
#include "character/traversal/climbLedgeSystem.h"
#include "devices/core/usingDevicesSystem.h"
#include "platform/animation/animator.h"
#include "platform/physics/collider.h"
#include "weapons/manager/playerWeaponsManager.h"

using held = playerController::held;

void climbLedgeSystem::activateGrabLedge() { grab(phase::hanging); }

void climbLedgeSystem::inputGrabSurface() {
    if (grabbingSurface) return resumePlayer();
    if (!canGrabAnySurfaceOnAir || !canGrabAnySurfaceOnAirActive || climbLedgeActionPaused) return;
    if (playerControllerManager->playerOnGround || !isFreeToGrab()) return;
    if (usingDevicesManager && usingDevicesManager->hasDeviceToUse()) return;
    if (useGrabSurfaceAmountLimit && ++currentGrabSurfaceAmount > grabSurfaceAmountLimit) return;
    rayHit hit;
    const float reach = climbLedgeRayForwardDistance * reachingSize();
    if (!findWall(hit, climbLedgeRayPosition->position(), climbLedgeRayPosition->forward(), reach)) return;
    surfaceFoundNormal = hit.normal;
    grab(phase::holdingWall);
}

void climbLedgeSystem::grab(phase next) {
    setState(next);
    stopHangFromLedge();
    setPlayerPauseState();
    const vector3 up = playerTransform->up();
    playerTargetRotation = rotation::looking(projectOnPlane(-surfaceFoundNormal, up), up);
    findHold(next == phase::holdingWall ? 1 : 100);
    rayHit floor;
    if (findFloorAtFeet(holdLedgeZone->position(), floor)) holdLedgeZone->setPosition(floor.point);  // the feet reach the floor
    if (next == phase::hanging) placeTopMarker();
    if (heldSurface) parentToLedge();
    adjustHoldOnLedge();
    lastTimeHoldOnEdge.setToNow();
    holsterIfWanted();
    checkEventOnLedgeGrabbed();
}

void climbLedgeSystem::setPlayerPauseState() {
    playerController& c = *playerControllerManager;
    c.hold({held::movement, held::gravity, held::groundCheck, held::solidBody, held::headTracking, held::headBob, held::footsteps,
                   held::cameraZoom, held::inAction},
            this);
    c.setPlayerOnGroundAnimatorStateOnOverrideOnGround(true);
    c.setPlayerVelocityToZero();
    c.setCurrentVelocityValue({});
    c.stopShakeCamera();
    mainRigidbody->setKinematic(true);
    if (headBobManager) {
        headBobManager->stopAllHeadbobMovements();
        headBobManager->stopBobTransform();
    }
    if (!animator || c.isPlayerOnFirstPerson()) return;
    animator->setBool(actionActiveAnimatorID, true);
    animator->setBool("Holding Wall", grabbingSurface);
    animator->crossFade(holdOnLedgeActionName, 0.1f);
}

/// Up the wall, as far as it goes; to the edge itself, or the feet would hang higher or lower from one leap to the next.
void climbLedgeSystem::findHold(int maxSteps) {
    heldSurface = {};
    const float size = playerTransform->worldScale().y,
                maxDistance = std::max(climbLedgeRayForwardDistance, climbLedgeRayDownDistance) * size;
    const vector3 up = playerTransform->up();
    vector3 from = climbLedgeRayPosition->position();
    float wallDistance = maxDistance;
    rayHit hit;
    // Step halving: 5 cm at a time; each miss goes back and on half as far, until the step is below 5 mm.
    for (float step = 0.05f; maxSteps > 0 && step > 0.005f; --maxSteps) {
        // A top that rises behind the edge, or a step that stands on it, is no part of the wall.
        if (findWall(hit, from, playerTargetRotation * vector3::forward, std::min(maxDistance, wallDistance + 0.12f))
                && dot(hit.normal, up) < 0.7f) {
            wallDistance = hit.distance;
            heldSurface = hit.collider;
            holdLedgeZone->setPose(hit.point + up * 0.055f + playerTargetRotation * holdOnLedgeOffset * size, playerTargetRotation);
        } else {
            from -= up * step;
            step /= 2;
        }
        from += up * step;
    }
}

/// Where he will stand: just behind the edge, or where the search found the top if the steps miss a thin fence.
void climbLedgeSystem::placeTopMarker() {
    vector3 top = climbLedgZone->position();
    const vector3 down = -climbLedgeRayDownPosition->up();
    vector3 from = climbLedgeRayPosition->position() + playerTransform->up() * 0.4f;
    rayHit hit;
    for (int i = 0; i < 100; ++i, from += playerTargetRotation * vector3::forward * 0.05f) {
        if (!findSolid(from, down, hit, climbLedgeRayDownDistance, layerMaskToCheck)) continue;
        top = hit.point;
        break;
    }
    const vector3 offset = playerControllerManager->isPlayerOnFirstPerson() ? climdLedgeTargetPositionOffsetFirstPerson
                                                                            : climbLedgeTargetPositionOffsetThirdPerson;
    climbLedgZone->setPose(top + playerTargetRotation * offset, playerTargetRotation);
}

/// Any ledge may move: the markers are kept relative to it.
void climbLedgeSystem::anchorMarkers(sceneObject& surface) {
    const auto assigned = surface.get<parentAssignedSystem>();
    transform& carrier = assigned ? assigned->getAssignedParent()->transform : surface.transform;
    ledgeAnchor = {&carrier, {}, carrier.pointToLocal(holdLedgeZone->position()), carrier.pointToLocal(climbLedgZone->position()),
            inverse(carrier.rotation()) * holdLedgeZone->rotation()};
}

/// Body and camera move with it.
void climbLedgeSystem::parentToLedge() {
    anchorMarkers(heldSurface->object());
    // a platform takes him back by itself
    const bool comesFromPlatform = playerControllerManager->isMovingOnPlatformActive();
    previousParent = playerControllerManager->isPlayerSetAsChildOfParent() && !comesFromPlatform ? playerTransform->parent() : nullptr;
    playerControllerManager->setMovingOnPlatformActiveState(false);
    playerControllerManager->setPlayerAndCameraParent(ledgeAnchor.carrier);
    ledgeAnchor.playerParent = playerTransform->parent();
    isParentedToLedge = true;
}

void climbLedgeSystem::updateMarkers() {
    playerTargetRotation = ledgeAnchor.carrier->rotation() * ledgeAnchor.holdRotation;
    holdLedgeZone->setPose(ledgeAnchor.carrier->pointToWorld(ledgeAnchor.holdPosition), playerTargetRotation);
    climbLedgZone->setPose(ledgeAnchor.carrier->pointToWorld(ledgeAnchor.topPosition), playerTargetRotation);
}

void climbLedgeSystem::holsterIfWanted() {
    carryingWeaponsPreviously =
            keepWeaponsOnLedgeDetected && weaponsManager && (weaponsManager->isUsingWeapons() || weaponsManager->changingWeapon);
    if (carryingWeaponsPreviously) weaponsManager->checkIfKeepSingleOrDualWeapon();
    if (powersManager && powersManager->isAimingPower()) powersManager->deactivateAimMode();
}

bool climbLedgeSystem::isLedgeLost() const {
    return !heldSurface || !heldSurface->isEnabled() || !heldSurface->object().isActiveInScene() || isDynamic(heldSurface->body());
}

bool climbLedgeSystem::findFloorAtFeet(vector3 feet, rayHit& floor) const {
    return findSolid(feet + playerTransform->up(), -playerTransform->up(), floor, 1, layerMaskToCheck);
}

bool climbLedgeSystem::hasReachedGround() const {
    rayHit floor;
    return currentState != phase::climbingUp && findFloorAtFeet(playerTransform->position(), floor) && floor.distance < 0.9f;
}

void climbLedgeSystem::adjustHoldOnLedge() { holdOnLedgeRoutine = adjustHoldOnLedgeRoutine(); }

void climbLedgeSystem::stopAdjustHoldOnLedgeRoutine() { holdOnLedgeRoutine.stop(); }

routine climbLedgeSystem::adjustHoldOnLedgeRoutine() {
    const rotation startRotation = playerTransform->rotation();
    // Who looks away from the wall would see nothing but his head, and "forward" would let go.
    const bool turnsView = mainPlayerCamera && !playerControllerManager->isPlayerOnFirstPerson()
            && (previouslyMovingTowardSurfaceToHang
                    || dot(mainPlayerCamera->playerCameraTransform->forward(), playerTargetRotation * vector3::forward) < 0);
    float turnFraction = 0;
    for (easedMove ease =
                    easedMove::atSpeed(distance(playerTransform->position(), holdLedgeZone->position()), adjustToHoldOnLedgePositionSpeed);
            !ease.isOverdue();) {
        turnFraction = std::min(turnFraction + frameTime() * adjustToHoldOnLedgeRotationSpeed, 1.f);
        playerTransform->setPose(lerp(playerTransform->position(), holdLedgeZone->position(), ease.nextLerpFactor()),
                slerp(startRotation, playerTargetRotation, turnFraction));
        if (turnsView) mainPlayerCamera->lookInPlayerDirection(10, true, true);
        co_await nextFrame();
    }
}

void climbLedgeSystem::MatchTarget(vector3 matchPosition, rotation matchRotation, matchedPart avatarTarget, vector3 positionWeightMask,
        float rotationWeightMask, float normalizedStartTime, float normalizedEndTime) {
    animator->matchTarget({matchPosition, matchRotation, avatarTarget, positionWeightMask, rotationWeightMask, normalizedStartTime,
            normalizedEndTime});
}

void climbLedgeSystem::checkEventOnLedgeGrabbed() {
    if (useEvents) eventOnLedgeGrabbed();
}

void climbLedgeSystem::checkEventOnLedgeLose() {
    if (useEvents) eventOnLedgeLose();
}

void climbLedgeSystem::checkEventOnLedgeClimbed() {
    if (useEvents) eventOnLedgeClimbed();
}

void climbLedgeSystem::checkEventOnStartLedgeClimb() {
    if (useEvents) eventOnStartLedgeClimb();
}

void climbLedgeSystem::checkEventOnLedgeJump() {
    if (useEvents) eventOnLedgeJump();
}
