// What the character stands on: flat ground, slopes up and down, steps of stairs.
#include "blocks/ground.h"
#include "camera/playerCamera.h"
#include "character/locomotion/inside/playerController.h"
#include "character/locomotion/stairAdherenceSystem.h"
#include "damage/applyDamage.h"
#include "platform/physics/capsuleCollider.h"

bool playerController::findFloor(vector3 from, float radius, vector3 way, rayHit& hit, float length, layerMask layers) const {
    for (float passed = 0; passed < length; passed = hit.distance + 0.001f) {
        const vector3 start = from + way * passed;
        if (!(radius > 0 ? findSolid(start, radius, way, hit, length - passed, layers) : findSolid(start, way, hit, length - passed, layers))) return false;
        hit.distance += passed;
        if (usedByAI || !isLoose(hit.body) || !applyDamage::isCharacterInRagdollState(hit.object)) return true;
    }
    return false;
}

void playerController::setOnGroundState(bool state) { playerOnGround = state && !checkOnGroundStatePaused && !checkOnGroundStatePausedFFOrZG; }
void playerController::setCheckOnGrundStatePausedFFOrZGState(bool state) {
    if (!state) checkOnGroundStatePausedFFOrZG = false;
    else if ((zeroGravityModeOn && pauseCheckOnGroundStateZG) || (freeFloatingModeOn && pauseCheckOnGroundStateFF)) checkOnGroundStatePausedFFOrZG = true;
}
void playerController::setStairsValues(float stairsMin, float stairsMax, float stairsAdherence) {
    inner->stairValues.min = stairsMin;
    inner->stairValues.max = stairsMax;
    inner->stairValues.adherence = stairsAdherence;
}
void stairAdherenceSystem::setStairsValuesOnPlayer(ref<playerController> newPlayerController) {
    if (newPlayerController) newPlayerController->setStairsValues(stairsMinValue, stairsMaxValue, stairsGroundAdherence);
}

void playerController::checkOnGround() { inner->checkOnGround(); }
void playerController::inside::checkOnGround() {
    if (his.checkOnGroungPaused || his.isHeld(held::groundCheck)) { his.currentSurfaceBelowPlayer = {}; return; }
    if (his.pauseAllPlayerDownForces) return;
    ground = {};
    ground.currentPlayerPosition = his.playerTransform->position();
    ground.currentPlayerUp = his.playerTransform->up();
    if (his.gravityPowerActive || his.usingJetpack || his.flyModeActive || his.swimModeActive) {
        his.playerOnGround = false;
        his.currentSurfaceBelowPlayer = {};    // or what he took off from would hold him up
        return escapeFromCrush();
    }

    if (std::fabs(heightOf(fallenTo)) > 0.002f) fallenTo = ground.currentPlayerPosition, lastTimeFell.set();
    if (dot(his.mainRigidbody->velocity(), ground.currentPlayerUp) >= his.jumpPower * 0.5f) {  // on the way up nothing holds it
        if (!his.playerOnGround) his.lastTimeAir = now();
        return;
    }
    previouslyOnGround = std::exchange(his.playerOnGround, false);
    if ((his.jump || his.slowingFall) && isCharacterPulledDown())
        his.mainRigidbody->addForce(his.currentNormal * (his.getGravityForce() * pace() * pace()), forceMode::acceleration);

    his.hitAngle = 0;
    ground.rayPos = ground.currentPlayerPosition + ground.currentPlayerUp;
    ground.mainHitPoint = ground.currentPlayerPosition;
    rayHit hit;
    if (probeGround(hit) || isBesideCrack(hit) || isWedged(hit)) stepOnto(hit);
    else his.currentSurfaceBelowPlayer = {};

    const bool isFarEnough = !his.useMaxDistanceToCheckSurfaceAngle || his.distanceToGround > his.maxDistanceToCheckSurfaceAngle;
    if (his.playerOnGround && !stairStepDetected && isTooSteep(hit.normal) && isFarEnough) {
        his.playerOnGround = false;
        if (rayHit ridge; isWedged(ridge)) stepOnto(ridge);    // he stands astride
        else keepOff(hit.normal);
    }

    escapeFromCrush();
    if (!his.playerOnGround) { his.lastTimeAir = now(); return; }
    searchAdherence();
    if (ground.adhereToGround) followGround();
    checkAutoCrouch();
}

