/*
 * Turns the direction from the chest to the followed target into a bend for spine and chest, in
 * two passes a frame: frame() computes it from the reference directions stored in start(), and
 * lateFrame() multiplies it onto the bones. Switching on and off works through maxBendingAngle,
 * the clamp on both angles, which a routine fades between 0 and the value saved in created().
 * IKUpperBodyActive stays true through a fade out, so the shrinking bend is still applied. Weapon
 * points turn in the first pass too, and can go on after the bending ends until they are back at
 * rest.
 */
#include "character/ik/upperBodyRotationSystem.h"
#include "blocks/easedMove.h"
#include "character/locomotion/playerController.h"
#include "platform/scene/transform.h"

void upperBodyRotationSystem::created() {
    // The full limit must be saved before it is zeroed below, since every later fade in takes its
    // target from here.
    originalAngleDifference = maxBendingAngle;
    shouldBend = IKUpperBodyActive;
    if (!shouldBend) maxBendingAngle = 0;
}

void upperBodyRotationSystem::start() {
    // Saved ahead of the early return, so the multipliers can be restored even without a spine.
    originalHorizontalBendingMultiplier = horizontalBendingMultiplier;
    originalVerticalBendingMultiplier = verticalBendingMultiplier;
    if (!spineTransform || !spineTransform->parent()) return;
    // Takes directions from the character's own space into that of the spine's parent, where
    // updateBending() measures the aim.
    const rotation toParent = inverse(spineTransform->parent()->rotation()) * object().transform.rotation();
    referenceLookDir = toParent * normalized(headLookVector);
    dirUp = referenceUpDir = toParent * normalized(headUpVector);
}

float upperBodyRotationSystem::AngleAroundAxis(vector3 dirA, vector3 dirB, vector3 axis) {
    // Both directions are flattened onto the plane across the axis first, so only the turn about
    // that axis counts.
    return signedAngle(projectOnPlane(dirA, axis), projectOnPlane(dirB, axis), axis);
}

// Frame by frame, since the view turns so: in steps it would tremble

void upperBodyRotationSystem::frame() {
    if (playerControllerManager && playerControllerManager->isDead) return;
    if (IKUpperBodyActive) updateBending(frameTime());
    // Not tied to IKUpperBodyActive: after bending has ended, the points still have to turn back,
    // and turnRotationPoints() clears the flag itself.
    if (usingWeaponRotationPoint) turnRotationPoints(frameTime());
}

/// A dead zone up to `threshold`, then a share of the rest; but never farther behind the aim than `maxLag`, as far as `limit` lets it bend.
static float bendAngle(float angle, float threshold, float multiplier, float maxLag, float limit) {
    // With a threshold of 5, a multiplier of 0.5 and a maxLag of 30, an angle of 25 gives max(10,
    // -5) = 10, while 60 gives max(27.5, 30) = 30.
    const float absoluteAngle = std::fabs(angle),
                bend = std::max(std::max(0.f, absoluteAngle - threshold) * std::fabs(multiplier), absoluteAngle - maxLag);
    // The limit comes last and so overrules maxLag; at 0, as after a fade out, nothing bends.
    return clamp(std::copysign(bend, angle) * signOf(multiplier), -limit, limit);
}

