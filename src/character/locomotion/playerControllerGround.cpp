// What the character stands on: flat ground, slopes up and down, steps of stairs.
#include "camera/playerCamera.h"
#include "character/locomotion/playerController.h"
#include "platform/physics/queries.h"
#include "character/locomotion/stairAdherenceSystem.h"
#include "platform/physics/capsuleCollider.h"

void playerController::setOnGroundState(bool state) { playerOnGround = state && !checkOnGroundStatePaused && !checkOnGroundStatePausedFFOrZG; }
void playerController::setCheckOnGrundStatePausedFFOrZGState(bool state) {
    if (!state) checkOnGroundStatePausedFFOrZG = false;
    else if ((zeroGravityModeOn && pauseCheckOnGroundStateZG) || (freeFloatingModeOn && pauseCheckOnGroundStateFF)) checkOnGroundStatePausedFFOrZG = true;
}
void playerController::setStairsValues(float stairsMin, float stairsMax, float stairsAdherence) {
    stairValues_.min = stairsMin;
    stairValues_.max = stairsMax;
    stairValues_.adherence = stairsAdherence;
}
void stairAdherenceSystem::setStairsValuesOnPlayer(ref<playerController> newPlayerController) {
    if (newPlayerController) newPlayerController->setStairsValues(stairsMinValue, stairsMaxValue, stairsGroundAdherence);
}

void playerController::checkOnGround() {
    if (checkOnGroungPaused) { currentSurfaceBelowPlayer = {}; return; }
    if (pauseAllPlayerDownForces) return;
    if (gravityPowerActive || usingJetpack || flyModeActive || swimModeActive) { playerOnGround = false; return; }

    ground_ = {};
    ground_.position = playerTransform->position();
    ground_.up = playerTransform->up();
    if (dot(mainRigidbody->velocity(), ground_.up) >= jumpPower * 0.5f) {  // on the way up nothing holds it
        if (!playerOnGround) lastTimeAir = now();
        return;
    }
    previouslyOnGround_ = std::exchange(playerOnGround, false);
    if ((jump || slowingFall) && isCharacterPulledDown()) mainRigidbody->addForce(currentNormal * (gravityForce * mainRigidbody->mass()));

    hitAngle = 0;
    ground_.above = ground_.position + ground_.up;
    ground_.mainPoint = ground_.position;
    rayHit hit;
    if (probeGround(hit)) stepOnto(hit);
    else currentSurfaceBelowPlayer = {};

    if (playerOnGround && useMaxWalkSurfaceAngle && !stairStepDetected_ && hitAngle > maxWalkSurfaceAngle
        && (!useMaxDistanceToCheckSurfaceAngle || distanceToGround > maxDistanceToCheckSurfaceAngle)) playerOnGround = false;

    if (!playerOnGround) { lastTimeAir = now(); return; }
    searchAdherence();
    if (ground_.adheres) playerTransform->setPosition(moveToward(ground_.position, ground_.target, currentFixedUpdateDeltaTime_ * ground_.adherence));
    checkAutoCrouch();
}

bool playerController::probeGround(rayHit& hit) const {
    const vector3 down = -ground_.up;
    if (useSphereRaycastForGroundDetection) return castSphere(ground_.position + down * sphereCastOffset, sphereCastRadius, down, hit, maxDistanceSphereCast, layer);
    if (useCaspsuleCastForGroundDetection) {
        const vector3 top = ground_.position - down * caspsuleCastOffset, bottom = ground_.position + down * capsuleCastDistance;
        const vector3 along = normalized(top - bottom);
        return castCapsule(top - along * capsuleCastRadius, bottom + along * capsuleCastRadius, capsuleCastRadius, -along, hit, maxDistanceSphereCast, layer);
    }
    return castRay(ground_.above, down, hit, rayDistance, layer);
}
void playerController::stepOnto(const rayHit& hit) {
    hitAngle = angleBetween(currentNormal, hit.normal);
    const bool tooSteepToCatch = isWeightless() && !checkOnGroundStatePausedFFOrZG && !checkOnGroundStatePaused && !previouslyOnGround_
        && useMaxAngleToCheckOnGroundStateZGFF && hitAngle >= maxAngleToChekOnGroundStateZGFF;
    if (!tooSteepToCatch) setOnGroundState(true);
    jump = slowingFall = slowFallExternallyActive = false;
    currentSurfaceBelowPlayer = hit.object;
    currentNumberOfDash_ = 0;
    const bool plainRay = !useSphereRaycastForGroundDetection && !useCaspsuleCastForGroundDetection;
    distanceToGround = hit.distance - (plainRay ? 1 : 0);  // the ray begins one metre above the feet
    ground_.target = ground_.mainPoint = hit.point;
    ground_.mainAngle = hitAngle;
}