/// What comes down on the character and presses it into the ground passes through it, and has it on top in the end.
void playerController::inside::escapeFromCrush() {
    const vector3 up = ground.currentPlayerUp, low = ground.currentPlayerPosition + up * originalRadius, high = low + up * (his.currentHeight - 2 * originalRadius);
    const auto passThrough = [this](bool state) { for (const auto& part : his.object().allBelow<collider>(true)) part->ignore(crushedBy, state); };  // in flight others than the capsule are solid
    if (!crushedBy) {
        rayHit floor;
        const float depth = his.playerOnGround ? -his.distanceToGround : findSolid(ground.currentPlayerPosition + up, -up, floor, 1, his.layer) ? 1 - floor.distance : 0;
        if (depth < (his.hitAngle == 0 ? 0.03f : 0.1f)) return;     // uphill the ground is always a little higher
        for (const auto& c : overlapCapsule(low, high, originalRadius, his.layer))
            if (!c->isTrigger && c->body() && !isLoose(c->body())) crushedBy = c;
        if (crushedBy) passThrough(true);
    } else if (const auto touched = overlapCapsule(low + up * 0.02f, high, originalRadius, his.layer); !contains(touched, crushedBy)) {
        passThrough(false);
        crushedBy = {};
    }
}

/// What lies below, and how far from the feet.
bool playerController::inside::probeGround(rayHit& hit) const {
    const vector3 down = -ground.currentPlayerUp;
    if (his.useSphereRaycastForGroundDetection) {
        if (!findFloor(ground.currentPlayerPosition + down * his.sphereCastOffset, down, hit, his.maxDistanceSphereCast, his.sphereCastRadius)) return false;
        hit.distance += his.sphereCastOffset + his.sphereCastRadius;
        return true;
    }
    if (his.useCaspsuleCastForGroundDetection) {
        const vector3 top = ground.currentPlayerPosition - down * his.caspsuleCastOffset, bottom = ground.currentPlayerPosition + down * his.capsuleCastDistance;
        const vector3 along = normalized(top - bottom);
        if (!findSolid(top - along * his.capsuleCastRadius, bottom + along * his.capsuleCastRadius, his.capsuleCastRadius, -along, hit, his.maxDistanceSphereCast, his.layer)) return false;
        hit.distance += his.capsuleCastDistance;
        return true;
    }
    const float fall = dot(his.mainRigidbody->velocity(), down) * currentFixedUpdateDeltaTime;  // so far in this step
    const float below = std::max(his.rayDistance - 1, fall);
    if (!findFloor(ground.rayPos, down, hit, 1 + below)) return false;
    hit.distance -= 1;
    rayHit underside;
    constexpr float low = 0.02f;
    if (hit.distance > -0.4f || !findFloor(ground.currentPlayerPosition - down * low, -down, underside, -hit.distance - low)) return true;
    if (!findFloor(ground.currentPlayerPosition - down * 0.1f, down, hit, 0.1f + below)) return false;  // that was a thin roof, pressed on the head
    hit.distance -= 0.1f;
    return true;
}
/// Whoever walks over a crack in the floor has one of its sides before him and the other behind, or to his left and right.
bool playerController::inside::isBesideCrack(rayHit& hit) const {
    const transform& body = *his.playerTransform;
    rayHit other;
    for (const vector3 aside : {body.forward() * 0.12f, body.right() * 0.12f}) {
        if (!findFloor(ground.rayPos - aside, -body.up(), other, 1.05f) || !findFloor(ground.rayPos + aside, -body.up(), hit, 1.05f)) continue;
        hit.distance -= 1;
        return true;
    }
    return false;
}
/// In a gap too narrow to fall through, the edges are the ground.
bool playerController::inside::isWedged(rayHit& hit) const {
    if (!lastTimeFell.isOver(0.15) || !isCharacterPulledDown() || his.characterRotatingToSurface) return false;
    if (!findFloor(ground.rayPos, -ground.currentPlayerUp, hit, 1.02f - originalRadius, originalRadius)) return false;
    hit.distance = 0;
    hit.point = ground.currentPlayerPosition;
    hit.normal = ground.currentPlayerUp;
    return true;
}
void playerController::inside::stepOnto(const rayHit& hit) {
    his.hitAngle = slopeOf(hit.normal);
    const bool isTooSteep = his.useMaxAngleToCheckOnGroundStateZGFF && his.hitAngle >= his.maxAngleToChekOnGroundStateZGFF;
    const bool tooSteepToCatch = isWeightless() && !previouslyOnGround && isTooSteep;
    if (!tooSteepToCatch) his.setOnGroundState(true);
    his.jump = his.slowingFall = his.slowFallExternallyActive = false;
    his.currentSurfaceBelowPlayer = hit.object;
    currentNumberOfDash = 0;
    his.distanceToGround = hit.distance;
    ground.hitPoint = ground.mainHitPoint = hit.point;
    ground.mainHitAngle = his.hitAngle;
}

