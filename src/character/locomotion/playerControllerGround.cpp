// What the character stands on: flat ground, slopes up and down, steps of stairs.
#include "blocks/ground.h"
#include "camera/playerCamera.h"
#include "character/locomotion/playerController.h"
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
    ground_.currentPlayerPosition = playerTransform->position();
    ground_.currentPlayerUp = playerTransform->up();
    if (dot(mainRigidbody->velocity(), ground_.currentPlayerUp) >= jumpPower * 0.5f) {  // on the way up nothing holds it
        if (!playerOnGround) lastTimeAir = now();
        return;
    }
    previouslyOnGround_ = std::exchange(playerOnGround, false);
    if ((jump || slowingFall) && isCharacterPulledDown()) mainRigidbody->addForce(currentNormal * (gravityForce * mainRigidbody->mass()));

    hitAngle = 0;
    ground_.rayPos = ground_.currentPlayerPosition + ground_.currentPlayerUp;
    ground_.mainHitPoint = ground_.currentPlayerPosition;
    rayHit hit;
    if (probeGround(hit) || isWedged(hit)) stepOnto(hit);
    else currentSurfaceBelowPlayer = {};
    if (distance(ground_.currentPlayerPosition, fallenTo_) > 0.002f) fallenTo_ = ground_.currentPlayerPosition, lastTimeFell_ = now();

    if (playerOnGround && useMaxWalkSurfaceAngle && !stairStepDetected_ && hitAngle > maxWalkSurfaceAngle
        && (!useMaxDistanceToCheckSurfaceAngle || distanceToGround > maxDistanceToCheckSurfaceAngle)) {
        playerOnGround = false;
        keepOff(hit.normal);
    }

    escapeFromCrush();
    if (!playerOnGround) { lastTimeAir = now(); return; }
    searchAdherence();
    if (ground_.adhereToGround) followGround();
    checkAutoCrouch();
}

/// What comes down on the character and presses it into the ground passes through it, and has it on top in the end.
void playerController::escapeFromCrush() {
    const vector3 up = ground_.currentPlayerUp, low = ground_.currentPlayerPosition + up * originalRadius_, high = low + up * (currentHeight - 2 * originalRadius_);
    if (!crushedBy_) {
        if (!playerOnGround || distanceToGround > (hitAngle == 0 ? -0.03f : -0.1f) || !capsule) return;  // uphill the ground is always a little higher
        for (const auto& c : overlapCapsule(low, high, originalRadius_, layer))
            if (!c->isTrigger && c->body() && !isLoose(c->body())) crushedBy_ = c;
        if (crushedBy_) capsule->ignore(crushedBy_);
    } else if (const auto touched = overlapCapsule(low + up * 0.02f, high, originalRadius_, layer); std::find(touched.begin(), touched.end(), crushedBy_) == touched.end()) {
        capsule->ignore(crushedBy_, false);
        crushedBy_ = {};
    }
}

bool playerController::probeGround(rayHit& hit) const {
    const vector3 down = -ground_.currentPlayerUp;
    if (useSphereRaycastForGroundDetection) return findSolid(ground_.currentPlayerPosition + down * sphereCastOffset, sphereCastRadius, down, hit, maxDistanceSphereCast, layer);
    if (useCaspsuleCastForGroundDetection) {
        const vector3 top = ground_.currentPlayerPosition - down * caspsuleCastOffset, bottom = ground_.currentPlayerPosition + down * capsuleCastDistance;
        const vector3 along = normalized(top - bottom);
        return castCapsule(top - along * capsuleCastRadius, bottom + along * capsuleCastRadius, capsuleCastRadius, -along, hit, maxDistanceSphereCast, layer) && !hit.collider->isTrigger;
    }
    const float fall = dot(mainRigidbody->velocity(), down) * currentFixedUpdateDeltaTime_;  // so far in this step
    const float below = std::max(rayDistance - 1, fall);
    if (!findSolid(ground_.rayPos, down, hit, 1 + below, layer)) return false;
    rayHit underside;
    constexpr float low = 0.02f;
    if (hit.distance > 0.6f || !findSolid(ground_.currentPlayerPosition - down * low, -down, underside, 1 - hit.distance - low, layer)) return true;
    if (!findSolid(ground_.currentPlayerPosition - down * 0.1f, down, hit, 0.1f + below, layer)) return false;  // that was a thin roof, pressed on the head
    hit.distance += 0.9f;
    return true;
}
/// In a gap too narrow to fall through, the edges are the ground.
bool playerController::isWedged(rayHit& hit) const {
    if (now() < lastTimeFell_ + 0.15f || !isCharacterPulledDown() || characterRotatingToSurface) return false;
    if (!findSolid(ground_.rayPos, originalRadius_, -ground_.currentPlayerUp, hit, 1.02f - originalRadius_, layer)) return false;
    hit.distance = 1;
    hit.point = ground_.currentPlayerPosition;
    hit.normal = ground_.currentPlayerUp;
    return true;
}
void playerController::stepOnto(const rayHit& hit) {
    hitAngle = slopeOf(hit.normal);
    const bool tooSteepToCatch = isWeightless() && !checkOnGroundStatePausedFFOrZG && !checkOnGroundStatePaused && !previouslyOnGround_
        && useMaxAngleToCheckOnGroundStateZGFF && hitAngle >= maxAngleToChekOnGroundStateZGFF;
    if (!tooSteepToCatch) setOnGroundState(true);
    jump = slowingFall = slowFallExternallyActive = false;
    currentSurfaceBelowPlayer = hit.object;
    currentNumberOfDash_ = 0;
    const bool plainRay = !useSphereRaycastForGroundDetection && !useCaspsuleCastForGroundDetection;
    distanceToGround = hit.distance - (plainRay ? 1 : 0);  // the ray begins one metre above the feet
    ground_.hitPoint = ground_.mainHitPoint = hit.point;
    ground_.mainHitAngle = hitAngle;
}