void upperBodyRotationSystem::updateBending(float deltaTime) {
    const ref<transform> goal = temporalObjectToFollow ? temporalObjectToFollow : objectToFollow;
    if (!goal || !chestTransform || !spineTransform) return;
    const rotation parentRotation = spineTransform->parent()->rotation();
    const vector3 direction = inverse(parentRotation) * normalized(goal->position() - chestTransform->position());
    // The vertical angle is measured from the direction's own level projection, so it does not
    // depend on how far to the side the target is.
    const float h = AngleAroundAxis(referenceLookDir, direction, referenceUpDir),
                v = AngleAroundAxis(projectOnPlane(direction, referenceUpDir), direction, cross(referenceUpDir, direction));
    const float wantedH =
            bendAngle(h, horizontalThresholdAngleDifference, horizontalBendingMultiplier, horizontalMaxAngleDifference, maxBendingAngle);
    const float wantedV =
            bendAngle(v, verticalThresholdAngleDifference, verticalBendingMultiplier, verticalMaxAngleDifference, maxBendingAngle);
    // At a responsiveness of 10, a frame of 0.02 s closes 0.2 of the gap. An axis that is switched
    // off drops to 0 at once.
    angleH = horizontalRotationEnabled ? lerp(angleH, wantedH, deltaTime * horizontalResponsiveness) : 0;
    angleV = verticalRotationEnabled ? lerp(angleV, wantedV, deltaTime * verticalResponsiveness) : 0;

    const vector3 side = cross(referenceUpDir, referenceLookDir);
    // Read from the right: first the tilt about the resting side axis, then the turn about up. The
    // other way round, the tilt would use a side axis that no longer fits the turned look.
    const vector3 look = rotation::about(referenceUpDir, angleH) * rotation::about(side, angleV) * referenceLookDir;
    // Up follows with a delay, and is flattened against the look again because the blend between
    // two ups need not be square to it.
    dirUp = normalized(projectOnPlane(slerp(dirUp, normalized(projectOnPlane(referenceUpDir, look)), deltaTime * 5), look));
    // The world rotation that carries the resting look and up onto the wanted ones; being a
    // difference, it can be put on top of any animated pose.
    const rotation wantedBend =
            parentRotation * rotation::looking(look, dirUp) * inverse(parentRotation * rotation::looking(referenceLookDir, referenceUpDir));
    finalLookRotation = upperBodyRotationSpeed > 0 ? slerp(finalLookRotation, wantedBend, deltaTime * upperBodyRotationSpeed) : wantedBend;
    rotationPerBone = slerp(rotation::identity, finalLookRotation, 0.5f);
}

// The bend is multiplied onto the pose found here, so it needs a freshly animated one each time;
// on the same pose twice, it would add up.
void upperBodyRotationSystem::lateFrame() {
    if (!IKUpperBodyActive || !chestTransform || !spineTransform) return;
    if (playerControllerManager && playerControllerManager->isDead) return;
    if (frameTime() == 0) return;  // no animation has put the bones back
    if (chestRotationEnabled) chestTransform->setRotation(rotationPerBone * chestTransform->rotation());
    if (spineRotationEnabled) spineTransform->setRotation(rotationPerBone * spineTransform->rotation());
    if (extraHorizontalRotationEnabled && currentExtraRotation != 0)
        chestTransform->setLocalEulerAngles(chestTransform->localEulerAngles() + chestUpVector * currentExtraRotation);
}

// Switching on sets the flag at once, so that bending is computed while the limit grows. Switching
// off leaves it to the end of the fade.
void upperBodyRotationSystem::enableOrDisableIKUpperBody(bool value) {
    if (value) IKUpperBodyActive = true;
    checkSetExtraRotationRoutine(value);
}

void upperBodyRotationSystem::checkSetExtraRotationRoutine(bool state) {
    shouldBend = state;
    changeExtraRotation = fadeBending(state);
    // A component that is disabled or inactive gets the end state at once instead of a fade.
    if (!isEnabled() || !object().isActiveInScene()) snapBending();
}

void upperBodyRotationSystem::snapBending() {
    // Stopped first, or a running fade would go on changing the limit set below.
    changeExtraRotation.stop();
    maxBendingAngle = shouldBend ? originalAngleDifference : 0;
    if (shouldBend) return;
    IKUpperBodyActive = usingWeaponRotationPoint = false;
    clearRotationPoints();
}

// Starts from the limit as it is now, so a fade reversed halfway does not jump.
routine upperBodyRotationSystem::fadeBending(bool fadesIn) {
    const float target = fadesIn ? originalAngleDifference : 0;
    for (easedMove ease = easedMove::atSpeed(1, rotationSpeed);; co_await nextFrame()) {
        maxBendingAngle = lerp(maxBendingAngle, target, ease.nextLerpFactor());
        if (ease.isOver()) break;
    }
    if (!fadesIn) IKUpperBodyActive = false;
}

void upperBodyRotationSystem::checkShakeUpperBodyRotationRoutine(float extraAngleValue, float speedValue) {
    if (shakeUpperBodyEnabled && IKUpperBodyActive) shakeUpperBodyRotationRoutine = shakeUpperBodyRotation(extraAngleValue, speedValue);
}