/// Where the body is pulled to, and how fast: along a slope, up a step, or simply down.
void playerController::inside::searchAdherence() {
    vector3 input = isOnLockedRelativeMovement() ? lockedCameraMoveInput : his.currentMoveInput;
    if (his.usedByAI)
        for (float* part : {&input.x, &input.y}) if (std::fabs(*part) > 0.1f) *part = signOf(*part);

    rayHit wall;  // who presses against one goes along it; what is lower is climbed, crouching too
    if (!(input == vector3::zero) && findSolid(ground.currentPlayerPosition + ground.currentPlayerUp * (his.originalHeight * 0.5f), input, wall, 1, his.layer))
        input = projectOnPlane(input, normalized(projectOnPlane(wall.normal, ground.currentPlayerUp)));

    const float length = his.walkSpeed > 0.5f ? his.rayDistance - 0.2f : his.rayDistance;
    rayHit ahead;
    const bool groundAhead = findFloor(ground.rayPos + input * his.maxRayDistanceRange, -ground.currentPlayerUp, ahead, length);
    const float angleAhead = groundAhead ? slopeOf(ahead.normal) : 0;
    if (groundAhead && isTooSteep(ahead.normal) && heightOf(ahead.point) > his.stairsMaxValue) keepOff(ahead.normal);

    if (angleAhead != 0 || his.hitAngle != 0) probeSlope(input);
    if (his.walkSpeed > 0 && !(input == vector3::zero)) probeStairs(input, groundAhead, length);
    if (!ground.slopeFound && !ground.stairsFound) {
        ground.adhereToGround = true;
        ground.currentGroundAdherence = his.regularGroundAdherence;
    }
    holdStill();
}

bool playerController::inside::isTooSteep(vector3 surfaceNormal) const { return his.useMaxWalkSurfaceAngle && slopeOf(surfaceNormal) > his.maxWalkSurfaceAngle; }
/// What nobody can stand on is a wall, or the character would run against it and hop.
void playerController::inside::keepOff(vector3 surfaceNormal) {
    const vector3 out = normalized(projectOnPlane(surfaceNormal, ground.currentPlayerUp));
    for (vector3* way : {&his.currentMoveInput, &his.currentVelocity}) *way -= out * std::min(dot(*way, out), 0.f);
}

