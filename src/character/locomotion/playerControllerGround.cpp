// What the character stands on: flat ground, slopes up and down, steps of stairs.
#include "blocks/ground.h"
#include "camera/playerCamera.h"
#include "character/locomotion/findFloor.h"
#include "character/locomotion/playerControllerHeld.h"
#include "character/locomotion/stairAdherenceSystem.h"
#include "damage/applyDamage.h"
#include "platform/physics/capsuleCollider.h"

bool findFloor(const playerController& his, vector3 from, float radius, vector3 way, rayHit& hit, float length, layerMask layers) {
    for (float passed = 0; passed < length; passed = hit.distance + 0.001f) {
        const vector3 start = from + way * passed;
        if (!(radius > 0 ? findSolid(start, radius, way, hit, length - passed, layers) : findSolid(start, way, hit, length - passed, layers))) return false;
        hit.distance += passed;
        if (his.isCharacterUsedByAI() || !isLoose(hit.body) || !applyDamage::isCharacterInRagdollState(hit.object)) return true;
    }
    return false;
}
static bool findFloor(const playerController& his, vector3 from, float radius, vector3 way, rayHit& hit, float length) { return findFloor(his, from, radius, way, hit, length, his.layer); }
static bool findFloor(const playerController& his, vector3 from, vector3 way, rayHit& hit, float length) { return findFloor(his, from, 0, way, hit, length); }
/// Whoever walks over a crack in the floor has one of its sides before him and the other behind, or to his left and right.
static bool findBesideCrack(const playerController& his, vector3 from, rayHit& hit) {
    const transform& body = *his.playerTransform;
    rayHit other;
    for (const vector3 aside : {body.forward() * 0.12f, body.right() * 0.12f}) {
        if (!findFloor(his, from - aside, -body.up(), other, 1.05f) || !findFloor(his, from + aside, -body.up(), hit, 1.05f)) continue;
        hit.distance -= 1;
        return true;
    }
    return false;
}

void playerController::setOnGroundState(bool state) { playerOnGround = state && !checkOnGroundStatePaused && !checkOnGroundStatePausedFFOrZG; }
void playerController::setCheckOnGrundStatePausedFFOrZGState(bool state) {
    if (!state) checkOnGroundStatePausedFFOrZG = false;
    else if ((zeroGravityModeOn && pauseCheckOnGroundStateZG) || (freeFloatingModeOn && pauseCheckOnGroundStateFF)) checkOnGroundStatePausedFFOrZG = true;
}
void playerController::setStairsValues(float stairsMin, float stairsMax, float stairsAdherence) {
    stairValues.min = stairsMin;
    stairValues.max = stairsMax;
    stairValues.adherence = stairsAdherence;
}
void stairAdherenceSystem::setStairsValuesOnPlayer(ref<playerController> newPlayerController) {
    if (newPlayerController) newPlayerController->setStairsValues(stairsMinValue, stairsMaxValue, stairsGroundAdherence);
}

