// Where the rig stands: at the character, behind it with a delay, or at the hips of the dead.
#include "camera/headBob.h"
#include "camera/inside/playerCamera.h"
#include "damage/applyDamage.h"

/// How far the character has moved by himself since the last frame, without what carries him and the rig.
vector3 playerCamera::internals::measureTargetMovement() {
    if (!rig.targetToFollow) return {};
    const auto parent = rig.playerCameraTransform->parent();
    const vector3 position = rig.targetToFollow->position(),
                  lastLocalPosition = std::exchange(lastLocalTargetPosition, parent ? parent->pointToLocal(position) : position);
    const bool targetChanged = std::exchange(lastFollowed, rig.targetToFollow) != rig.targetToFollow,
               parentChanged = std::exchange(lastParent, parent) != parent;
    return targetChanged || parentChanged ? vector3() : position - (parent ? parent->pointToWorld(lastLocalPosition) : lastLocalPosition);
}

/// `smoothFollow`: at the hips of who lies there; `smoothGo`, `smoothReturn`: still on the way there, or back.
void playerCamera::internals::followTarget(vector3 movement, float deltaTime) {
    if (!rig.targetToFollow) return;
    transform& root = *rig.playerCameraTransform;
    const vector3 target = rig.targetToFollow->position(), from = root.position() + movement;  // who runs on is caught up with all the same
    const vector3 goal =
            smoothFollow ? target - root.up() / 1.5f : target + root.directionToWorld(rig.currentState->pivotParentPositionOffset);
    if (!smoothFollow && distance(from, goal) > 6) smoothReturn = false;  // who gets up elsewhere is there at once
    bool& isCatchingUp = smoothFollow ? smoothGo : smoothReturn;
    if (isCatchingUp) {
        const vector3 next = moveToward(from, goal, std::max(distance(from, target), 1.f) * deltaTime);
        root.setPosition(next);
        isCatchingUp = next != goal;
    } else if (rig.useSmoothCameraFollow && !rig.firstPersonActive && !smoothFollow) {
        float smoothTime = rig.playerAiming ? rig.smoothCameraFollowSpeedOnAim : rig.smoothCameraFollowSpeed;
        if (distance(root.position(), target) > rig.smoothCameraFollowMaxDistance) smoothTime *= rig.smoothCameraFollowMaxDistanceSpeed;
        root.setPosition(smoothDamp(root.position(), target, cameraVelocity, smoothTime, deltaTime));
    } else root.setPosition(goal);
}

/// On stairs the view follows the low-pass of the climb (time constant 1/3 s); what a step has beyond that is a lag, which
/// decays with 1/12 s.
void playerCamera::internals::updateStairLag(vector3 movement, float deltaTime) {
    if (deltaTime <= 0) return;
    const float rise = dot(movement, rig.playerCameraTransform->up());
    const bool walks = rig.onGround && std::fabs(rise) < 0.5f;
    riseSpeed = lerp(riseSpeed, walks ? rise / deltaTime : 0, deltaTime * 3);
    if (walks) stairLag -= rise - riseSpeed * deltaTime;
    stairLag = lerp(stairLag, 0, deltaTime * 12);
}

void playerCamera::activateUseSmoothCameraFollowStateDuration(float duration) {
    smoothCameraFollowSpeed = inner->originalSmoothCameraFollowSpeed;
    inner->useSmoothCameraFollowRoutine = internals::activateUseSmoothCameraFollowStateDurationRoutine(*this, duration);
}

routine playerCamera::internals::activateUseSmoothCameraFollowStateDurationRoutine(playerCamera& rig, float duration) {
    const setOnExit resetFollow(rig.useSmoothCameraFollow, rig.originalUseSmoothCameraFollowValue, rig.inner->useSmoothCameraFollowRoutine);
    const setOnExit resetSpeed(rig.smoothCameraFollowSpeed, rig.inner->originalSmoothCameraFollowSpeed,
            rig.inner->useSmoothCameraFollowRoutine);
    rig.useSmoothCameraFollow = true;
    co_await seconds(duration);
    while (rig.smoothCameraFollowSpeed > 0) {
        rig.smoothCameraFollowSpeed -= rig.getCurrentDeltaTime();
        co_await nextFrame();
    }
}

void playerCamera::death(bool state, bool followHips) {
    dead = state;
    if (state) strafeModeActivateFromNoTargetsFoundActive = false;  // a fall has ended it
    const bool isOnlyFelled = followHips && playerControllerSceneObject && !applyDamage::checkIfDead(playerControllerSceneObject);
    if (state && !isOnlyFelled) setLookAtTargetState(false, nullptr);  // who gets up again still knows whom he fights
    if (state) inner->fixPlayerZPositionRoutine.stop();
    if (headBobManager) headBobManager->playerAliveOrDead(state);
    if (state && (firstPersonActive || !followHips)) return;
    targetToFollow = state                ? hipsTransform
            : playerControllerSceneObject ? ref<transform>(&playerControllerSceneObject->transform)
                                          : nullptr;
    inner->smoothFollow = inner->smoothGo = state;
    inner->smoothReturn = !state;
}
