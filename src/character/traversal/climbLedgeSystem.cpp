// Who may hang, and looking for a ledge in the air.
#include "character/traversal/climbLedgeSystem.h"
#include "blocks/ground.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerController.h"
#include "character/traversal/ledgeZoneSystem.h"
#include "melee/grab/grabObjects.h"
#include "platform/animation/animator.h"
#include "platform/ui/uiRect.h"

void climbLedgeSystem::setState(phase next) {
    currentState = next;
    climbingLedge = next == phase::hanging || next == phase::climbingUp;
    grabbingSurface = next == phase::holdingWall;
    activateClimbAction = canStartToClimbLedge = next == phase::climbingUp;
}

void climbLedgeSystem::start() {
    if (!playerTransform) playerTransform = &object().transform;
    actionActiveAnimatorID = animatorId(actionActiveAnimatorName);
    actionIDAnimatorID = animatorId(actionIDAnimatorName);
    originalClimbLedgeRayForwardDistance = climbLedgeRayForwardDistance;
    originalClimbLedgeRayDownDistance = climbLedgeRayDownDistance;
    originalOnlyHangFromLedgeIfPlayerIsNotMovingValue = onlyHangFromLedgeIfPlayerIsNotMoving;
    if (hangFromLedgeIconRectTransform) originalDeviceIconPosition = hangFromLedgeIconRectTransform->anchoredPosition;
    for (const ref<transform>& mark : {holdLedgeZone, climbLedgZone}) mark->setFollowsParent(false);
}

/// In steps, since a fast fall passes an edge between two frames.
void climbLedgeSystem::step() {
    if (!isFreeToGrab()) return;
    const playerController& c = *playerControllerManager;
    const bool hasJustLanded = c.isMoving && now() < c.lastTimeGround + 0.1f;
    // a low edge is above the hands only as a jump begins and ends
    if (!c.playerOnGround || c.jumpInput || hasJustLanded) tryGrabLedge();
    if (!isAttached() && !climbLedgeActionPaused) updateWalkToEdge();
}

void climbLedgeSystem::frame() {
    canUseClimbLedge = canHang();
    if (isAttached() && (!canUseClimbLedge || isLedgeLost() || hasReachedGround())) resumePlayer();
    if (ledgeAnchor.carrier) updateMarkers();
    if (!std::exchange(groundChecked, playerControllerManager->playerOnGround) && groundChecked) currentGrabSurfaceAmount = 0;

    if (climbingLedge) updateOnLedge();
    else if (!isFreeToGrab() || climbLedgeActionPaused) stopHangFromLedge();
    else if (movingTowardSurfaceToHang) turnThirdPersonView();
    else if (surfaceToHangOnGroundFound) handleEdgeInput();
    else if (groundChecked) findEdgeToHangFrom();
}

bool climbLedgeSystem::canHang() const {
    const playerController& c = *playerControllerManager;
    const bool isFit = !c.isDead && c.canRagdollMove && !c.driving && !c.isSphereModeActive();
    const bool isTurning = c.characterRotatingToSurface || (gravityManager && gravityManager->isPlayerSearchingGravitySurface());
    return isFit && !isTurning && !c.isPlayerOnFFOrZeroGravityModeOn();
}

bool climbLedgeSystem::isFreeToGrab() const {
    const playerController& c = *playerControllerManager;
    // his hands are full
    if (const auto grabber = object().get<grabObjects>(); grabber && grabber->isIKSystemEnabledOnCurrentGrabbedObject()) return false;
    const bool isOn = climbLedgeActive && !avoidPlayerGrabLedge && canUseClimbLedge;
    const bool isBusy = c.pauseAllPlayerDownForces || c.wallRunningActive || c.ignoreExternalActionsActiveState || c.actionActive;
    const bool swimsOrFlies = c.swimModeActive || c.flyModeActive;  // an act leads out of the water; every roof would catch a flier
    return isOn && !isAttached() && !isBusy && !swimsOrFlies;
}

/// A dwarf would fall past the edge that he steps off if he reached less far than others.
float climbLedgeSystem::reachingSize() const { return std::max(playerTransform->worldScale().y, 1.f); }

