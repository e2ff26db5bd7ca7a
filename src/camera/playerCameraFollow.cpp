// Where the rig stands: at the character, behind it with a delay, or at the hips of the dead.
#include "camera/headBob.h"
#include "camera/playerCamera.h"

void playerCamera::followTarget(float deltaTime) {
    if (!targetToFollow) return;
    transform& root = *playerCameraTransform;
    const vector3 from = root.position(), target = targetToFollow->position();
    const auto glideTo = [&](vector3 place) {
        root.setPosition(moveToward(from, place, std::max(distance(from, target), 1.f) * deltaTime));
        return root.position() == place;
    };
    if (smoothFollow) {
        const vector3 place = target - root.up() / 1.5f;
        if (!smoothGo) root.setPosition(place);
        else if (glideTo(place)) smoothGo = false;
    } else if (smoothReturn) {
        if (glideTo(target)) smoothReturn = false;
    } else if (isFollowingSmoothly()) followSmoothly(deltaTime);
    else root.setPosition(target + root.directionToWorld(currentState->pivotParentPositionOffset));
}
void playerCamera::followSmoothly(float deltaTime) {
    const vector3 from = playerCameraTransform->position(), target = targetToFollow->position();
    float time = playerAiming ? smoothCameraFollowSpeedOnAim : smoothCameraFollowSpeed;
    if (distance(from, target) > smoothCameraFollowMaxDistance) time *= smoothCameraFollowMaxDistanceSpeed;
    playerCameraTransform->setPosition(smoothDamp(from, target, cameraVelocity, time, deltaTime));
}
/// Stairs lift the body in jerks; the view rises evenly.
void playerCamera::softenSteps(float deltaTime) {
    if (!targetToFollow) return;
    const vector3 now = targetToFollow->position();
    const float rise = dot(now - std::exchange(lastFollowed, now), playerCameraTransform->up());
    if (onGround && std::fabs(rise) < 0.5f) stepLag -= rise;
    stepLag = lerp(stepLag, 0, deltaTime * 12);
}
void playerCamera::activateUseSmoothCameraFollowStateDuration(float duration) {
    smoothCameraFollowSpeed = originalSmoothCameraFollowSpeed;
    useSmoothCameraFollowRoutine = activateUseSmoothCameraFollowStateDurationRoutine(duration);
}
routine playerCamera::activateUseSmoothCameraFollowStateDurationRoutine(float duration) {
    useSmoothCameraFollow = true;
    co_await seconds(duration);
    while (smoothCameraFollowSpeed > 0) {
        smoothCameraFollowSpeed -= getCurrentDeltaTime();
        co_await nextFrame();
    }
    smoothCameraFollowSpeed = originalSmoothCameraFollowSpeed;
    useSmoothCameraFollow = originalUseSmoothCameraFollowValue;
}

void playerCamera::death(bool state, bool followHips) {
    dead = state;
    if (headBobManager) headBobManager->playerAliveOrDead(state);
    if (firstPersonActive || (state && !followHips)) return;
    targetToFollow = state ? hipsTransform : playerControllerSceneObject ? ref<transform>(&playerControllerSceneObject->transform) : nullptr;
    smoothFollow = smoothGo = state;
    smoothReturn = !state;
}
