// Where the rig stands: at the character, behind it with a delay, or at the hips of the dead.
#include "camera/headBob.h"
#include "camera/playerCamera.h"
#include "damage/applyDamage.h"

/// How far the character has moved since the last frame.
vector3 playerCamera::wayOfTarget() {
    if (!targetToFollow) return {};
    const vector3 now = targetToFollow->position(), before = std::exchange(lastFollowed, now);
    return std::exchange(lastTarget, targetToFollow) == targetToFollow ? now - before : vector3();
}
void playerCamera::followTarget(vector3 moved, float deltaTime) {
    if (!targetToFollow) return;
    transform& root = *playerCameraTransform;
    const vector3 target = targetToFollow->position(), home = target + root.directionToWorld(currentState->pivotParentPositionOffset);
    const auto glideTo = [&](vector3 place) {
        const vector3 from = root.position() + moved;  // who runs on is caught up with all the same
        const vector3 next = moveToward(from, place, std::max(distance(from, target), 1.f) * deltaTime);
        root.setPosition(next);
        return next == place;
    };
    if (smoothReturn && distance(root.position() + moved, home) > 6) smoothReturn = false;     // who gets up elsewhere is there at once
    if (smoothFollow) {
        const vector3 place = target - root.up() / 1.5f;
        if (!smoothGo) root.setPosition(place);
        else if (glideTo(place)) smoothGo = false;
    } else if (smoothReturn) {
        if (glideTo(home)) smoothReturn = false;
    } else if (isFollowingSmoothly()) followSmoothly(deltaTime);
    else root.setPosition(home);
}
void playerCamera::followSmoothly(float deltaTime) {
    const vector3 from = playerCameraTransform->position(), target = targetToFollow->position();
    float time = playerAiming ? smoothCameraFollowSpeedOnAim : smoothCameraFollowSpeed;
    if (distance(from, target) > smoothCameraFollowMaxDistance) time *= smoothCameraFollowMaxDistanceSpeed;
    playerCameraTransform->setPosition(smoothDamp(from, target, cameraVelocity, time, deltaTime));
}
/// Stairs lift the body in jerks; the view rises evenly, and on a ramp or a lift as fast as the body.
void playerCamera::softenSteps(vector3 moved, float deltaTime) {
    if (deltaTime <= 0) return;
    const float rise = dot(moved, playerCameraTransform->up());
    const bool walks = onGround && std::fabs(rise) < 0.5f;
    steadyRise = lerp(steadyRise, walks ? rise / deltaTime : 0, deltaTime * 3);
    if (walks) stepLag -= rise - steadyRise * deltaTime;
    stepLag = lerp(stepLag, 0, deltaTime * 12);
}
void playerCamera::activateUseSmoothCameraFollowStateDuration(float duration) {
    smoothCameraFollowSpeed = originalSmoothCameraFollowSpeed;
    useSmoothCameraFollowRoutine = activateUseSmoothCameraFollowStateDurationRoutine(duration);
}
routine playerCamera::activateUseSmoothCameraFollowStateDurationRoutine(float duration) {
    const afterRun follows(useSmoothCameraFollow, originalUseSmoothCameraFollowValue, useSmoothCameraFollowRoutine);
    const afterRun speed(smoothCameraFollowSpeed, originalSmoothCameraFollowSpeed, useSmoothCameraFollowRoutine);
    useSmoothCameraFollow = true;
    co_await seconds(duration);
    while (smoothCameraFollowSpeed > 0) {
        smoothCameraFollowSpeed -= getCurrentDeltaTime();
        co_await nextFrame();
    }
}

void playerCamera::death(bool state, bool followHips) {
    dead = state;
    if (state) strafeModeActivateFromNoTargetsFoundActive = false;     // a fall has ended it
    const bool isOnlyFelled = followHips && playerControllerSceneObject && !applyDamage::checkIfDead(playerControllerSceneObject);
    if (state && !isOnlyFelled) setLookAtTargetState(false, nullptr);          // who gets up again still knows whom he fights
    if (state) fixPlayerZPositionRoutine.stop();
    if (headBobManager) headBobManager->playerAliveOrDead(state);
    if (state && (firstPersonActive || !followHips)) return;
    targetToFollow = state ? hipsTransform : playerControllerSceneObject ? ref<transform>(&playerControllerSceneObject->transform) : nullptr;
    smoothFollow = smoothGo = state;
    smoothReturn = !state;
}