// Goes out and back: with a body rotation of 10 and an extra of 5, it moves to 15, then to 10. The
// base is read anew in each step, so setCurrentBodyRotation() shifts the target even midway.
routine upperBodyRotationSystem::shakeUpperBodyRotation(float extraAngleValue, float speedValue) {
    for (const float extra : {extraAngleValue, 0.f}) {
        for (easedMove ease = easedMove::atSpeed(1, speedValue);; co_await nextFrame()) {
            currentExtraRotation = lerp(currentExtraRotation, auxCurrentExtraRotation + extra, ease.nextLerpFactor());
            if (ease.isOver()) break;
        }
    }
}

// A weapon that turns about a point with the aim

void upperBodyRotationSystem::replaceRotationPoint(rotationPoint& slot, const rotationPoint& next) {
    // The same point keeps its present angle, so renewing its info or direction causes no jump.
    if (slot.point && slot.point != next.point) slot.point->setLocalRotation({});
    slot = next;
}

void upperBodyRotationSystem::clearRotationPoints() {
    for (rotationPoint* slot : {&singleWeaponPoint, &rightWeaponPoint, &leftWeaponPoint}) replaceRotationPoint(*slot, {});
}

void upperBodyRotationSystem::setUsingDualWeaponState(bool state) {
    // A real change empties all three slots, so the weapon points must be set after this call, not
    // before it.
    if (std::exchange(usingDualWeapon, state) != state) clearRotationPoints();
}

void upperBodyRotationSystem::setCurrentWeaponRotationPoint(ref<transform> newWeaponRotationPoint,
        weaponRotationPointInfo newRotationPointInfo, int newRotationDirection) {
    replaceRotationPoint(singleWeaponPoint, {newWeaponRotationPoint, newRotationPointInfo, newRotationDirection});
}

void upperBodyRotationSystem::setCurrentRightWeaponRotationPoint(ref<transform> newWeaponRotationPoint,
        weaponRotationPointInfo newRotationPointInfo, int newRotationDirection) {
    replaceRotationPoint(rightWeaponPoint, {newWeaponRotationPoint, newRotationPointInfo, newRotationDirection});
}

void upperBodyRotationSystem::setCurrentLeftWeaponRotationPoint(ref<transform> newWeaponRotationPoint,
        weaponRotationPointInfo newRotationPointInfo, int newRotationDirection) {
    replaceRotationPoint(leftWeaponPoint, {newWeaponRotationPoint, newRotationPointInfo, newRotationDirection});
}

void upperBodyRotationSystem::turnRotationPoints(float deltaTime) {
    const bool follows = IKUpperBodyActive && weaponRotationPointToFollow;
    // deltaAngle makes the angle signed, so 350 becomes -10, which is up. Without a point to
    // follow the pitch is 0, which brings the weapon back to rest.
    const float pitch = follows ? deltaAngle(0, weaponRotationPointToFollow->localEulerAngles().x) : 0;  // down is positive
    bool isAtRest = true;
    for (rotationPoint* p : {usingDualWeapon ? &rightWeaponPoint : &singleWeaponPoint, usingDualWeapon ? &leftWeaponPoint : nullptr}) {
        if (!p || !p->point) continue;
        const weaponRotationPointInfo& info = p->info;
        float angle = 0;
        // The multiplier divides, so a larger one turns the point less: a pitch of -30 with a
        // multiplier of 2 gives 15, and a clamp of 10 makes that -10.
        if (pitch < 0)
            angle = -std::min(-pitch / info.rotationUpPointAmountMultiplier, info.useRotationUpClamp ? info.rotationUpClampAmount : 360.f);
        if (pitch > 0)
            angle = std::min(pitch / info.rotationDownPointAmountMultiplier, info.useRotationDownClamp ? info.rotationDownClamp : 360.f);
        p->point->setLocalRotation(lerp(p->point->localRotation(), rotation::fromEuler(angle * p->direction, 0, 0),
                deltaTime * info.rotationPointSpeed));
        isAtRest = isAtRest && p->point->localRotation() == rotation::identity;
    }
    // Cleared only once no point in use is still turned; before that, the way back would stop
    // halfway.
    if (!follows && isAtRest) usingWeaponRotationPoint = false;
}
