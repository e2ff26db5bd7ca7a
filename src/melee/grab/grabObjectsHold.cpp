#include "blocks/aimRay.h"
#include "blocks/easedMove.h"
#include "blocks/lookInput.h"
#include "camera/playerCamera.h"
#include "character/locomotion/playerControllerHeld.h"
#include "core/behaviours/outlineObjectSystem.h"
#include "devices/world/movableDoor.h"
#include "devices/world/railMechanism.h"
#include "input/playerInputManager.h"
#include "melee/grab/grabObjects.h"
#include "platform/graphics/particles.h"
#include "platform/physics/collider.h"
#include "platform/physics/hingeJoint.h"
#include "platform/physics/queries.h"
#include "platform/ui/uiSlider.h"

// A thing in somebody's power: it hangs before the view, slides on its rail, turns or swings.

void grabObjects::updateHoldWithoutHands() {
    if (frameTime() <= 0 || !mainCameraTransform) return;
    if (rail) slideOnRail();
    else if (gear) objectHeld->transform.turn({0, 0, 150 * frameTime()});
    else if (usingDoor) swingDoor();
    else updateFloating();
    if (smoke && grabZoneTransform) {
        smoke->transform.lookAt(grabZoneTransform->position());
        if (const auto smokeParticles = smoke->getBelow<::particles>())
            smokeParticles->startSpeed = distance(smoke->transform.position(), grabZoneTransform->position()) / 2;
    }
}

// Floating

float grabObjects::smallestHalfSizeOf(const sceneObject& object) {
    float smallest = endless;
    for (const auto& part : object.allBelow<collider>()) {
        const vector3 halfSize = part->box().halfSize;
        if (!part->isTrigger) smallest = std::min({smallest, halfSize.x, halfSize.y, halfSize.z});
    }
    return smallest == endless ? 0.1f : smallest;
}

void grabObjects::beginHoldWithoutHands() {
    if (rail && mainCameraTransform) railAngle = angleBetween(objectHeld->transform.forward(), mainCameraTransform->forward());
    if (usingDoor && playerControllerManager) playerControllerManager->hold(playerController::held::look, this);
    if (regularObject) beginFloating();
}

void grabObjects::beginFloating() {
    currentMaxDistanceHeld = maxDistanceHeld;
    if (!grabInFixedPosition || !mainCameraTransform) return;
    const vector3 position = objectHeld->transform.position();
    fixedHoldOffset = mainCameraTransform->directionToLocal(position - mainCameraTransform->position());
    currentMaxDistanceHeld = length(fixedHoldOffset) + holdDistance;
    holdDistance = 0;
}

void grabObjects::updateFloating() {
    if ((grabbed || timer > 3) && isTooFarAway()) return releaseObject();  // or something keeps it from coming
    const ref<rigidBody> body = held.body();
    if (!body) return releaseObject();
    // As much of the way as this frame has time for, whatever its length, so that it never swings past its place.
    const vector3 offset = nearestReachable(holdPoint()) - objectHeld->transform.position();
    const auto bearerBody = bearer().get<rigidBody>();
    const vector3 bearerVelocity = bearerBody ? bearerBody->velocity() : vector3();
    body->setVelocity(bearerVelocity
            + withLengthAtMost(offset * ((1 - std::exp(-holdSpeed * frameTime())) / frameTime()) - bearerVelocity, maxHeldSpeed));
    updateHeldRotation();
}

/// By its distance from him: a quick turn leaves it where it is.
bool grabObjects::isTooFarAway() const {
    return mainCameraTransform
            && distance(bearerCenter(), objectHeld->transform.position()) > distance(bearerCenter(), holdPoint()) + currentMaxDistanceHeld;
}

/// Counted from the holder, however far behind him the camera is.
vector3 grabObjects::holdPoint() const {
    if (const auto aimed = fixedViewAim()) return aimed->position();
    const transform& eye = *mainCameraTransform;
    if (grabInFixedPosition) return eye.position() + eye.directionToWorld(fixedHoldOffset) + eye.forward() * holdDistance;
    return aimRay(eye, bearerCenter()).at(holdDistance + objectHeld->transform.localScale().x);
}

