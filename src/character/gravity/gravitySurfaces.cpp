// Walking around spheres and over edges, and riding what moves.
#include "blocks/ground.h"
#include "character/gravity/gravitySystem.h"
#include "character/gravity/setGravity.h"
#include "character/locomotion/playerController.h"
#include "input/playerInputManager.h"
#include "platform/physics/collider.h"

void gravitySystem::setCircumnavigateSurfaceState(bool state) {
    circumnavigateCurrentSurfaceActive = state;
    if (state) return;
    circumnavigableSurfaceFound = recalculatingSurface = false;
    if (fatherDetected) removeParent();
}

bool gravitySystem::walksOverEdgeTo(const sceneObject& beyondEdge) const {
    return recalculatingSurface && checkSurfaceBelowLedge && beyondEdge.hasTag(tagForCircumnavigate);
}

/// Up follows the surface underfoot, and with the probes what lies ahead and over the edge.
void gravitySystem::alignToFollowedSurface() {
    const bool isCarried = playerControllerManager->playerSetAsChildOfParent || playerControllerManager->driving;
    if (powerActivated || searchingSurface || rotating || isCarried) return;
    const bool isAirborneOnPlanet =
            !onGround && circumnavigateCurrentSurfaceActive && currentSetGravityManager && currentSetGravityManager->useCenterPoint;
    if (!isAirborneOnPlanet && !recalculatingSurface) return;  // who leaps off a rock on a planet goes round it, too
    rayHit found;
    float turnSpeed = circumnavigateRotationSpeed;
    const bool hasLeftSurface = !isAirborneOnPlanet && !circumnavigableSurfaceFound && !fatherDetected,
               isSurfaceFound = !hasLeftSurface && findSurfaceToFollow(found, turnSpeed);
    if (hasLeftSurface && angleBetween(playerTransform->up(), surfaceNormal) < 0.5f) {  // ends the turn that the surface began
        recalculatingSurface = false;
        return alignAndEndTurn(surfaceNormal);
    }
    if (!isSurfaceFound && fatherDetected) removeParent();
    if (isSurfaceFound && found.object->hasTag(tagForCircumnavigate) && !isDynamic(found.body)) surfaceNormal = found.normal;
    // past it, or over what stands on it
    else if (isAirborneOnPlanet) surfaceNormal = -currentSetGravityManager->getGravityDirection(playerTransform->position());
    else if (isSurfaceFound && found.object->hasTag(tagForMovingObjects) && !isDynamic(found.body)) {
        surfaceNormal = found.normal;
        if (!fatherDetected) addParent(found.object);
    }
    if ((!zeroGravityModeOn && !freeFloatingModeOn) || onGround) {
        const float t = turnSpeed * frameTime();
        const vector3 previousNormal = currentNormal;
        currentNormal = normalized(useLerpRotation ? lerp(currentNormal, surfaceNormal, t) : slerp(currentNormal, surfaceNormal, t));
        for (const auto& turned : {playerTransform, playerCameraTransform}) {
            if (!turned) continue;
            const rotation from = turned->rotation(), to = alignedToNormal(currentNormal, *turned);
            turned->setRotation(useLerpRotation ? lerp(from, to, t) : slerp(from, to, t));
        }
        currentRotatingNormal = currentNormal;
        // jumps as high and far as on flat ground: nobody runs off into space
        if (isAirborneOnPlanet) mainRigidbody->setVelocity(rotation::between(previousNormal, currentNormal) * mainRigidbody->velocity());
    }
    playerControllerManager->setCurrentNormalCharacter(currentNormal);
}