void climbLedgeSystem::tryGrabLedge() {
    if (!lastTimeLedgeChecked.hasElapsed(0.6)) return;
    if (onlyGrabLedgeIfMovingForward && !previouslyMovingTowardSurfaceToHang && playerControllerManager->isPlayerMoving(0)) return;
    const vector3 from = climbLedgeRayPosition->position(), up = playerTransform->up();
    const float size = reachingSize(), forwardReach = climbLedgeRayForwardDistance * size;
    vector3 direction = climbLedgeRayPosition->forward(), topProbe = climbLedgeRayDownPosition->position();
    rayHit hit;
    bool isWallAhead = findWall(hit, from, direction, forwardReach);
    if (const vector3 inputDirection = normalized(projectOnPlane(playerControllerManager->moveInput, up));
            !isWallAhead && !(inputDirection == vector3::zero) && dot(inputDirection, direction) < 0.98f) {
        direction = inputDirection;  // who ran along the wall still faces along it
        topProbe = playerTransform->position() + rotation::looking(direction, up) * playerTransform->pointToLocal(topProbe);
        isWallAhead = findWall(hit, from, direction, forwardReach);
    }
    if (!isWallAhead) {
        previousSurfaceFound = {};
        stopGrabLedge = false;
        return;
    }
    if (!checkLedgeZone(hit.object)) return;
    surfaceFoundNormal = hit.normal;
    const vector3 sideOffset = cross(up, direction) * (0.15f * size);
    if (!findWall(hit, from + sideOffset, direction, forwardReach) && !findWall(hit, from - sideOffset, direction, forwardReach))
        return;                                               // a pole
    const layerMask walls = layersCalled("Can Be Stood On");  // also those from which nobody can hang, as a house's
    // the wall goes on
    if (findSolid(from + climbLedgeRayPosition->up() * (0.3f * size), direction, hit, forwardReach, walls)) return;
    if (ledgeZoneFound) topProbe += playerTransform->directionToWorld(checkDownRaycastOffset);
    if (!findSolid(topProbe, -climbLedgeRayDownPosition->up(), hit, climbLedgeRayDownDistance * size, layerMaskToCheck)) return;
    // a tent, the side of a ball: nobody could stand there
    if (angleBetween(hit.normal, up) > playerControllerManager->maxWalkSurfaceAngle) return;
    const vector3 top = hit.point;
    if (findSolid(from, up, hit, std::max(dot(top - from, up), 0.f) + 0.1f, walls)) return;  // nobody climbs through a ceiling
    climbLedgZone->setPosition(top);
    activateGrabLedge();
}

bool climbLedgeSystem::findWall(rayHit& hit, vector3 from, vector3 direction, float length) const {
    return findSolid(from, direction, hit, length, layerMaskToCheck) && !isDynamic(hit.body);
}

/// A surface's ledge zone, if any, says what may be done there.
bool climbLedgeSystem::checkLedgeZone(const ref<sceneObject>& surface) {
    if (!checkLedgeZoneDetectedByRaycast) return true;
    if (!(std::exchange(previousSurfaceFound, surface) == surface)) {
        const auto zone = surface->get<ledgeZoneSystem>();
        stopGrabLedge = zone && zone->avoidPlayerGrabLedge;
        canClimbCurrentLedgeZone = !zone || zone->ledgeZoneCanBeClimbed;
        canCheckForHangFromLedgeOnGround = !zone || zone->canCheckForHangFromLedgeOnGround;
    }
    return !stopGrabLedge;
}

void climbLedgeSystem::setNewRaycastDistance(float newRayForwardDistance, float newRayDownDistance, vector3 newDownRaycastOffset) {
    if (!checkForLedgeZonesActive) return;
    if (newRayForwardDistance > 0) climbLedgeRayForwardDistance = newRayForwardDistance;
    if (newRayDownDistance > 0) climbLedgeRayDownDistance = newRayDownDistance;
    checkDownRaycastOffset = newDownRaycastOffset;
}

void climbLedgeSystem::setOriginalRaycastDistance() {
    setNewRaycastDistance(originalClimbLedgeRayForwardDistance, originalClimbLedgeRayDownDistance, {});
}

void climbLedgeSystem::disableExternalControllerState() {
    resumePlayer();
    stopHangFromLedge();
}

void climbLedgeSystem::switchedOff() { disableExternalControllerState(); }