ref<transform> grabObjects::fixedViewAim() const {
    const bool isFixedView = playerCameraManager && (playerCameraManager->using2_5ViewActive || playerCameraManager->useTopDownView);
    return isFixedView ? playerCameraManager->getCurrentLookDirection2_5d() : nullptr;
}

vector3 grabObjects::bearerCenter() const { return bearer().transform.position() + bearer().transform.up(); }

/// The place nearest to there that it gets to from its holder: around him, not through him, and before the wall.
vector3 grabObjects::nearestReachable(vector3 target) const {
    const vector3 up = bearer().transform.up(), from = bearerCenter();
    const vector3 halfSize = mainCollider ? mainCollider->box().halfSize : vector3::one * 0.4f;
    const float minDistance = std::min({halfSize.x, halfSize.y, halfSize.z}) + heldRadius * 1.5f + 0.1f,
                maxHeight = std::max({halfSize.x, halfSize.y, halfSize.z}) + heldRadius;
    const vector3 horizontal = projectOnPlane(target - from, up);
    if (length(horizontal) < minDistance && std::fabs(dot(target - from, up)) < maxHeight) {
        const vector3 direction = length(horizontal) > 0.01f ? normalized(horizontal) : bearer().transform.forward();
        target += direction * minDistance - horizontal;
    }
    const float angle = signedAngle(projectOnPlane(objectHeld->transform.position() - from, up), projectOnPlane(target - from, up), up);
    if (std::fabs(angle) > 60) target = from + rotation::about(up, signOf(angle) * 60 - angle) * (target - from);
    const vector3 toTarget = target - from;
    for (const rayHit& hit : castSphereAll(from, heldRadius * 0.9f, toTarget, length(toTarget), layerMask::all))
        if (hit.distance > 0 && isBlockingHit(hit)) return from + normalized(toTarget) * hit.distance;
    return target;
}

bool grabObjects::isBlockingHit(const rayHit& hit) const {
    const transform& hitTransform = hit.object->transform;
    if (hit.collider->isTrigger || hitTransform.isSameOrBelow(&bearer().transform)) return false;
    return !(objectHeld && (hitTransform.isSameOrBelow(&objectHeld->transform) || (hit.body && hit.body == held.body())));
}

/// It turns as a body does, so that it stays smooth between two steps; otherwise it keeps its stance.
void grabObjects::updateHeldRotation() {
    const ref<rigidBody> body = held.body();
    vector3 angularVelocity;
    if (rotatingObject) return void(pendingRotation += lookDelta());
    if (grabInFixedPosition ? rotateToCameraInFixedPosition : rotateToCameraInFreePosition) {
        const rotation current = objectHeld->transform.rotation(),
                       next = slerp(current, mainCameraTransform->rotation(), 1 - std::exp(-rotationSpeed * frameTime()));
        const rotation delta = next * inverse(current);
        // The angular velocity of a small turn, the shorter way round: 2 (x, y, z) / t of its quaternion.
        angularVelocity = vector3{delta.x, delta.y, delta.z} * (signOf(delta.w) * 2 / frameTime());
    } else if (body->freezeRotation) return;
    body->setFreezeRotation(lengthSquared(angularVelocity) < 1e-8f);
    body->setAngularVelocity(angularVelocity);
}

/// In each step as far as the look has gone since the last one.
void grabObjects::applyManualRotation() {
    // rotateSpeed counts 57ths of a degree for a unit of the look: one factor makes degrees of them, the other radians.
    const vector2 angularVelocity =
            std::exchange(pendingRotation, {}) * (rotateSpeed * degreesToRadians * degreesToRadians / gameTime().fixedStep);
    held.body()->setFreezeRotation(false);
    held.body()->setAngularVelocity(mainCameraTransform->right() * angularVelocity.y - mainCameraTransform->up() * angularVelocity.x);
}

vector2 grabObjects::lookDelta() const {
    return playerInput ? lookDeltaFor(playerInput->getPlayerMouseAxis(), playerInput->getPlayerMouseMotion(), inputFrameTime()) : vector2();
}

// Nearer and farther

