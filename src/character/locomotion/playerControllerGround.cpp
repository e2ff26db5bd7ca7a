// What the character stands on: flat ground, slopes up and down, steps of stairs.
#include "blocks/ground.h"
#include "camera/playerCamera.h"
#include "character/locomotion/inside/playerController.h"
#include "character/locomotion/stairAdherenceSystem.h"
#include "damage/applyDamage.h"
#include "platform/physics/capsuleCollider.h"

// Finds the floor under the character and keeps his height matched to it. Probes run from narrow
// to wide, and the first hit decides whether he stands; a slope that is too steep takes that back.
// Then a target point and a pull speed are chosen for slope, stairs or level ground, and the body
// is moved up or down towards that point. The steps pass their results on in `ground`, which is
// emptied at the start of a check, so their order matters; the stair state lives on from one check
// to the next. This cast serves most probes and looks through ragdolls.
bool playerController::findFloor(vector3 from, float radius, vector3 direction, rayHit& hit, float length, layerMask layers) const {
    // A ragdoll hit at 0.3 on a length of 1 makes the next cast start at 0.301 with 0.699 left.
    // Adding `travelled` afterwards keeps the distance measured from `from`.
    for (float travelled = 0; travelled < length; travelled = hit.distance + 0.001f) {
        const vector3 start = from + direction * travelled;
        if (!(radius > 0 ? findSolid(start, radius, direction, hit, length - travelled, layers, {playerTransform})
                         : findSolid(start, direction, hit, length - travelled, layers, {playerTransform})))
            return false;
        hit.distance += travelled;
        // For a character used by AI a ragdoll counts as floor; so does whatever has no dynamic
        // body.
        if (usedByAI || !isDynamic(hit.body) || !applyDamage::isCharacterInRagdollState(hit.object)) return true;
    }
    return false;
}

// True is only a request, which either pause turns into false; false takes effect at once.
void playerController::setOnGroundState(bool state) {
    playerOnGround = state && !checkOnGroundStatePaused && !checkOnGroundStatePausedFFOrZG;
}

void playerController::setCheckOnGrundStatePausedFFOrZGState(bool state) {
    // Releasing asks for no mode, so a mode that ended in the meantime cannot leave the pause
    // behind.
    if (!state) checkOnGroundStatePausedFFOrZG = false;
    else if ((zeroGravityModeOn && pauseCheckOnGroundStateZG) || (freeFloatingModeOn && pauseCheckOnGroundStateFF))
        checkOnGroundStatePausedFFOrZG = true;
}

void playerController::setStairsValues(float stairsMin, float stairsMax, float stairsAdherence) {
    inner->stairValues.minStepHeight = stairsMin;
    inner->stairValues.maxStepHeight = stairsMax;
    inner->stairValues.adherence = stairsAdherence;
}

void stairAdherenceSystem::setStairsValuesOnPlayer(ref<playerController> newPlayerController) {
    if (newPlayerController) newPlayerController->setStairsValues(stairsMinValue, stairsMaxValue, stairsGroundAdherence);
}

void playerController::checkOnGround() { inner->checkOnGround(); }

