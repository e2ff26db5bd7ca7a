// Into the water, out of it, and what it stands or floats on there.
#include "character/traversal/swimSystem.h"
#include "character/ik/headTrack.h"
#include "character/locomotion/playerControllerHeld.h"
#include "platform/physics/queries.h"

void swimSystem::logDebug(const std::string& text) const {
    if (showDebugPrint) logInformation(text, this);
}

void swimSystem::setPhase(phase next) {
    swimSystemActive = next != phase::outside;
    walkingOnWater = next == phase::wading;
    overridingMovementToSurfaceActive = next == phase::rising;
    currentlyOnSurface = next == phase::surface;
    currentlyDiving = next == phase::diving;
    mainPlayerController->enableOrDisableSwimMode(isBehaviorActive());
}

void swimSystem::enterWater(ref<transform> surface) {
    waterSurfaces.push_back(surface);
    setSwimZoneTransform(surface);
    if (isBodyFree()) setSwimSystemActivestate(true);
}

void swimSystem::leaveWater(ref<transform> surface) {
    if (const auto it = std::find(waterSurfaces.begin(), waterSurfaces.end(), surface); it != waterSurfaces.end()) waterSurfaces.erase(it);
    setSwimZoneTransform(waterSurfaces.empty() ? ref<transform>() : waterSurfaces.back());
    if (waterSurfaces.empty()) setSwimSystemActivestate(false);
}

bool swimSystem::isBodyFree() const {
    const playerController& c = *mainPlayerController;
    const bool isFit = !c.isDead && c.canRagdollMove && !c.driving;
    const bool isBusy = c.ladderFound || c.wallRunningActive || c.gravityPowerActive || c.isHeld(playerController::held::gravity);
    return isFit && !isBusy;
}

/// Whoever takes the body ends the swim; the water around takes it back.
void swimSystem::step() {
    updateCameraBelowWater();
    const bool maySwim = currentSwimZoneTransform && isBodyFree();
    if (swimSystemActive && !maySwim) return setSwimSystemActivestate(false);
    if (swimSystemActive || !maySwim) return;
    const auto& other = mainPlayerController->currentExternalControllerBehavior;
    if (!other || !other->isBehaviorActive()) setSwimSystemActivestate(true);
}

void swimSystem::setSwimSystemActivestate(bool state) {
    if (state == swimSystemActive || (state && !swimSystemEnabled)) return;
    if (!state) {
        enableOrDisableSwimState(phase::outside);
        if (mainPlayerController->currentExternalControllerBehavior == this) mainPlayerController->setExternalControllerBehavior({});
        return;
    }
    mainPlayerController->setExternalControllerBehavior(this);
    setPhase(phase::wading);
    lastTimeWalkingOnWaterActive.clear();
    if (!isGroundBelow(groundDetectionRaycastDistance)) enableOrDisableSwimState(chooseSwimPhase(false));
}

bool swimSystem::isGroundBelow(float length) const {
    const vector3 up = playerTransform->up();
    rayHit ground;
    return findSolid(playerTransform->position() + up * 0.05f, -up, ground, length, layerForGroundDetection);
}

/// Dwarfs swim as deep as others: there the waters begin.
float swimSystem::sizeInWater() const { return std::max(playerTransform->worldScale().y, 1.f); }

float swimSystem::distanceToSurface() const {
    if (!currentSwimZoneTransform) return 0;
    return std::fabs(dot(currentSwimZoneTransform->position() - playerTransform->position(), playerTransform->up())) / sizeInWater();
}

swimSystem::phase swimSystem::chooseSwimPhase(bool walkedIn) {
    brakesAfterEntry = false;
    if (walkedIn) {
        logDebug("entering on water while walking");
        return phase::surface;
    }
    const float verticalVelocity = dot(mainRigidbody->velocity(), playerTransform->up()), verticalSpeed = std::fabs(verticalVelocity),
                depth = distanceToSurface();
    if (setInitialStateOnSurfaceOnEnterWater && useMaxSpeedToMoveToSurfaceOnSwimEnabled) {
        if (verticalSpeed < minSpeedToSetSwimOnSurfaceState) {
            logDebug("starting on suface " + toText(verticalVelocity));
            brakesAfterEntry = true;
            return phase::surface;
        }
        if (verticalSpeed < maxSpeedToMoveToSurfaceOnSwimEnabled && depth < 5) {
            logDebug("return to surface");
            return phase::rising;
        }
    }
    if (verticalSpeed <= maxSpeedToMoveToSurfaceOnSwimEnabled && depth <= 3) return phase::surface;
    logDebug("setting diving state");
    return phase::diving;
}

