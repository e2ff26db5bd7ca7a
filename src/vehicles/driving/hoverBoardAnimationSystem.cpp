/*
 * Poses the rider of a hoverboard from the board's tilt, velocity and throttle. changeVehicleState
 * looks up the rider's bones and upper body system when a ride begins. During the ride frame works
 * out the tilt and shifts the centre of gravity, and lateFrame uses the same tilt for spine and
 * arms before it turns the head. Both do nothing without a driver or in first person.
 */
#include "vehicles/driving/hoverBoardAnimationSystem.h"
#include "blocks/assignMissing.h"
#include "character/ik/upperBodyRotationSystem.h"
#include "platform/animation/animator.h"
#include "platform/physics/rigidBody.h"
#include "vehicles/driving/hoverBoardController.h"
#include "vehicles/hub/vehicleHUDManager.h"

void hoverBoardAnimationSystem::created() {
    assignMissing(object(), mainRigidbody, mainHoverBoardController);
    // Starting at the riding-ahead pose keeps the first ride from easing in from zero.
    currentExtraBodyRotation = extraBodyRotation;
    currentExtraSpineRotation = extraSpineRotation;
}

void hoverBoardAnimationSystem::changeVehicleState(bool state) {
    // A repeated state ends here, so the board may report the end of a ride both on getting off
    // and on being disabled.
    if (std::exchange(driving, state) == state) return;
    if (state) {
        const auto rider = mainHoverBoardController->hudManager->driver();
        const auto bodyAnimator = rider ? rider->getBelow<animator>() : nullptr;
        mainUpperBodyRotationSystem = rider ? rider->getBelow<upperBodyRotationSystem>() : nullptr;
        rightArm = bodyAnimator ? bodyAnimator->bone(bodyBone::rightUpperArm) : nullptr;
        leftArm = bodyAnimator ? bodyAnimator->bone(bodyBone::leftUpperArm) : nullptr;
        // lateFrame keeps the pivot's y angle as it finds it, so a leftover from the last ride
        // would stay without this reset.
        if (bodyLookPivot) bodyLookPivot->setLocalRotation({});
    }
    // On getting off, the references found at the start are still held, so the upper body system
    // switched on for this rider is the one switched off.
    if (!addMovementToBody || !mainUpperBodyRotationSystem) return;
    mainUpperBodyRotationSystem->enableOrDisableIKUpperBody(state);
    mainUpperBodyRotationSystem->setTemporalObjectToFollow(state ? bodyLookCenter : nullptr);
}

bool hoverBoardAnimationSystem::isRiderVisible() const { return driving && !mainHoverBoardController->firstPersonActive; }

void hoverBoardAnimationSystem::frame() {
    if (!isRiderVisible()) return;
    const transform& board = object().transform;
    // For unit vectors the cross product is as long as the sine of the angle between them. In
    // board space x holds the pitch and z the roll: a roll of 30 degrees gives a z of 0.5.
    const vector3 lean = board.directionToLocal(cross(mainHoverBoardController->normal, board.up()));
    // Rounding can push a sine just past 1, where asin would return NaN; the clamp prevents that.
    const auto sineToDegrees = [](float sine) { return std::asin(clamp(sine, -1, 1)) * radiansToDegrees; };
    // A tilt of up to one degree is ignored, so the rider does not fidget on nearly level ground.
    const auto counterLean = [](float angle) { return std::fabs(angle) > 1 ? -angle : 0; };
    const float lerpFactor = frameTime() * 5;
    angleZ = sineToDegrees(lean.z);
    // Eases toward the opposite of the tilt. A pitch of 45 degrees asks for -45, but with a limit
    // of 30 the body stops at -30.
    gravityCenterAngleX =
            clamp(lerp(gravityCenterAngleX, counterLean(sineToDegrees(lean.x)), lerpFactor), -limitBodyRotationX, limitBodyRotationX);
    gravityCenterAngleZ = clamp(lerp(gravityCenterAngleZ, counterLean(angleZ), lerpFactor), -limitBodyRotationZ, limitBodyRotationZ);
    // The pose flips only when rolling back faster than about 0.67 metres a second, so it does not
    // flicker around standstill.
    const float directionSign = board.directionToLocal(mainRigidbody->velocity()).z * 3 < -2 ? -1.f : 1.f;
    currentExtraBodyRotation = lerp(currentExtraBodyRotation, extraBodyRotation * directionSign, lerpFactor);
    currentExtraSpineRotation = lerp(currentExtraSpineRotation, extraSpineRotation * directionSign, lerpFactor);
    if (playerGravityCenter) playerGravityCenter->setLocalEulerAngles({gravityCenterAngleX, currentExtraBodyRotation, gravityCenterAngleZ});
}

void hoverBoardAnimationSystem::lateFrame() {
    if (!isRiderVisible()) return;
    const transform& board = object().transform;
    if (addExtraMovementToBody && bodyLookPivot) {
        const vector3 right = bodyLookPivot->directionToLocal(board.right()), ahead = bodyLookPivot->directionToLocal(board.forward());
        const float x = toEuler(rotation::between(right, ahead)).x;
        // Angles above 180 stand for negative ones. With the defaults 300 becomes 330, which is
        // -30, and 40 becomes 20.
        const float spineAngle = x > 180 ? clamp(x, maxSpineRotationX, 360) : clamp(x, 0, minSpineRotationX);
        bodyLookPivot->setLocalEulerAngles({spineAngle - angleZ, bodyLookPivot->localEulerAngles().y, -currentExtraSpineRotation});
    }
    if (addMovementToArms) {
        const float swing = clamp(angleZ, -maxArmsRotation, maxArmsRotation);
        const auto swingArm = [](const ref<transform>& arm, float angle) {
            // The swing is added to the arm's present angles, which keeps the animated pose
            // beneath it. This relies on the animation writing the arms anew each frame, or the
            // swing would add up.
            if (arm) arm->setLocalEulerAngles(arm->localEulerAngles() + vector3{angle, 0, 0});
        };
        swingArm(rightArm, -swing);
        swingArm(leftArm, swing);
    }
    if (!addMovementToHead || !headLookCenter) return;
    const float throttle = mainHoverBoardController->motorInput;
    // Hard reverse throttle turns the head at once; a lighter one does so only above the minimum
    // speed.
    const bool looksBack =
            throttle < 0 && (throttle < -0.8f || std::fabs(mainHoverBoardController->currentSpeed) > minBackwardVelocityToHeadRotation);
    headLookCenterCurrentRotation =
            lerp(headLookCenterCurrentRotation, looksBack ? maxHeadRotationBackward : 0, frameTime() * headRotationSpeed);
    headLookCenter->setLocalEulerAngles({0, headLookCenterCurrentRotation, 0});
}