void playerController::internals::checkOnGround() {
    // Only the surface is forgotten here; `playerOnGround` keeps its last value for as long as the
    // check is held.
    if (owner.checkOnGroungPaused || owner.isHeld(held::groundCheck)) {
        owner.currentSurfaceBelowPlayer = {};
        return;
    }
    if (owner.pauseAllPlayerDownForces) return;
    ground = {};
    ground.currentPlayerPosition = owner.playerTransform->position();
    ground.currentPlayerUp = owner.playerTransform->up();
    if (owner.gravityPowerActive || owner.usingJetpack || owner.flyModeActive || owner.swimModeActive) {
        owner.playerOnGround = false;
        owner.currentSurfaceBelowPlayer = {};  // or what he took off from would hold him up
        return updateCrusher();
    }

    // Restarts the clock that probeGapEdges waits for whenever the height changes by more than 2
    // mm. Falling at 1 per second in steps of 0.02 moves him 0.02, so the clock starts anew at
    // each step.
    if (std::fabs(heightAboveFeet(lastHeightChangePosition)) > 0.002f)
        lastHeightChangePosition = ground.currentPlayerPosition, lastTimeHeightChanged.setToNow();
    // With a jumpPower of 10 this applies from an upward speed of 5. `playerOnGround` is left as
    // it was, since it is cleared only further down.
    if (dot(owner.mainRigidbody->velocity(), ground.currentPlayerUp) >= owner.jumpPower * 0.5f) {  // on the way up nothing holds it
        if (!owner.playerOnGround) owner.lastTimeAir = now();
        return;
    }
    // Standing has to be proved anew by the probes below; the old value is kept for standOn, which
    // lets a weightless character stay on a slope he could not land on.
    previouslyOnGround = std::exchange(owner.playerOnGround, false);
    // The time factor counts twice because distance grows with the square of time: at half speed
    // the same arc needs a quarter of the acceleration.
    if ((owner.jump || owner.slowingFall) && isPulledByGravity())
        owner.mainRigidbody->addForce(owner.currentNormal * (owner.getGravityForce() * bulletTimeFactor() * bulletTimeFactor()),
                forceMode::acceleration);

    owner.hitAngle = 0;
    // Rays start 1 above the feet, so that a floor slightly higher than the feet is still hit from
    // above. The probes take this 1 off their distances again.
    ground.rayPos = ground.currentPlayerPosition + ground.currentPlayerUp;
    ground.mainHitPoint = ground.currentPlayerPosition;
    rayHit hit;
    // The order matters: the wide sphere would also catch edges beside him, so it is asked only
    // when the rays find nothing. `hit` belongs to the probe that succeeded.
    if (probeGround(hit) || probeBothSides(hit) || probeGapEdges(hit)) standOn(hit);
    else owner.currentSurfaceBelowPlayer = {};

    // With the option on, a slope close to the feet is not checked: at a limit of 0.1, a distance
    // of 0.02 is let pass and 0.2 is not.
    const bool isSlopeChecked = !owner.useMaxDistanceToCheckSurfaceAngle || owner.distanceToGround > owner.maxDistanceToCheckSurfaceAngle;
    if (owner.playerOnGround && !stairStepDetected && isTooSteep(hit.normal) && isSlopeChecked) {
        owner.playerOnGround = false;
        if (rayHit ridge; probeGapEdges(ridge)) standOn(ridge);  // he stands astride
        else clipMovement(hit.normal);
    }

    // Comes after the decision about the ground, whose distance it reads, and before the return
    // for the air, so that a crusher is released there too.
    updateCrusher();
    if (!owner.playerOnGround) {
        owner.lastTimeAir = now();
        return;
    }
    updateAdherence();
    if (ground.adhereToGround) followGround();
    updateAutoCrouch();
}

/// What presses the character into the ground from above passes through him, until he stands on top of it.
void playerController::internals::updateCrusher() {
    // The centres of the capsule's two round ends: for a radius of 0.3 and a height of 1.8 they
    // lie 0.3 and 1.5 above the feet.
    const vector3 up = ground.currentPlayerUp, low = ground.currentPlayerPosition + up * originalRadius,
                  high = low + up * (owner.currentHeight - 2 * originalRadius);
    // in flight others than the capsule are solid
    const auto ignoreCrusher = [this](bool state) {
        for (const auto& part : owner.object().allBelow<collider>(true)) part->ignore(crushedBy, state);
    };
    if (!crushedBy) {
        rayHit floor;
        // How far the feet are sunk into the floor. In the air a ray from 1 above them measures
        // it: a hit after 0.95 means 0.05, no hit means 0.
        const float depth = owner.playerOnGround                                           ? -owner.distanceToGround
                : findSolid(ground.currentPlayerPosition + up, -up, floor, 1, owner.layer) ? 1 - floor.distance
                                                                                           : 0;
        if (depth < (owner.hitAngle == 0 ? 0.03f : 0.1f)) return;  // uphill the ground is always a little higher
        // Only what has a body and is moved by something other than physics can be a crusher;
        // plain level geometry has no body and stays solid.
        for (const auto& c : overlapCapsule(low, high, originalRadius, owner.layer))
            if (!c->isTrigger && c->body() && !isDynamic(c->body())) crushedBy = c;
        if (crushedBy) ignoreCrusher(true);
    } else if (const auto touched = overlapCapsule(low + up * 0.02f, high, originalRadius, owner.layer); !contains(touched, crushedBy)) {
        // The capsule's lower end was raised by 0.02 for this test, so that standing on top counts
        // as being out. The pair must be made solid again before `crushedBy` is cleared, or
        // nothing would remember which collider was ignored.
        ignoreCrusher(false);
        crushedBy = {};
    }
}