/// Where the body is pulled to, and how fast: along a slope, up a step, or simply down.
void playerController::searchAdherence() {
    vector3 input = isOnLockedRelativeMovement() ? lockedCameraMoveInput_ : currentMoveInput;
    if (usedByAI)
        for (float* part : {&input.x, &input.y}) if (std::fabs(*part) > 0.1f) *part = signOf(*part);

    rayHit wall;  // who presses against one goes along it
    if (!(input == vector3::zero) && findSolid(ground_.currentPlayerPosition + ground_.currentPlayerUp * (currentHeight * 0.5f), input, wall, 1, layer))
        input = projectOnPlane(input, normalized(projectOnPlane(wall.normal, ground_.currentPlayerUp)));

    const float length = walkSpeed > 0.5f ? rayDistance - 0.2f : rayDistance;
    rayHit ahead;
    const bool groundAhead = findSolid(ground_.rayPos + input * maxRayDistanceRange, -ground_.currentPlayerUp, ahead, length, layer);
    const float angleAhead = groundAhead ? slopeOf(ahead.normal) : 0;
    if (groundAhead && isTooSteep(ahead.normal) && heightOf(ahead.point) > stairsMaxValue) keepOff(ahead.normal);

    if (angleAhead != 0 || hitAngle != 0) probeSlope(input);
    if (walkSpeed > 0 && !(input == vector3::zero)) probeStairs(input, groundAhead, length);
    if (!ground_.slopeFound && !ground_.stairsFound) {
        ground_.adhereToGround = true;
        ground_.currentGroundAdherence = regularGroundAdherence;
    }
    holdStill();
}

bool playerController::isTooSteep(vector3 surfaceNormal) const { return useMaxWalkSurfaceAngle && slopeOf(surfaceNormal) > maxWalkSurfaceAngle; }
/// What nobody can stand on is a wall, or the character would run against it and hop.
void playerController::keepOff(vector3 surfaceNormal) {
    const vector3 out = normalized(projectOnPlane(surfaceNormal, ground_.currentPlayerUp));
    for (vector3* way : {&currentMoveInput, &currentVelocity}) *way -= out * std::min(dot(*way, out), 0.f);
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
    if (!findSolid(ground_.rayPos + way * maxSlopeRayDistance, -ground_.currentPlayerUp, hit, rayDistance + 0.5f, layer) || isTooSteep(hit.normal)) return;
    ground_.adhereToGround = ground_.slopeFound = true;
    ground_.hitPoint = hit.point;
    ground_.movingOnSlopeUp = heightOf(hit.point) >= heightOf(ground_.mainHitPoint);
    ground_.movingOnSlopeDown = !ground_.movingOnSlopeUp;
    if (isLoose(hit.body)) ground_.currentGroundAdherence = regularGroundAdherence;
    else if (ground_.movingOnSlopeUp) ground_.currentGroundAdherence = usingAnimator ? slopesGroundAdherenceUp : noAnimatorSlopesGroundAdherenceUp;
    else ground_.currentGroundAdherence = usingAnimator ? slopesGroundAdherenceDown : noAnimatorSlopesGroundAdherenceDown;
}