/// A notch of the wheel goes as far at any frame rate.
void grabObjects::changeGrabbedZoom(int zoomType) {
    stopResetFixedGrabedTransformPositionRoutine();
    holdDistance += (zoomType > 0 ? zoomSpeed : -zoomSpeed) * 0.02f;
    if (!grabInFixedPosition) holdDistance = clamp(holdDistance, minZoomDistance, maxZoomDistance);
    else
        holdDistance =
                clamp(holdDistance, std::min(closestHoldDistanceInFixedPosition - length(fixedHoldOffset), 0.f), currentMaxDistanceHeld);
}

void grabObjects::resetFixedGrabedTransformPosition() { setFixedGrabbedTransformRoutine = resetFixedGrabedTransformPositionRoutine(); }

routine grabObjects::resetFixedGrabedTransformPositionRoutine() {
    const float defaultDistance = orignalHoldDistance + currentGrabExtraDistance,
                targetDistance = grabInFixedPosition ? 0 : defaultDistance;
    const vector3 target = vector3::forward * defaultDistance;
    easedMove ease = easedMove::atSpeed(grabInFixedPosition ? distance(fixedHoldOffset, target) + std::fabs(holdDistance)
                                                            : std::fabs(holdDistance - defaultDistance),
            zoomSpeed);
    while (distance(fixedHoldOffset, target) > 0.01f || std::fabs(holdDistance - targetDistance) > 0.001f) {
        const float fraction = ease.nextLerpFactor();
        fixedHoldOffset = lerp(fixedHoldOffset, target, fraction);
        holdDistance = lerp(holdDistance, targetDistance, fraction);
        co_await nextFrame();
    }
}

// Rails and doors

/// It goes the way one turns to from where it was looked at; a look at the thing itself stops it.
void grabObjects::slideOnRail() {
    transform& objectTransform = objectHeld->transform;
    const float angle = angleBetween(objectTransform.forward(), mainCameraTransform->forward());
    const ray view = aimRay(*mainCameraTransform, bearerCenter());
    rayHit hit;
    if (findSolid(view.origin, view.direction, hit, maxDistanceGrab, layer, {&bearer().transform})
            && hit.object->transform.isSameOrBelow(&objectTransform))
        railAngle = angle;
    const float slideSign = std::fabs(angle - railAngle) < 10 ? 0 : signOf(railAngle - angle);
    objectTransform.move(objectTransform.forward() * (slideSign * frameTime() * currentRailMechanism->displaceRailSpeed));
}

void grabObjects::swingDoor() {
    if (!currentMovableDoor) return;
    transform& door = objectHeld->transform;
    const float turnAngle = currentConfigurableJoint->axis.y * lookDelta().y * std::min(currentMovableDoor->rotationSpeed * 0.02f, 1.f);
    vector3 next = door.localEulerAngles() + door.up() * turnAngle;
    const vector2 limits = currentMovableDoor->limitXAxis;
    next.y = wrap(next.y, 360);
    next.y = next.y > 180 ? clamp(next.y, limits.y, 360) : clamp(next.y, 0, limits.x);
    door.setLocalEulerAngles(next);
}

// What one sees of it

void grabObjects::setHoldEffects(bool state) {
    const bool isFloating = !carryingPhysicalObject;
    enableOrDisableFoundObjectToGrabCursor(false);
    enableOrDisableGrabObjectCursor(false);
    if (powerSlider) powerSlider->setValue(0);
    const auto outline = objectHeld && isFloating && enableTransparency ? objectHeld->getBelow<outlineObjectSystem>(true) : nullptr;
    if (outline) outline->setTransparencyState(state, state ? pickableShader : nullptr, alphaTransparency);
    const bool showsParticles = state && isFloating && useGrabbedParticles && currentGrabMode == grabMode::powers;
    for (std::size_t i = 0; i < particles.size() && i < 2; ++i)
        if (particles[i]) particles[i]->setActive(showsParticles && i == 0);
    if (const auto oldSmoke = std::exchange(smoke, nullptr)) world().destroy(oldSmoke);
    if (!showsParticles || particles.size() < 4 || !particles[3]) return;
    smoke = world().copy(particles[3], objectHeld->transform.position(), {}, objectHeld);
    smoke->setActive(true);
}