/// What lies below, and how far from the feet.
bool playerController::internals::probeGround(rayHit& hit) const {
    const vector3 down = -ground.currentPlayerUp;
    // Whichever method is chosen, `hit.distance` leaves here as the height of the feet above the
    // floor, negative when the floor is higher than they are.
    if (owner.useSphereRaycastForGroundDetection) {
        if (!findFloor(ground.currentPlayerPosition + down * owner.sphereCastOffset, down, hit, owner.maxDistanceSphereCast,
                    owner.sphereCastRadius))
            return false;
        // The cast begins below the feet by the offset and ends with the sphere's centre one
        // radius above a level floor: 0.1 + 0.3 travelled + a radius of 0.2 gives 0.6.
        hit.distance += owner.sphereCastOffset + owner.sphereCastRadius;
        return true;
    }
    if (owner.useCaspsuleCastForGroundDetection) {
        const vector3 top = ground.currentPlayerPosition - down * owner.caspsuleCastOffset,
                      bottom = ground.currentPlayerPosition + down * owner.capsuleCastDistance;
        // The sphere centres are moved inwards by one radius, so that the capsule's tips, not its
        // centres, lie at `top` and `bottom`.
        const vector3 along = normalized(top - bottom);
        if (!findSolid(top - along * owner.capsuleCastRadius, bottom + along * owner.capsuleCastRadius, owner.capsuleCastRadius, -along,
                    hit, owner.maxDistanceSphereCast, owner.layer))
            return false;
        hit.distance += owner.capsuleCastDistance;
        return true;
    }
    // A fast fall must see the floor before passing it: at 30 per second and a step of 0.02 the
    // ray reaches 0.6 below the feet. When he rises this is negative and the usual depth wins.
    const float fallDistance = dot(owner.mainRigidbody->velocity(), down) * currentFixedUpdateDeltaTime;  // within this step
    const float probeDepth = std::max(owner.rayDistance - 1, fallDistance);
    if (!findFloor(ground.rayPos, down, hit, 1 + probeDepth)) return false;
    hit.distance -= 1;
    rayHit underside;
    // A hit more than 0.4 above the feet is doubtful. For one at 0.6 above, a ray of 0.58 goes up
    // from just over the feet; if it meets an underside, the surface is overhead and the search
    // starts again lower down. If it meets nothing, the hit stands as floor.
    constexpr float startHeight = 0.02f;
    if (hit.distance > -0.4f
            || !findFloor(ground.currentPlayerPosition - down * startHeight, -down, underside, -hit.distance - startHeight))
        return true;
    // that was a thin roof, pressed on the head
    if (!findFloor(ground.currentPlayerPosition - down * 0.1f, down, hit, 0.1f + probeDepth)) return false;
    hit.distance -= 0.1f;
    return true;
}

/// Whoever walks over a crack in the floor has one of its sides before him and the other behind, or to his left and right.
bool playerController::internals::probeBothSides(rayHit& hit) const {
    const transform& body = *owner.playerTransform;
    rayHit oppositeHit;
    for (const vector3 aside : {body.forward() * 0.12f, body.right() * 0.12f}) {
        // Both sides must have floor no more than 0.05 below the feet. One side alone is a ledge,
        // and he may fall from it.
        if (!findFloor(ground.rayPos - aside, -body.up(), oppositeHit, 1.05f) || !findFloor(ground.rayPos + aside, -body.up(), hit, 1.05f))
            continue;
        hit.distance -= 1;
        return true;
    }
    return false;
}