void playerController::probeStairs(vector3 input, bool groundAhead, float length) {
    const vector3 way = input / walkSpeed, from = ground_.rayPos + way, down = -ground_.currentPlayerUp;
    const auto isLevelStep = [this](float angle) { return angle >= minStairInclination && angle <= maxStairInclination; };
    rayHit hit;
    if (findSolid(from, down, hit, length, layer)) {
        hitAngle = slopeOf(hit.normal);
        if (checkStairsWithInclination) stairInclinationDetected_ = (stairStepDetected_ && stairInclinationDetected_) || (hitAngle != 0 && isLevelStep(hitAngle));
    }
    const bool candidate = groundAhead && (hitAngle == 0 || stairInclinationDetected_) && (!ground_.slopeFound || ground_.mainHitAngle == 0 || isLevelStep(ground_.mainHitAngle));
    if (!candidate) return;
    if (checkForStairAdherenceSystem) readStairValues(from, length);
    const float least = stairValues_.found ? stairValues_.min : stairsMinValue, most = stairValues_.found ? stairValues_.max : stairsMaxValue;

    const vector3 reach = withLengthAtMost(ground_.rayPos + way * maxStairsRayDistance - ground_.currentPlayerPosition, 1.1f);
    if (!findSolid(ground_.currentPlayerPosition + reach, down, hit, length, layer)) { stairStepDetected_ = false; return; }
    if (isTooSteep(hit.normal)) { stairStepDetected_ = false; return; }
    const float height = heightOf(hit.point);
    if (!stairStepDetected_) {
        if (isLoose(hit.body) || height <= 0 || height < least || height > most) return;
        stairStepDetected_ = true;
    }
    ground_.adhereToGround = ground_.stairsFound = true;
    ground_.hitPoint = hit.point;
    ground_.currentGroundAdherence = !usingAnimator ? noAnimatorStairsGroundAdherence : stairValues_.found ? stairValues_.adherence : stairsGroundAdherence;
    if (usingAnimator && walkSpeed < 1) ground_.currentGroundAdherence *= clamp01(walkSpeed + 0.3f);
    if (std::fabs(height) < 0.02f) stairStepDetected_ = false;  // it is climbed
}
void playerController::readStairValues(vector3 from, float length) {
    rayHit hit;
    const ref<sceneObject> surface = findSolid(from, -ground_.currentPlayerUp, hit, length, layer) ? hit.object : ref<sceneObject>();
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
    const bool onSlope = ground_.movingOnSlopeUp || ground_.movingOnSlopeDown;
    if (input && !(onSlope && hitAngle != 0 && length(currentMoveInput) < 0.99f * walkSpeed)) return;
    ground_.adhereToGround = true;
    const bool level = hitAngle == 0;
    if (!input && level) ground_.currentGroundAdherence = regularGroundAdherence;
    if (!input && level && !stairStepDetected_) return;

    // Where the round end of the capsule rests: on a slope a little above the point below it, half on a step between the two heights.
    rayHit hit;
    const bool close = findSolid(ground_.rayPos, originalRadius_, -ground_.currentPlayerUp, hit, level ? 1 : 0.75f, layer);
    vector3 rest = close ? ground_.rayPos - ground_.currentPlayerUp * (hit.distance + originalRadius_ - 0.005f) : ground_.mainHitPoint;
    if (std::abs(dot(ground_.currentPlayerPosition - rest, ground_.currentPlayerUp)) < 0.005f) rest = ground_.currentPlayerPosition;  // touching, it would be pushed down the slope
    if (!input && level) ground_.hitPoint = rest;
    else if (ground_.movingOnSlopeUp) ground_.hitPoint = rest;
    else if (ground_.movingOnSlopeDown && close) { if (!isPlayerMoving(input ? 0.25f : 0.05f)) ground_.hitPoint = rest; }
    else if (ground_.movingOnSlopeDown && !input) ground_.hitPoint = ground_.mainHitPoint;
}

/// Lifts or lowers the body to where it will stand after this step. The pull leads to a point ahead, but only the walk
/// brings the body there: it must not run uphill or upstairs faster than on the level.
void playerController::followGround() {
    const vector3 up = ground_.currentPlayerUp, pull = ground_.hitPoint - ground_.currentPlayerPosition, ahead = projectOnPlane(pull, up);
    const float far = length(ahead), most = currentFixedUpdateDeltaTime_ * ground_.currentGroundAdherence;
    float height = dot(pull, up);
    if (far > 0.01f) {
        float speed = dot(mainRigidbody->velocity(), ahead) / far;
        if (ground_.stairsFound) speed = 2 * std::max(speed, 1.f);  // the foot must be over the edge before the body comes to it
        height *= clamp01(speed * currentFixedUpdateDeltaTime_ / far);
    }
    height = clamp(height, -most, most);
    playerTransform->setPosition(ground_.currentPlayerPosition + up * height);
    distanceToGround += height;
}
float playerController::slopeOf(vector3 normal) const {
    const float angle = angleBetween(currentNormal, normal);
    return angle < 1 ? 0 : angle;
}

void playerController::checkAutoCrouch() {
    if (!useAutoCrouch || crouching || !autoCrouchRayPosition) return;
    rayHit hit;
    const vector3 from = autoCrouchRayPosition->position();
    if (!findSolid(from, playerTransformForward_, hit, raycastDistanceToAutoCrouch, layerToCrouch)
        && findSolid(from + secondRaycastOffset, playerTransformForward_, hit, raycastDistanceToAutoCrouch, layerToCrouch)) crouch();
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