void swimSystem::enableOrDisableSwimState(phase next) {
    const bool swims = next > phase::wading;
    (swims ? eventBeforeActivatingSwimSystem : eventBeforeDeactivatingSwimSystem)();
    playerController& c = *mainPlayerController;
    stopVerticalAndTurbo();
    setPhase(next);
    c.stopShakeCamera();
    c.setTurnAndForwardAnimatorValuesPausedState(false);
    if (swims) {
        c.setCurrentAirIDValue(swimID);
        lastTimeSwimActive.setToNow();
    } else if (c.currentAirID == swimID) c.setCurrentAirIDValue(regularID);
    if (next == phase::rising || (next == phase::diving && isUpPressed)) enableOrDisableVerticalMovementUp(true);
    if (mainHeadTrack) mainHeadTrack->setSmoothHeadTrackDisableState(swimSystemActive);
    updateCurrentStateIDValue();
    notifyDiveChange();
    (swimSystemActive ? eventOnStateEnabled : eventOnStateDisabled)();
    if (currentlyOnSurface && isDownPressed) inputMoveDown(true);
}

void swimSystem::setDivingState(bool state) {
    if (!isBehaviorActive()) return;
    setPhase(state ? phase::diving : phase::surface);
    updateCurrentStateIDValue();
    notifyDiveChange();
}

void swimSystem::notifyDiveChange() {
    if (std::exchange(wasDiving, currentlyDiving) != currentlyDiving && useEventsOnDiveStateChange)
        (currentlyDiving ? eventOnStartDive : eventOnEndDive)();
}

void swimSystem::updateControllerBehavior() {
    if (!swimSystemActive || !currentSwimZoneTransform) return;
    currentDistanceToSurface = distanceToSurface();
    if (walkingOnWater) updateWading();
    else {
        updateSwimActiveState();
        checkIfGroundDetectedOnSwimActiveState();
    }
}

/// Who has just stood up may lose the ground for a moment.
void swimSystem::updateWading() {
    const bool floats = !mainPlayerController->playerOnGround && lastTimeWalkingOnWaterActive.hasElapsed(1);
    if (floats || currentDistanceToSurface > maxDistanceToWalkOnWater) enableOrDisableSwimState(chooseSwimPhase(!floats));
}

void swimSystem::checkIfGroundDetectedOnSwimActiveState() {
    if (currentDistanceToSurface >= maxDistanceToWalkOnWater || !isGroundBelow(groundDetectionRaycastDistanceOnWater)) return;
    lastTimeWalkingOnWaterActive.setToNow();
    enableOrDisableSwimState(phase::wading);
}

/// Who lies limp or dead in the water no longer swims, but still sees it. A camera that hangs elsewhere than on the player's rig
/// isn't in it. One just above the surface counts as below: it sees through it already.
void swimSystem::updateCameraBelowWater() {
    constexpr float margin = 0.1f;
    if (!useEventOnCameraUnderwaterEffect || !mainCameraTransform) return;
    const playerController& c = *mainPlayerController;
    if (currentSwimZoneTransform || (!c.isDead && c.canRagdollMove)) cameraWaterSurface = currentSwimZoneTransform;
    setCameraBelowWater(cameraWaterSurface && mainCameraTransform->isSameOrBelow(playerCameraTransform)
            && dot(mainCameraTransform->position() - cameraWaterSurface->position(), playerTransform->up()) < margin);
}

void swimSystem::setCameraBelowWater(bool below) {
    if (std::exchange(cameraBelowWater, below) != below) (below ? eventOnCameraUnderWaterStart : eventOnCameraUnderWaterEnd)();
}