void playerController::checkOnGround() {
    if (checkOnGroungPaused || isHeld(held::groundCheck)) { currentSurfaceBelowPlayer = {}; return; }
    if (pauseAllPlayerDownForces) return;
    ground = {};
    ground.currentPlayerPosition = playerTransform->position();
    ground.currentPlayerUp = playerTransform->up();
    if (gravityPowerActive || usingJetpack || flyModeActive || swimModeActive) {
        playerOnGround = false;
        currentSurfaceBelowPlayer = {};        // or what he took off from would hold him up
        return escapeFromCrush();
    }

    if (dot(mainRigidbody->velocity(), ground.currentPlayerUp) >= jumpPower * 0.5f) {  // on the way up nothing holds it
        if (!playerOnGround) lastTimeAir = now();
        return;
    }
    previouslyOnGround = std::exchange(playerOnGround, false);
    if ((jump || slowingFall) && isCharacterPulledDown()) mainRigidbody->addForce(currentNormal * (getGravityForce() * paceOf(*this) * paceOf(*this)), forceMode::acceleration);

    hitAngle = 0;
    ground.rayPos = ground.currentPlayerPosition + ground.currentPlayerUp;
    ground.mainHitPoint = ground.currentPlayerPosition;
    rayHit hit;
    if (probeGround(hit) || findBesideCrack(*this, ground.rayPos, hit) || isWedged(hit)) stepOnto(hit);
    else currentSurfaceBelowPlayer = {};
    if (distance(ground.currentPlayerPosition, fallenTo) > 0.002f) fallenTo = ground.currentPlayerPosition, lastTimeFell.set();

    const bool isTooSteep = useMaxWalkSurfaceAngle && hitAngle > maxWalkSurfaceAngle;
    const bool isFarEnough = !useMaxDistanceToCheckSurfaceAngle || distanceToGround > maxDistanceToCheckSurfaceAngle;
    if (playerOnGround && !stairStepDetected && isTooSteep && isFarEnough) {
        playerOnGround = false;
        keepOff(hit.normal);
    }

    escapeFromCrush();
    if (!playerOnGround) { lastTimeAir = now(); return; }
    searchAdherence();
    if (ground.adhereToGround) followGround();
    checkAutoCrouch();
}

/// What comes down on the character and presses it into the ground passes through it, and has it on top in the end.
void playerController::escapeFromCrush() {
    const vector3 up = ground.currentPlayerUp, low = ground.currentPlayerPosition + up * originalRadius, high = low + up * (currentHeight - 2 * originalRadius);
    const auto passThrough = [this](bool state) { for (const auto& part : object().allBelow<collider>(true)) part->ignore(crushedBy, state); };  // in flight others than the capsule are solid
    if (!crushedBy) {
        rayHit floor;
        const float depth = playerOnGround ? -distanceToGround : findSolid(ground.currentPlayerPosition + up, -up, floor, 1, layer) ? 1 - floor.distance : 0;
        if (depth < (hitAngle == 0 ? 0.03f : 0.1f)) return;   // uphill the ground is always a little higher
        for (const auto& c : overlapCapsule(low, high, originalRadius, layer))
            if (!c->isTrigger && c->body() && !isLoose(c->body())) crushedBy = c;
        if (crushedBy) passThrough(true);
    } else if (const auto touched = overlapCapsule(low + up * 0.02f, high, originalRadius, layer); !contains(touched, crushedBy)) {
        passThrough(false);
        crushedBy = {};
    }
}