bool gravitySystem::findSurfaceToFollow(rayHit& found, float& turnSpeed) {
    const vector3 up = playerTransform->up(), feet = playerTransform->position() + up * 0.1f;
    const float maxDistance = onGround || freeFloatingModeOn || zeroGravityModeOn ? 0.5f : 10;
    bool isFound = findSolid(feet, -up, found, maxDistance, layer);

    if ((checkSurfaceBelowLedge || checkSurfaceInFront) && gravityAdherenceRaycastParent) {
        vector3 ahead = feet;  // who stands is probed right below: ahead, he would lean over an edge and back for ever
        if (playerControllerManager->isPlayerMoving(0.1f)) ahead += playerTransform->forward() * 0.2f;
        float angle = 0;
        if (playerControllerManager->isLookingInCameraDirection()) {
            const vector2 axes = playerInput ? playerInput->getPlayerRawMovementAxis() : vector2{};
            const vector3 direction = playerTransform->forward() * axes.y + playerTransform->right() * axes.x;
            ahead = feet + direction * 0.2f;
            if (!(axes == vector2{})) angle = signedAngle(playerTransform->forward(), direction, up);
        }
        gravityAdherenceRaycastParent->setLocalEulerAngles({0, angle, 0});
        rayHit unusedHit, beyond;
        const bool atEdge = checkSurfaceBelowLedge && surfaceBelowRaycastTransform && !findSolid(ahead, -up, unusedHit, 1, layer);
        if (atEdge
                && findSolid(surfaceBelowRaycastTransform->position(), surfaceBelowRaycastTransform->forward(), beyond,
                        surfaceBelowLedgeRaycastDistance, layer)
                && !findSolid(beyond.point, beyond.normal, unusedHit, playerControllerManager->currentHeight,
                        layer)) {  // or he would stick there, leaning
            found = beyond;
            isFound = true;
            turnSpeed = belowLedgeRotationSpeed;
        }
    }
    if (checkSurfaceInFront && findSurfaceInFront(found)) {
        isFound = true;
        turnSpeed = surfaceInFrontRotationSpeed;
    }
    return isFound;
}

/// The edge of a lift that he walks up to is no wall that becomes his floor.
bool gravitySystem::findSurfaceInFront(rayHit& found) const {
    rayHit front;
    if (!surfaceInFrontRaycastTransform
            || !findSolid(surfaceInFrontRaycastTransform->position(), surfaceInFrontRaycastTransform->forward(), front,
                    surfaceInFrontRaycastDistance, layer))
        return false;
    if (front.body && front.object->hasTag(tagForMovingObjects)) return false;
    found = front;
    return true;
}

/// Last in each frame: what he stands on, and whether it carries him.
void gravitySystem::updateSurfaceAndCarrier() {
    const bool hasCustomGravity = gravityPowerActive;
    auto &surface = currentSurfaceBelowPlayer, &previous = previousSurfaceBelowPlayer;
    const auto isPartOfCarrier = [&](const ref<sceneObject>& o) {
        return fatherDetected && o->transform.isSameOrBelow(&fatherDetected->transform);
    };

    const bool circumnavigates = circumnavigateCurrentSurfaceActive || (zeroGravityModeOn && checkCircumnavigateSurfaceOnZeroGravity);
    if ((hasCustomGravity || circumnavigates) && !powerActivated) {
        surface = playerControllerManager->currentSurfaceBelowPlayer;
        if (!surface) {
            previous = {};
            if (rotating) circumnavigableSurfaceFound = false;
            return;
        }
        circumnavigableSurfaceFound = surface->hasTag(tagForCircumnavigate);
        rayHit front;
        if (!circumnavigableSurfaceFound && checkSurfaceInFront && findSurfaceInFront(front)) {
            surface = front.object;
            circumnavigableSurfaceFound = surface->hasTag(tagForCircumnavigate);
        }
        // a lift, say, carries him already: what he stands on takes over when it lets go
        if (playerControllerManager->playerSetAsChildOfParent) previous = {};
        else if (surface->hasTag(tagForMovingObjects)) {
            if (!(surface == previous)) addParent(previous = surface);
        } else if (fatherDetected && !isPartOfCarrier(surface)) removeParent();
        recalculatingSurface |= circumnavigableSurfaceFound || fatherDetected;
        return;
    }

    if (rotating) circumnavigableSurfaceFound = false;
    if (hasCustomGravity || !checkSurfaceBelowOnRegularState || zeroGravityModeOn || playerControllerManager->playerSetAsChildOfParent) {
        surface = previous = {};
        return;
    }
    surface = playerControllerManager->currentSurfaceBelowPlayer;
    if (!surface) {
        previous = {};
        if (fatherDetected && lastTimeParentFound.hasElapsed(timeToSetNullParentOnAir)) removeParent();
    } else if (surface->hasTag(tagForMovingObjects)) {
        recalculatingSurface = false;  // it only carries him
        if (surface == previous) return;
        addParent(previous = surface);
        lastTimeParentFound.setToNow();
    } else if (fatherDetected && !isPartOfCarrier(surface)) removeParent();
}