void playerController::inside::probeSlope(vector3& input) {
    vector3 way = playerTransformForward;
    const bool facesCamera = (his.isPlayerAiming() && lookInCameraDirectionOnFreeFireActive) || lookInCameraDirectionActive;
    if (his.firstPersonActive) way = input;
    else if (his.playerCameraManager && his.playerCameraManager->using2_5ViewActive) { if (his.isPlayerAiming()) way = input; }
    else if (facesCamera) way = input;
    else if (his.useTankControls) {
        if (!his.isPlayerUsingVerticalInput()) input = {};
        way = input;
    }
    rayHit hit;
    if (!findFloor(ground.rayPos + way * his.maxSlopeRayDistance, -ground.currentPlayerUp, hit, his.rayDistance + 0.5f) || isTooSteep(hit.normal)) return;
    if (isLoose(hit.body) && !(hit.object == his.currentSurfaceBelowPlayer)) return;    // what lies in the way is pushed along, not walked up
    ground.adhereToGround = ground.slopeFound = true;
    ground.hitPoint = hit.point;
    ground.movingOnSlopeUp = heightOf(hit.point) >= heightOf(ground.mainHitPoint);
    ground.movingOnSlopeDown = !ground.movingOnSlopeUp;
    if (isLoose(hit.body)) ground.currentGroundAdherence = his.regularGroundAdherence;
    else if (ground.movingOnSlopeUp) ground.currentGroundAdherence = his.usingAnimator ? his.slopesGroundAdherenceUp : his.noAnimatorSlopesGroundAdherenceUp;
    else ground.currentGroundAdherence = his.usingAnimator ? his.slopesGroundAdherenceDown : his.noAnimatorSlopesGroundAdherenceDown;
}

void playerController::inside::probeStairs(vector3 input, bool groundAhead, float length) {
    const vector3 way = input / his.walkSpeed, from = ground.rayPos + way, down = -ground.currentPlayerUp;
    const auto isLevelStep = [this](float angle) { return angle >= his.minStairInclination && angle <= his.maxStairInclination; };
    rayHit hit;
    if (findFloor(from, down, hit, length)) {
        his.hitAngle = slopeOf(hit.normal);
        if (his.checkStairsWithInclination) stairInclinationDetected = (stairStepDetected && stairInclinationDetected) || (his.hitAngle != 0 && isLevelStep(his.hitAngle));
    }
    const bool standsLevel = !ground.slopeFound || ground.mainHitAngle == 0 || isLevelStep(ground.mainHitAngle);
    const bool candidate = groundAhead && (his.hitAngle == 0 || stairInclinationDetected) && standsLevel;
    if (!candidate) return;
    if (his.checkForStairAdherenceSystem) readStairValues(from, length);
    const float least = stairValues.found ? stairValues.min : his.stairsMinValue, most = stairValues.found ? stairValues.max : his.stairsMaxValue;

    const vector3 reach = withLengthAtMost(ground.rayPos + way * his.maxStairsRayDistance - ground.currentPlayerPosition, 1.1f);
    if (!findFloor(ground.currentPlayerPosition + reach, down, hit, length) || isTooSteep(hit.normal)) { stairStepDetected = false; return; }
    const float height = heightOf(hit.point);
    if (!stairStepDetected) {
        if (isLoose(hit.body) || height <= 0 || height < least || height > most + 0.02f) return;
        stairStepDetected = true;
    }
    ground.adhereToGround = ground.stairsFound = true;
    ground.hitPoint = hit.point;
    ground.currentGroundAdherence = !his.usingAnimator ? his.noAnimatorStairsGroundAdherence : stairValues.found ? stairValues.adherence : his.stairsGroundAdherence;
    if (his.usingAnimator && his.walkSpeed < 1) ground.currentGroundAdherence *= clamp01(his.walkSpeed + 0.3f);
    if (std::fabs(height) < 0.02f) stairStepDetected = false;  // it is climbed
}
void playerController::inside::readStairValues(vector3 from, float length) {
    rayHit hit;
    const ref<sceneObject> surface = findFloor(from, -ground.currentPlayerUp, hit, length) ? hit.object : ref<sceneObject>();
    if (surface == stairValues.surface) return;
    stairValues.surface = surface;
    stairValues.found = false;
    if (!surface) return;
    auto stairs = surface->get<stairAdherenceSystem>();
    if (!stairs && his.currentSurfaceBelowPlayer) stairs = his.currentSurfaceBelowPlayer->get<stairAdherenceSystem>();
    if (!stairs || !stairs->modifyStairsValuesOnPlayer) return;
    stairs->setStairsValuesOnPlayer(&his);
    stairValues.found = true;
}