/// In a gap too narrow to fall through, the edges are the ground; so is whatever else holds him: a car's cage, a friend's head.
bool playerController::internals::probeGapEdges(rayHit& hit) const {
    // Waiting until the height has been steady for 0.15 seconds keeps a falling character from
    // being caught by every edge he passes.
    if (!lastTimeHeightChanged.hasElapsed(0.15) || !isPulledByGravity() || owner.characterRotatingToSurface) return false;
    // For a radius of 0.3 the sphere travels 0.72, which brings its lowest point to 0.02 below the
    // feet.
    if (!owner.findFloor(ground.rayPos, originalRadius, -ground.currentPlayerUp, hit, 1.02f - originalRadius, layerMask::all)) return false;
    // The hit is replaced by level ground exactly at the feet: an edge's own point and normal
    // would pull him sideways or pass for a slope.
    hit.distance = 0;
    hit.point = ground.currentPlayerPosition;
    hit.normal = ground.currentPlayerUp;
    return true;
}

void playerController::internals::standOn(const rayHit& hit) {
    owner.hitAngle = slopeOf(hit.normal);
    const bool exceedsMaxAngle = owner.useMaxAngleToCheckOnGroundStateZGFF && owner.hitAngle >= owner.maxAngleToChekOnGroundStateZGFF;
    // Only a weightless character who was not standing before is refused. The surface, distance
    // and angle are recorded even then.
    const bool tooSteepToLand = isWeightless() && !previouslyOnGround && exceedsMaxAngle;
    if (!tooSteepToLand) owner.setOnGroundState(true);
    owner.jump = owner.slowingFall = owner.slowFallExternallyActive = false;
    owner.currentSurfaceBelowPlayer = hit.object;
    currentNumberOfDash = 0;
    owner.distanceToGround = hit.distance;
    ground.hitPoint = ground.mainHitPoint = hit.point;
    ground.mainHitAngle = owner.hitAngle;
}

/// Where the body is pulled to, and how fast: along a slope, up a step, or simply down.
void playerController::internals::updateAdherence() {
    vector3 input = movesRelativeToLockedCamera() ? lockedCameraMoveInput : owner.currentMoveInput;
    // Any clear input of an AI counts as full, so the probes reach equally far: 0.3 becomes 1,
    // while 0.05 stays as it is.
    if (owner.usedByAI)
        for (float* axis : {&input.x, &input.y})
            if (std::fabs(*axis) > 0.1f) *axis = signOf(*axis);

    rayHit wall;  // who presses against one goes along it; what is lower is climbed, crouching too
    // Input (1, 0, 1) against a wall facing (-1, 0, 0) becomes (0, 0, 1). The normal is flattened
    // first, so a leaning wall does not turn the input up or down.
    if (!(input == vector3::zero)
            && findSolid(ground.currentPlayerPosition + ground.currentPlayerUp * (owner.originalHeight * 0.5f), input, wall, 1,
                    owner.layer))
        input = projectOnPlane(input, normalized(projectOnPlane(wall.normal, ground.currentPlayerUp)));

    const float probeLength = owner.walkSpeed > 0.5f ? owner.rayDistance - 0.2f : owner.rayDistance;
    rayHit ahead;
    const bool groundAhead = findFloor(ground.rayPos + input * owner.maxRayDistanceRange, -ground.currentPlayerUp, ahead, probeLength);
    const float angleAhead = groundAhead ? slopeOf(ahead.normal) : 0;
    // Steep but low is the edge of a step and must stay walkable: with a stairsMaxValue of 0.25, a
    // hit at 0.2 does not stop him.
    if (groundAhead && isTooSteep(ahead.normal) && heightAboveFeet(ahead.point) > owner.stairsMaxValue) clipMovement(ahead.normal);

    // Slopes go first, because the stairs read `slopeFound` and may overwrite the target. `input`
    // is passed by reference: tank controls without vertical input empty it, and the stairs are
    // then skipped.
    if (angleAhead != 0 || owner.hitAngle != 0) updateSlopeAdherence(input);
    if (owner.walkSpeed > 0 && !(input == vector3::zero)) updateStairAdherence(input, groundAhead, probeLength);
    if (!ground.slopeFound && !ground.stairsFound) {
        ground.adhereToGround = true;
        ground.currentGroundAdherence = owner.regularGroundAdherence;
    }
    // Runs last, since it may replace the point and the speed chosen above with a place to rest.
    preventSliding();
}