/// What lies below, and how far from the feet.
bool playerController::probeGround(rayHit& hit) const {
    const vector3 down = -ground.currentPlayerUp;
    if (useSphereRaycastForGroundDetection) {
        if (!findFloor(*this, ground.currentPlayerPosition + down * sphereCastOffset, sphereCastRadius, down, hit, maxDistanceSphereCast)) return false;
        hit.distance += sphereCastOffset + sphereCastRadius;
        return true;
    }
    if (useCaspsuleCastForGroundDetection) {
        const vector3 top = ground.currentPlayerPosition - down * caspsuleCastOffset, bottom = ground.currentPlayerPosition + down * capsuleCastDistance;
        const vector3 along = normalized(top - bottom);
        if (!findSolid(top - along * capsuleCastRadius, bottom + along * capsuleCastRadius, capsuleCastRadius, -along, hit, maxDistanceSphereCast, layer)) return false;
        hit.distance += capsuleCastDistance;
        return true;
    }
    const float fall = dot(mainRigidbody->velocity(), down) * currentFixedUpdateDeltaTime;  // so far in this step
    const float below = std::max(rayDistance - 1, fall);
    if (!findFloor(*this, ground.rayPos, down, hit, 1 + below)) return false;
    hit.distance -= 1;
    rayHit underside;
    constexpr float low = 0.02f;
    if (hit.distance > -0.4f || !findFloor(*this, ground.currentPlayerPosition - down * low, -down, underside, -hit.distance - low)) return true;
    if (!findFloor(*this, ground.currentPlayerPosition - down * 0.1f, down, hit, 0.1f + below)) return false;  // that was a thin roof, pressed on the head
    hit.distance -= 0.1f;
    return true;
}
/// In a gap too narrow to fall through, the edges are the ground.
bool playerController::isWedged(rayHit& hit) const {
    if (!lastTimeFell.isOver(0.15) || !isCharacterPulledDown() || characterRotatingToSurface) return false;
    if (!findFloor(*this, ground.rayPos, originalRadius, -ground.currentPlayerUp, hit, 1.02f - originalRadius)) return false;
    hit.distance = 0;
    hit.point = ground.currentPlayerPosition;
    hit.normal = ground.currentPlayerUp;
    return true;
}
void playerController::stepOnto(const rayHit& hit) {
    hitAngle = slopeOf(hit.normal);
    const bool hasJustLanded = !checkOnGroundStatePausedFFOrZG && !checkOnGroundStatePaused && !previouslyOnGround;
    const bool isTooSteep = useMaxAngleToCheckOnGroundStateZGFF && hitAngle >= maxAngleToChekOnGroundStateZGFF;
    const bool tooSteepToCatch = isWeightless() && hasJustLanded && isTooSteep;
    if (!tooSteepToCatch) setOnGroundState(true);
    jump = slowingFall = slowFallExternallyActive = false;
    currentSurfaceBelowPlayer = hit.object;
    currentNumberOfDash = 0;
    distanceToGround = hit.distance;
    ground.hitPoint = ground.mainHitPoint = hit.point;
    ground.mainHitAngle = hitAngle;
}

/// Where the body is pulled to, and how fast: along a slope, up a step, or simply down.
void playerController::searchAdherence() {
    vector3 input = isOnLockedRelativeMovement() ? lockedCameraMoveInput : currentMoveInput;
    if (usedByAI)
        for (float* part : {&input.x, &input.y}) if (std::fabs(*part) > 0.1f) *part = signOf(*part);

    rayHit wall;  // who presses against one goes along it; what is lower is climbed, crouching too
    if (!(input == vector3::zero) && findSolid(ground.currentPlayerPosition + ground.currentPlayerUp * (originalHeight * 0.5f), input, wall, 1, layer))
        input = projectOnPlane(input, normalized(projectOnPlane(wall.normal, ground.currentPlayerUp)));

    const float length = walkSpeed > 0.5f ? rayDistance - 0.2f : rayDistance;
    rayHit ahead;
    const bool groundAhead = findFloor(*this, ground.rayPos + input * maxRayDistanceRange, -ground.currentPlayerUp, ahead, length);
    const float angleAhead = groundAhead ? slopeOf(ahead.normal) : 0;
    if (groundAhead && isTooSteep(ahead.normal) && heightOf(ahead.point) > stairsMaxValue) keepOff(ahead.normal);

    if (angleAhead != 0 || hitAngle != 0) probeSlope(input);
    if (walkSpeed > 0 && !(input == vector3::zero)) probeStairs(input, groundAhead, length);
    if (!ground.slopeFound && !ground.stairsFound) {
        ground.adhereToGround = true;
        ground.currentGroundAdherence = regularGroundAdherence;
    }
    holdStill();
}

bool playerController::isTooSteep(vector3 surfaceNormal) const { return useMaxWalkSurfaceAngle && slopeOf(surfaceNormal) > maxWalkSurfaceAngle; }
/// What nobody can stand on is a wall, or the character would run against it and hop.
void playerController::keepOff(vector3 surfaceNormal) {
    const vector3 out = normalized(projectOnPlane(surfaceNormal, ground.currentPlayerUp));
    for (vector3* way : {&currentMoveInput, &currentVelocity}) *way -= out * std::min(dot(*way, out), 0.f);
}