/// Without input, or with little of it, a slope must not carry the character away.
void playerController::inside::holdStill() {
    const bool input = his.useTankControls ? his.isPlayerUsingVerticalInput() : his.isPlayerUsingInput();
    const bool onSlope = ground.movingOnSlopeUp || ground.movingOnSlopeDown;
    if (input && !(onSlope && his.hitAngle != 0 && length(his.currentMoveInput) < 0.99f * his.walkSpeed)) return;
    ground.adhereToGround = true;
    const bool level = his.hitAngle == 0;
    if (level) ground.currentGroundAdherence = his.regularGroundAdherence;
    if (level && !stairStepDetected) return;

    // Where the round end of the capsule rests: on a slope a little above the point below it, half on a step between the two heights.
    rayHit hit;
    const bool close = findFloor(ground.rayPos, -ground.currentPlayerUp, hit, level ? 1 : 0.75f, originalRadius);
    vector3 rest = close ? ground.rayPos - ground.currentPlayerUp * (hit.distance + originalRadius - 0.005f) : ground.mainHitPoint;
    if (std::abs(dot(ground.currentPlayerPosition - rest, ground.currentPlayerUp)) < 0.005f) rest = ground.currentPlayerPosition;  // touching, it would be pushed down the slope
    const bool restsDownhill = ground.movingOnSlopeDown && (close ? !his.isPlayerMoving(input ? 0.25f : 0.05f) : !input);
    if (level || ground.movingOnSlopeUp || restsDownhill) ground.hitPoint = rest;
}

/// Lifts or lowers the body to where it will stand after this step. The pull leads to a point ahead, but only the walk
/// brings the body there: it must not run uphill or upstairs faster than on the level.
void playerController::inside::followGround() {
    const vector3 up = ground.currentPlayerUp, pull = ground.hitPoint - ground.currentPlayerPosition, ahead = projectOnPlane(pull, up);
    const float far = length(ahead), most = currentFixedUpdateDeltaTime * ground.currentGroundAdherence;
    float height = dot(pull, up);
    if (far > 0.01f) {
        float speed = dot(his.mainRigidbody->velocity(), ahead) / far;
        if (ground.stairsFound) speed = 2 * std::max(speed, 1.f);  // the foot must be over the edge before the body comes to it
        height *= clamp01(speed * currentFixedUpdateDeltaTime / far);
    }
    height = clamp(height, -most, most);
    his.playerTransform->setPosition(ground.currentPlayerPosition + up * height);
    his.distanceToGround += height;
}
float playerController::inside::slopeOf(vector3 normal) const {
    const float angle = angleBetween(his.currentNormal, normal);
    return angle < 1 ? 0 : angle;
}

void playerController::inside::checkAutoCrouch() {
    if (!his.useAutoCrouch || his.crouching || !his.autoCrouchRayPosition) return;
    rayHit hit;
    const vector3 from = his.autoCrouchRayPosition->position();
    if (!findSolid(from, playerTransformForward, hit, his.raycastDistanceToAutoCrouch, his.layerToCrouch)
        && findSolid(from + his.playerTransform->rotation() * his.secondRaycastOffset, playerTransformForward, hit, his.raycastDistanceToAutoCrouch, his.layerToCrouch)) his.crouch();
}

void playerController::setHighFrictionMaterial() {
    if (capsule && !std::exchange(inner->highFrictionMaterialActive, true)) capsule->setMaterial(highFrictionMaterial);
}
void playerController::setZeroFrictionMaterial() {
    if (capsule && std::exchange(inner->highFrictionMaterialActive, false)) capsule->setMaterial(zeroFrictionMaterial);
}
void playerController::inside::updateFrictionMaterial() {
    if (!his.playerOnGround || his.isHeld(held::friction)) his.setZeroFrictionMaterial();
    else if (!his.physicMaterialAssigmentPaused) his.currentMoveInput == vector3::zero ? his.setHighFrictionMaterial() : his.setZeroFrictionMaterial();
}