bool playerController::internals::isTooSteep(vector3 surfaceNormal) const {
    return owner.useMaxWalkSurfaceAngle && slopeOf(surfaceNormal) > owner.maxWalkSurfaceAngle;
}

/// What nobody can stand on is a wall, or the character would run against it and hop.
void playerController::internals::clipMovement(vector3 surfaceNormal) {
    const vector3 outward = normalized(projectOnPlane(surfaceNormal, ground.currentPlayerUp));
    // Only the part that leads into the surface is removed: with outward (-1, 0, 0), a movement of
    // (2, 0, 1) becomes (0, 0, 1). Movement away from it has a positive dot product and is
    // untouched.
    for (vector3* movement : {&owner.currentMoveInput, &owner.currentVelocity})
        *movement -= outward * std::min(dot(*movement, outward), 0.f);
}

void playerController::internals::updateSlopeAdherence(vector3& input) {
    // The probe has to look where he walks, not where he faces. The two differ when he aims or
    // follows the camera, because he then walks sideways and backwards too.
    vector3 direction = playerTransformForward;
    const bool facesCamera = (owner.isPlayerAiming() && lookInCameraDirectionOnFreeFireActive) || lookInCameraDirectionActive;
    if (owner.firstPersonActive) direction = input;
    else if (owner.playerCameraManager && owner.playerCameraManager->using2_5ViewActive) {
        if (owner.isPlayerAiming()) direction = input;
    } else if (facesCamera) direction = input;
    else if (owner.useTankControls) {
        if (!owner.isPlayerUsingVerticalInput()) input = {};
        direction = input;
    }
    rayHit hit;
    if (!findFloor(ground.rayPos + direction * owner.maxSlopeRayDistance, -ground.currentPlayerUp, hit, owner.rayDistance + 0.5f)
            || isTooSteep(hit.normal))
        return;
    // what lies in the way is pushed along, not walked up
    if (isDynamic(hit.body) && !(hit.object == owner.currentSurfaceBelowPlayer)) return;
    ground.adhereToGround = ground.slopeFound = true;
    ground.hitPoint = hit.point;
    // Compared with the point standOn recorded below him; equal heights count as up.
    ground.movingOnSlopeUp = heightAboveFeet(hit.point) >= heightAboveFeet(ground.mainHitPoint);
    ground.movingOnSlopeDown = !ground.movingOnSlopeUp;
    if (isDynamic(hit.body)) ground.currentGroundAdherence = owner.regularGroundAdherence;
    else if (ground.movingOnSlopeUp)
        ground.currentGroundAdherence = owner.usingAnimator ? owner.slopesGroundAdherenceUp : owner.noAnimatorSlopesGroundAdherenceUp;
    else ground.currentGroundAdherence = owner.usingAnimator ? owner.slopesGroundAdherenceDown : owner.noAnimatorSlopesGroundAdherenceDown;
}