void playerController::probeSlope(vector3& input) {
    vector3 way = playerTransformForward;
    const bool facesCamera = (isPlayerAiming() && lookInCameraDirectionOnFreeFireActive) || lookInCameraDirectionActive;
    if (firstPersonActive) way = input;
    else if (playerCameraManager && playerCameraManager->using2_5ViewActive) { if (isPlayerAiming()) way = input; }
    else if (facesCamera) way = input;
    else if (useTankControls) {
        if (!isPlayerUsingVerticalInput()) input = {};
        way = input;
    }
    rayHit hit;
    if (!findFloor(*this, ground.rayPos + way * maxSlopeRayDistance, -ground.currentPlayerUp, hit, rayDistance + 0.5f) || isTooSteep(hit.normal)) return;
    if (isLoose(hit.body) && !(hit.object == currentSurfaceBelowPlayer)) return;    // what lies in the way is pushed along, not walked up
    ground.adhereToGround = ground.slopeFound = true;
    ground.hitPoint = hit.point;
    ground.movingOnSlopeUp = heightOf(hit.point) >= heightOf(ground.mainHitPoint);
    ground.movingOnSlopeDown = !ground.movingOnSlopeUp;
    if (isLoose(hit.body)) ground.currentGroundAdherence = regularGroundAdherence;
    else if (ground.movingOnSlopeUp) ground.currentGroundAdherence = usingAnimator ? slopesGroundAdherenceUp : noAnimatorSlopesGroundAdherenceUp;
    else ground.currentGroundAdherence = usingAnimator ? slopesGroundAdherenceDown : noAnimatorSlopesGroundAdherenceDown;
}

void playerController::probeStairs(vector3 input, bool groundAhead, float length) {
    const vector3 way = input / walkSpeed, from = ground.rayPos + way, down = -ground.currentPlayerUp;
    const auto isLevelStep = [this](float angle) { return angle >= minStairInclination && angle <= maxStairInclination; };
    rayHit hit;
    if (findFloor(*this, from, down, hit, length)) {
        hitAngle = slopeOf(hit.normal);
        if (checkStairsWithInclination) stairInclinationDetected = (stairStepDetected && stairInclinationDetected) || (hitAngle != 0 && isLevelStep(hitAngle));
    }
    const bool standsLevel = !ground.slopeFound || ground.mainHitAngle == 0 || isLevelStep(ground.mainHitAngle);
    const bool candidate = groundAhead && (hitAngle == 0 || stairInclinationDetected) && standsLevel;
    if (!candidate) return;
    if (checkForStairAdherenceSystem) readStairValues(from, length);
    const float least = stairValues.found ? stairValues.min : stairsMinValue, most = stairValues.found ? stairValues.max : stairsMaxValue;

    const vector3 reach = withLengthAtMost(ground.rayPos + way * maxStairsRayDistance - ground.currentPlayerPosition, 1.1f);
    if (!findFloor(*this, ground.currentPlayerPosition + reach, down, hit, length)) { stairStepDetected = false; return; }
    if (isTooSteep(hit.normal)) { stairStepDetected = false; return; }
    const float height = heightOf(hit.point);
    if (!stairStepDetected) {
        if (isLoose(hit.body) || height <= 0 || height < least || height > most + 0.02f) return;
        stairStepDetected = true;
    }
    ground.adhereToGround = ground.stairsFound = true;
    ground.hitPoint = hit.point;
    ground.currentGroundAdherence = !usingAnimator ? noAnimatorStairsGroundAdherence : stairValues.found ? stairValues.adherence : stairsGroundAdherence;
    if (usingAnimator && walkSpeed < 1) ground.currentGroundAdherence *= clamp01(walkSpeed + 0.3f);
    if (std::fabs(height) < 0.02f) stairStepDetected = false;  // it is climbed
}
void playerController::readStairValues(vector3 from, float length) {
    rayHit hit;
    const ref<sceneObject> surface = findFloor(*this, from, -ground.currentPlayerUp, hit, length) ? hit.object : ref<sceneObject>();
    if (surface == stairValues.surface) return;
    stairValues.surface = surface;
    stairValues.found = false;
    if (!surface) return;
    auto stairs = surface->get<stairAdherenceSystem>();
    if (!stairs && currentSurfaceBelowPlayer) stairs = currentSurfaceBelowPlayer->get<stairAdherenceSystem>();
    if (!stairs || !stairs->modifyStairsValuesOnPlayer) return;
    stairs->setStairsValuesOnPlayer(this);
    stairValues.found = true;
}