/// Where the body is pulled to, and how fast: along a slope, up a step, or simply down.
void playerController::searchAdherence() {
    vector3 input = isOnLockedRelativeMovement() ? lockedCameraMoveInput_ : currentMoveInput;
    if (usedByAI)
        for (float* part : {&input.x, &input.y}) if (std::fabs(*part) > 0.1f) *part = signOf(*part);

    const float length = walkSpeed > 0.5f ? rayDistance - 0.2f : rayDistance;
    rayHit ahead;
    const bool groundAhead = castRay(ground_.above + input * maxRayDistanceRange, -ground_.up, ahead, length, layer);
    const float angleAhead = groundAhead ? angleBetween(currentNormal, ahead.normal) : 0;

    if (angleAhead != 0 || hitAngle != 0) probeSlope(input);
    if (walkSpeed > 0) probeStairs(input, groundAhead, length);
    if (!ground_.slope && !ground_.stairs) {
        ground_.adheres = true;
        ground_.adherence = regularGroundAdherence;
    }
    holdStill();
}

void playerController::probeSlope(vector3& input) {
    vector3 way = playerTransformForward_;
    const bool facesCamera = (isPlayerAiming() && lookInCameraDirectionOnFreeFireActive_) || lookInCameraDirectionActive_;
    if (firstPersonActive) way = input;
    else if (playerCameraManager && playerCameraManager->using2_5ViewActive) { if (isPlayerAiming()) way = input; }
    else if (facesCamera) way = input;
    else if (useTankControls) {
        if (!isPlayerUsingVerticalInput()) input = {};
        way = input;
    }
    rayHit hit;
    if (!castRay(ground_.above + way * maxSlopeRayDistance, -ground_.up, hit, rayDistance + 0.5f, layer)) return;
    ground_.adheres = ground_.slope = true;
    ground_.target = hit.point;
    ground_.slopeUp = heightOf(hit.point) >= heightOf(ground_.mainPoint);
    ground_.slopeDown = !ground_.slopeUp;
    if (hit.body) ground_.adherence = regularGroundAdherence;
    else if (ground_.slopeUp) ground_.adherence = usingAnimator ? slopesGroundAdherenceUp : noAnimatorSlopesGroundAdherenceUp;
    else ground_.adherence = usingAnimator ? slopesGroundAdherenceDown : noAnimatorSlopesGroundAdherenceDown;
}