void playerController::internals::updateStairAdherence(vector3 input, bool groundAhead, float probeLength) {
    // Dividing by the walking speed gives a slow walk the same reach as a fast one. The caller has
    // made sure that the speed is above 0.
    const vector3 direction = input / owner.walkSpeed, from = ground.rayPos + direction, down = -ground.currentPlayerUp;
    const auto isStairAngle = [this](float angle) { return angle >= owner.minStairInclination && angle <= owner.maxStairInclination; };
    rayHit hit;
    if (findFloor(from, down, hit, probeLength)) {
        // From here on `hitAngle` is the angle one step ahead, which preventSliding reads later;
        // the angle under the feet remains in `mainHitAngle`.
        owner.hitAngle = slopeOf(hit.normal);
        if (owner.checkStairsWithInclination)
            stairInclinationDetected =
                    (stairStepDetected && stairInclinationDetected) || (owner.hitAngle != 0 && isStairAngle(owner.hitAngle));
    }
    const bool slopeAllowsStairs = !ground.slopeFound || ground.mainHitAngle == 0 || isStairAngle(ground.mainHitAngle);
    const bool mayBeStairs = groundAhead && (owner.hitAngle == 0 || stairInclinationDetected) && slopeAllowsStairs;
    if (!mayBeStairs) return;
    if (owner.checkForStairAdherenceSystem) readStairValues(from, probeLength);
    const float minHeight = stairValues.inUse ? stairValues.minStepHeight : owner.stairsMinValue,
                maxHeight = stairValues.inUse ? stairValues.maxStepHeight : owner.stairsMaxValue;

    // Limits how far the slanted offset reaches: with a ray distance of 0.3 its length is 1.04 and
    // stays, with 0.6 it is 1.17 and shrinks to about 0.57 ahead and 0.94 up.
    const vector3 probeOffset =
            withLengthAtMost(ground.rayPos + direction * owner.maxStairsRayDistance - ground.currentPlayerPosition, 1.1f);
    if (!findFloor(ground.currentPlayerPosition + probeOffset, down, hit, probeLength) || isTooSteep(hit.normal)) {
        stairStepDetected = false;
        return;
    }
    const float height = heightAboveFeet(hit.point);
    if (!stairStepDetected) {
        // The limits apply only to the start of a step. Begun at 0.15 with a minimum of 0.05, the
        // climb goes on while the remaining height shrinks below that minimum.
        if (isDynamic(hit.body) || height <= 0 || height < minHeight || height > maxHeight + 0.02f) return;
        stairStepDetected = true;
    }
    ground.adhereToGround = ground.stairsFound = true;
    ground.hitPoint = hit.point;
    ground.currentGroundAdherence = !owner.usingAnimator ? owner.noAnimatorStairsGroundAdherence
            : stairValues.inUse                          ? stairValues.adherence
                                                         : owner.stairsGroundAdherence;
    // A slow walk climbs more gently: a speed of 0.5 gives 0.8 of the adherence, and from 0.7 on
    // it is whole.
    if (owner.usingAnimator && owner.walkSpeed < 1) ground.currentGroundAdherence *= clamp01(owner.walkSpeed + 0.3f);
    if (std::fabs(height) < 0.02f) stairStepDetected = false;  // it is climbed
}

void playerController::internals::readStairValues(vector3 from, float probeLength) {
    rayHit hit;
    const ref<sceneObject> surface = findFloor(from, -ground.currentPlayerUp, hit, probeLength) ? hit.object : ref<sceneObject>();
    // Components are looked up only when the surface changes; until then the earlier answer holds,
    // including that there are no special values.
    if (surface == stairValues.surface) return;
    stairValues.surface = surface;
    stairValues.inUse = false;
    if (!surface) return;
    auto stairs = surface->get<stairAdherenceSystem>();
    if (!stairs && owner.currentSurfaceBelowPlayer) stairs = owner.currentSurfaceBelowPlayer->get<stairAdherenceSystem>();
    if (!stairs || !stairs->modifyStairsValuesOnPlayer) return;
    // This calls back into setStairsValues, which fills `stairValues`; only then may they be
    // marked as in use.
    stairs->setStairsValuesOnPlayer(&owner);
    stairValues.inUse = true;
}

/// Without input, or with little of it, a slope must not carry the character away.
void playerController::internals::preventSliding() {
    const bool hasInput = owner.useTankControls ? owner.isPlayerUsingVerticalInput() : owner.isPlayerUsingInput();
    const bool onSlope = ground.movingOnSlopeUp || ground.movingOnSlopeDown;
    // Full input walks on undisturbed. On a slope, a move input of 0.5 at a walking speed of 1 is
    // still held against sliding.
    if (hasInput && !(onSlope && owner.hitAngle != 0 && length(owner.currentMoveInput) < 0.99f * owner.walkSpeed)) return;
    ground.adhereToGround = true;
    const bool isLevel = owner.hitAngle == 0;
    if (isLevel) ground.currentGroundAdherence = owner.regularGroundAdherence;
    if (isLevel && !stairStepDetected) return;

    // Where the round end of the capsule rests: on a slope a little above the point below it, half on a step between the two heights.
    rayHit hit;
    const bool hasFloor = findFloor(ground.rayPos, -ground.currentPlayerUp, hit, isLevel ? 1 : 0.75f, originalRadius);
    // Half a centimetre above contact: with a radius of 0.3 and a cast of 0.72 the sphere's lowest
    // point is 1.02 down, and the rest point 1.015.
    vector3 restPoint = hasFloor ? ground.rayPos - ground.currentPlayerUp * (hit.distance + originalRadius - 0.005f) : ground.mainHitPoint;
    // touching, it would be pushed down the slope
    if (std::abs(dot(ground.currentPlayerPosition - restPoint, ground.currentPlayerUp)) < 0.005f) restPoint = ground.currentPlayerPosition;
    const bool restsDownhill = ground.movingOnSlopeDown && (hasFloor ? !owner.isPlayerMoving(hasInput ? 0.25f : 0.05f) : !hasInput);
    // Walking downhill keeps the point ahead as target; a rest point would hold him back.
    if (isLevel || ground.movingOnSlopeUp || restsDownhill) ground.hitPoint = restPoint;
}

