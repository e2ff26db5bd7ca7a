/*
 * Moves, turns and signals in small steps, most of them scaled by the time since the last turn.
 * The followers share two helpers that cover a fraction of the remaining way, and differ in whom
 * they move and where their time comes from. SceneObjectViewHandler builds a separate view object
 * and hands it to an InterpolateTransform, which then moves it in place of its own object.
 */
#include "ai/support/common/movers.h"
#include "ai/support/tools/EngineTime.h"

namespace PlixModules::PlixCommonGameLibrary::Gameplay {

void TimedSignal::LoadBalancedUpdate(float deltaTime) {
    elapsed += deltaTime;
    // Waits until the time is exceeded, not just reached: with invokeAfter 1 and turns of 0.4
    // seconds it signals on the third, at 1.2.
    if (invokeAfter >= elapsed) return;
    setEnabled(false);  // whatever the signal does, it came once
    signal();
    world().destroy(this);
}

void TransformRotate::LoadBalancedUpdate(float deltaTime) {
    transform& ownTransform = object().transform;
    const rotation deltaRotation = rotation::about(axis, angle * deltaTime);
    // The order of the factors decides whose axes count: the step on the right turns about the
    // object's own, on the left about the world's.
    if (relativeTo == Space::Self) ownTransform.setLocalRotation(ownTransform.localRotation() * deltaRotation);
    else ownTransform.setRotation(deltaRotation * ownTransform.rotation());
}

void TransformTranslate::LoadBalancedUpdate(float deltaTime) {
    if (space == Space::Self) object().transform.moveInOwnAxes(translation * deltaTime);
    else object().transform.move(translation * deltaTime);
}

void SetPositionToAverage::LoadBalancedUpdate(float) {
    vector3 sum;
    int count = 0;
    for (const auto& t : transforms)
        if (t) sum += t->position(), ++count;
    // Only transforms that still exist are counted, so one missing out of three means dividing by
    // two. With none left the position stays as it is, which also avoids dividing by zero.
    if (count && transformToSetPosition) transformToSetPosition->setPosition(sum / static_cast<float>(count));
}

// Following

static void approachPosition(transform& follower, const transform& target, float fraction) {
    // Covers a share of what remains, so the steps shrink: at speed 10 and 0.02 seconds the share
    // is 0.2, and a distance of 1 becomes 0.8, then 0.64.
    follower.setPosition(lerp(follower.position(), target.position(), fraction));
}

static void approachRotation(transform& follower, const transform& target, float fraction) {
    follower.setRotation(lerp(follower.rotation(), target.rotation(), fraction));
}

void InterpolateTransform::LoadBalancedUpdate(float) {
    if (!interpolatedTransform || !targetTransform) return;
    // The time passed in is ignored, since LoadBalancerConfig() here does not ask for a delta
    // time.
    const float deltaTime = PlixUtilities::EngineTime::DeltaTime();
    if (lerpPosition) SetViewTransformPosition(deltaTime);
    if (lerpRotation) SetViewTransformRotation(deltaTime);
}

void InterpolateTransform::SetViewTransformPosition(float deltaTime) {
    approachPosition(*interpolatedTransform, *targetTransform, positionLerpSpeed * deltaTime);
}

void InterpolateTransform::SetViewTransformRotation(float deltaTime) {
    approachRotation(*interpolatedTransform, *targetTransform, rotationLerpSpeed * deltaTime);
}

void InterpolatedTransformVelocityWIP::frame() {
    if (!transformToFollow) return;
    if (lerpPosition) SetViewTransformPosition(transformToFollow, frameTime());
    if (lerpRotation) SetViewTransformRotation(transformToFollow, frameTime());
}

void InterpolatedTransformVelocityWIP::SetViewTransformPosition(ref<transform> followTarget, float deltaTime) {
    approachPosition(object().transform, *followTarget, static_cast<float>(positionLerpSpeed) * deltaTime);
}

void InterpolatedTransformVelocityWIP::SetViewTransformRotation(ref<transform> followTarget, float deltaTime) {
    approachRotation(object().transform, *followTarget, static_cast<float>(rotationLerpSpeed) * deltaTime);
}

// What one sees of a thing

void SceneObjectViewHandler::start() {
    CreateViewObject();
    if (!interpolateTransform || !viewSceneObject) return;
    // Redirected before it is enabled, so that its first turn moves the view and not its own
    // object. Its targetTransform is not set here.
    interpolateTransform->interpolatedTransform = &viewSceneObject->transform;
    interpolateTransform->setEnabled(true);
}

/// Below its thing for the order's sake, but moved by nobody except its follower.
void SceneObjectViewHandler::CreateViewObject() {
    viewSceneObject = world().create(object().name + " view", &object());
    if (!viewSceneObject) return;
    viewSceneObject->transform.setFollowsParent(false);
    viewSceneObject->transform.setPose(object().transform.position(), object().transform.rotation());
    // The view does not follow its parent, so it takes the world scale as its own, just as it took
    // the world pose.
    viewSceneObject->transform.setLocalScale(object().transform.worldScale());
    for (const auto& part : viewSceneObjects)
        if (part) part->transform.setParent(&viewSceneObject->transform, false);
}

void SceneObjectViewHandler::switchedOn() {
    // There is no view until start() has made one.
    if (viewSceneObject) viewSceneObject->setActive(true);
}

void SceneObjectViewHandler::switchedOff() {
    if (viewSceneObject) viewSceneObject->setActive(false);
}

void SceneObjectViewHandler::removedFromScene() { world().destroyNow(viewSceneObject); }

}