void playerController::probeStairs(vector3 input, bool groundAhead, float length) {
    const vector3 way = input / walkSpeed, from = ground_.above + way, down = -ground_.up;
    const auto isLevelStep = [this](float angle) { return angle >= minStairInclination && angle <= maxStairInclination; };
    rayHit hit;
    if (castRay(from, down, hit, length, layer)) {
        hitAngle = angleBetween(currentNormal, hit.normal);
        if (checkStairsWithInclination) stairInclinationDetected_ = (stairStepDetected_ && stairInclinationDetected_) || (hitAngle != 0 && isLevelStep(hitAngle));
    }
    const bool candidate = groundAhead && (hitAngle == 0 || stairInclinationDetected_) && (!ground_.slope || ground_.mainAngle == 0 || isLevelStep(ground_.mainAngle));
    if (!candidate) return;
    if (checkForStairAdherenceSystem) readStairValues(from, length);
    const float least = stairValues_.found ? stairValues_.min : stairsMinValue, most = stairValues_.found ? stairValues_.max : stairsMaxValue;

    const vector3 reach = withLengthAtMost(ground_.above + way * maxStairsRayDistance - ground_.position, 1.1f);
    if (!castRay(ground_.position + reach, down, hit, length, layer)) { stairStepDetected_ = false; return; }
    const float height = heightOf(hit.point);
    if (!stairStepDetected_) {
        if (hit.body || height <= 0 || height < least || height > most) return;
        stairStepDetected_ = true;
    }
    ground_.adheres = ground_.stairs = true;
    ground_.target = hit.point;
    ground_.adherence = !usingAnimator ? noAnimatorStairsGroundAdherence : stairValues_.found ? stairValues_.adherence : stairsGroundAdherence;
    if (usingAnimator && walkSpeed < 1) ground_.adherence *= clamp01(walkSpeed + 0.3f);
    if (std::fabs(height) < 0.02f) stairStepDetected_ = false;  // it is climbed
}
void playerController::readStairValues(vector3 from, float length) {
    rayHit hit;
    const ref<sceneObject> surface = castRay(from, -ground_.up, hit, length, layer) ? hit.object : ref<sceneObject>();
    if (surface == stairValues_.surface) return;
    stairValues_.surface = surface;
    stairValues_.found = false;
    if (!surface) return;
    auto stairs = surface->get<stairAdherenceSystem>();
    if (!stairs && currentSurfaceBelowPlayer) stairs = currentSurfaceBelowPlayer->get<stairAdherenceSystem>();
    if (!stairs) return;
    if (stairs->modifyStairsValuesOnPlayer) stairs->setStairsValuesOnPlayer(this);
    stairValues_.found = true;
}

/// Without input, or with little of it, a slope must not carry the character away.
void playerController::holdStill() {
    const bool input = useTankControls ? isPlayerUsingVerticalInput() : isPlayerUsingInput();
    const bool onSlope = ground_.slopeUp || ground_.slopeDown;
    if (input && !(onSlope && hitAngle != 0 && !isPlayerMoving(0.99f))) return;
    ground_.adheres = true;
    if (!input && hitAngle == 0) {
        ground_.adherence = regularGroundAdherence;
        if (stairStepDetected_) ground_.target = ground_.position;
        return;
    }
    rayHit hit;
    const bool close = distanceToGround < 0.05f || castSphere(ground_.above, originalRadius_, -ground_.up, hit, 0.75f, layer);
    if (ground_.slopeUp) ground_.target = close ? ground_.position : ground_.mainPoint;
    else if (ground_.slopeDown && close) { if (!isPlayerMoving(input ? 0.25f : 0.05f)) ground_.target = ground_.position; }
    else if (ground_.slopeDown && !input) ground_.target = ground_.mainPoint;
}

void playerController::checkAutoCrouch() {
    if (!useAutoCrouch || crouching || !autoCrouchRayPosition) return;
    rayHit hit;
    const vector3 from = autoCrouchRayPosition->position();
    if (!castRay(from, playerTransformForward_, hit, raycastDistanceToAutoCrouch, layerToCrouch)
        && castRay(from + secondRaycastOffset, playerTransformForward_, hit, raycastDistanceToAutoCrouch, layerToCrouch)) crouch();
}

void playerController::setHighFrictionMaterial() {
    if (capsule && !std::exchange(highFrictionMaterialActive_, true)) capsule->setMaterial(highFrictionMaterial);
}
void playerController::setZeroFrictionMaterial() {
    if (capsule && std::exchange(highFrictionMaterialActive_, false)) capsule->setMaterial(zeroFrictionMaterial);
}
void playerController::updateFrictionMaterial() {
    if (!playerOnGround) setZeroFrictionMaterial();
    else if (!physicMaterialAssigmentPaused) currentMoveInput == vector3::zero ? setHighFrictionMaterial() : setZeroFrictionMaterial();
}