/// Lifts or lowers the body to where it will stand after this step. The pull leads to a point ahead, but only the walk
/// brings the body there: it must not run uphill or upstairs faster than on the level.
void playerController::internals::followGround() {
    const vector3 up = ground.currentPlayerUp, pull = ground.hitPoint - ground.currentPlayerPosition, ahead = projectOnPlane(pull, up);
    const float distanceAhead = length(ahead), maxHeight = currentFixedUpdateDeltaTime * ground.currentGroundAdherence;
    float height = dot(pull, up);
    if (distanceAhead > 0.01f) {
        float speed = dot(owner.mainRigidbody->velocity(), ahead) / distanceAhead;
        if (ground.stairsFound) speed = 2 * std::max(speed, 1.f);  // the foot must be over the edge before the body comes to it
        // Climbs only the share of the way walked in this step: with a target 0.3 ahead and 0.2
        // up, a speed of 3 and a step of 0.02, that is a fifth, or 0.04. On stairs the speed
        // counts as 6 and the lift is 0.08. Moving away from the target gives 0.
        height *= clamp01(speed * currentFixedUpdateDeltaTime / distanceAhead);
    }
    height = clamp(height, -maxHeight, maxHeight);
    owner.playerTransform->setPosition(ground.currentPlayerPosition + up * height);
    // Keeps the distance true after the move, since it was measured from the old position.
    owner.distanceToGround += height;
}

float playerController::internals::slopeOf(vector3 normal) const {
    const float angle = angleBetween(owner.currentNormal, normal);
    // Callers test for exactly 0 to mean level, so tiny tilts must not count: 0.6 becomes 0.
    return angle < 1 ? 0 : angle;
}

void playerController::internals::updateAutoCrouch() {
    if (!owner.useAutoCrouch || owner.crouching || !owner.autoCrouchRayPosition) return;
    rayHit hit;
    const vector3 from = owner.autoCrouchRayPosition->position();
    // Crouches when the way is free at the ray's position but blocked at the offset one. Nothing
    // here makes him stand up again.
    if (!findSolid(from, playerTransformForward, hit, owner.raycastDistanceToAutoCrouch, owner.layerToCrouch)
            && findSolid(from + owner.playerTransform->rotation() * owner.secondRaycastOffset, playerTransformForward, hit,
                    owner.raycastDistanceToAutoCrouch, owner.layerToCrouch))
        owner.crouch();
}

void playerController::setHighFrictionMaterial() {
    // The flag changes only if there is a capsule, so it tells what was really set, and the
    // material is assigned only on a change.
    if (capsule && !std::exchange(inner->highFrictionMaterialActive, true)) capsule->setMaterial(highFrictionMaterial);
}

void playerController::setZeroFrictionMaterial() {
    if (capsule && std::exchange(inner->highFrictionMaterialActive, false)) capsule->setMaterial(zeroFrictionMaterial);
}

void playerController::internals::updateFrictionMaterial() {
    // In the air friction would make him stick to walls he presses against. This holds even while
    // the assignment is paused, which affects only the choice on the ground.
    if (!owner.playerOnGround || owner.isHeld(held::friction)) owner.setZeroFrictionMaterial();
    else if (!owner.physicMaterialAssigmentPaused)
        owner.currentMoveInput == vector3::zero ? owner.setHighFrictionMaterial() : owner.setZeroFrictionMaterial();
}