/// Without input, or with little of it, a slope must not carry the character away.
void playerController::holdStill() {
    const bool input = useTankControls ? isPlayerUsingVerticalInput() : isPlayerUsingInput();
    const bool onSlope = ground.movingOnSlopeUp || ground.movingOnSlopeDown;
    if (input && !(onSlope && hitAngle != 0 && length(currentMoveInput) < 0.99f * walkSpeed)) return;
    ground.adhereToGround = true;
    const bool level = hitAngle == 0;
    if (!input && level) ground.currentGroundAdherence = regularGroundAdherence;
    if (!input && level && !stairStepDetected) return;

    // Where the round end of the capsule rests: on a slope a little above the point below it, half on a step between the two heights.
    rayHit hit;
    const bool close = findFloor(*this, ground.rayPos, originalRadius, -ground.currentPlayerUp, hit, level ? 1 : 0.75f);
    vector3 rest = close ? ground.rayPos - ground.currentPlayerUp * (hit.distance + originalRadius - 0.005f) : ground.mainHitPoint;
    if (std::abs(dot(ground.currentPlayerPosition - rest, ground.currentPlayerUp)) < 0.005f) rest = ground.currentPlayerPosition;  // touching, it would be pushed down the slope
    if (!input && level) ground.hitPoint = rest;
    else if (ground.movingOnSlopeUp) ground.hitPoint = rest;
    else if (ground.movingOnSlopeDown && close) { if (!isPlayerMoving(input ? 0.25f : 0.05f)) ground.hitPoint = rest; }
    else if (ground.movingOnSlopeDown && !input) ground.hitPoint = ground.mainHitPoint;
}

/// Lifts or lowers the body to where it will stand after this step. The pull leads to a point ahead, but only the walk
/// brings the body there: it must not run uphill or upstairs faster than on the level.
void playerController::followGround() {
    const vector3 up = ground.currentPlayerUp, pull = ground.hitPoint - ground.currentPlayerPosition, ahead = projectOnPlane(pull, up);
    const float far = length(ahead), most = currentFixedUpdateDeltaTime * ground.currentGroundAdherence;
    float height = dot(pull, up);
    if (far > 0.01f) {
        float speed = dot(mainRigidbody->velocity(), ahead) / far;
        if (ground.stairsFound) speed = 2 * std::max(speed, 1.f);  // the foot must be over the edge before the body comes to it
        height *= clamp01(speed * currentFixedUpdateDeltaTime / far);
    }
    height = clamp(height, -most, most);
    playerTransform->setPosition(ground.currentPlayerPosition + up * height);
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
    if (!findSolid(from, playerTransformForward, hit, raycastDistanceToAutoCrouch, layerToCrouch)
        && findSolid(from + playerTransform->rotation() * secondRaycastOffset, playerTransformForward, hit, raycastDistanceToAutoCrouch, layerToCrouch)) crouch();
}

void playerController::setHighFrictionMaterial() {
    if (capsule && !std::exchange(highFrictionMaterialActive, true)) capsule->setMaterial(highFrictionMaterial);
}
void playerController::setZeroFrictionMaterial() {
    if (capsule && std::exchange(highFrictionMaterialActive, false)) capsule->setMaterial(zeroFrictionMaterial);
}
void playerController::updateFrictionMaterial() {
    if (!playerOnGround || isHeld(held::friction)) setZeroFrictionMaterial();
    else if (!physicMaterialAssigmentPaused) currentMoveInput == vector3::zero ? setHighFrictionMaterial() : setZeroFrictionMaterial();
}
