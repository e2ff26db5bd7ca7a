#include "character/gravity/artificialObjectGravity.h"
#include "blocks/easedMove.h"
#include "blocks/ground.h"
#include "character/gravity/gravitySystem.h"
#include "platform/physics/collider.h"
#include "platform/physics/collision.h"
#include "platform/physics/queries.h"
#include "platform/physics/rigidBody.h"
#include "platform/scene/layers.h"

ref<sceneObject> looseObjectOf(const ref<sceneObject>& part) {
    const auto body = part ? part->getAbove<rigidBody>() : nullptr;
    return isDynamic(body) && !body->object().getAbove<gravitySystem>() ? &body->object() : part;
}

void artificialObjectGravity::created() {
    if (!(normal == vector3::zero) || useCenterPointActive) setCurrentGravity(normal);
}

void artificialObjectGravity::initialize() {
    if (std::exchange(objectActivated, true)) return;
    mainRigidbody = object().get<rigidBody>();
    mainCollider = object().get<collider>();
    originalGravityForce = gravityForce;
}

void artificialObjectGravity::enableGravity(layerMask newLayer, ref<frictionMaterial> newHighFrictionMaterial, vector3 normalDirection) {
    layer = newLayer;
    highFrictionMaterial = newHighFrictionMaterial;
    setCurrentGravity(normalDirection);
    normalAssigned = false;
}

void artificialObjectGravity::setCurrentGravity(vector3 newNormal) {
    initialize();
    if (mainRigidbody) mainRigidbody->setUseGravity(false);
    normal = newNormal;
    normalAssigned = true;
}

void artificialObjectGravity::setUseCenterPointActiveState(bool state, ref<transform> newCenterPoint) {
    useCenterPointActive = state;
    currentCenterPoint = newCenterPoint;
}

void artificialObjectGravity::setUseCenterPointListForRigidbodiesState(bool state, const std::vector<ref<transform>>& newCenterPointList) {
    useCenterPointListForRigidbodies = state;
    centerPointList = newCenterPointList;
}

void artificialObjectGravity::setGravityForceValue(bool setOriginal, float newValue) {
    gravityForce = setOriginal ? originalGravityForce : newValue;
}

void artificialObjectGravity::removeGravity() {
    if (mainRigidbody) mainRigidbody->setUseGravity(true);
    removeGravityComponent();
}

void artificialObjectGravity::removeGravityComponent() {
    object().setLayer(0);
    removeJustGravityComponent();
}

// at once: another gravity comes as a new component
void artificialObjectGravity::removeJustGravityComponent() { world().destroyNow(this); }

void artificialObjectGravity::step() {
    if (!active) return;
    if (!mainRigidbody) return removeGravityComponent();
    if (mainRigidbody->isKinematic) return;
    const vector3 direction = pullDirection(object().transform.position(), currentCenterPoint);
    if (onGround != highFrictionApplied && mainCollider) {
        highFrictionApplied = onGround;
        mainCollider->setMaterial(onGround ? highFrictionMaterial : ref<frictionMaterial>());
    }
    mainRigidbody->addForce(direction * gravityForce, forceMode::acceleration);
    restOnGround(direction);
}

vector3 artificialObjectGravity::pullDirection(vector3 position, ref<transform>& chosenCenter) const {
    if (!useCenterPointActive) return normal;
    if (useCenterPointListForRigidbodies) {
        float leastDistance = endless;
        for (const auto& point : centerPointList)
            if (point && distance(point->position(), position) < leastDistance)
                leastDistance = distance(point->position(), position), chosenCenter = point;
    }
    if (!chosenCenter) return normal;
    return normalized(chosenCenter->position() - position) * (useInverseDirectionToCenterPoint ? -1.f : 1.f);
}

vector3 artificialObjectGravity::gravityAt(vector3 position) const {
    ref<transform> center = currentCenterPoint;
    return pullDirection(position, center) * gravityForce;
}

void artificialObjectGravity::restOnGround(vector3 direction) {
    rayHit hit;
    transform& t = object().transform;
    const vector3 half = mainCollider ? mainCollider->box().halfSize : t.localScale() * 0.5f;
    const float halfExtent = std::fabs(direction.x) * half.x + std::fabs(direction.y) * half.y + std::fabs(direction.z) * half.z;
    if (direction == vector3::zero || !castRay(t.position(), direction, hit, halfExtent + rayDistance, layer)) {
        onGround = false;
        return;
    }
    if (hit.collider->isTrigger || isDynamic(hit.body)) return;
    onGround = true;
    if (dot(mainRigidbody->velocity(), direction) > 0.01f) return;  // it still falls
    const float speedLoss = gravityForce * 0.6f * frameTime();      // as on any ground: it comes to rest, and whoever pushes it moves it
    mainRigidbody->setVelocity(moveToward(mainRigidbody->velocity(), vector3(), speedLoss));
    if (hit.distance > halfExtent) t.move(direction * std::min(hit.distance - halfExtent, frameTime() * groundAdherence));
}

/// What was thrown takes the wall that it meets for its floor.
void artificialObjectGravity::collisionEntered(const collision& c) { collisionStayed(c); }

void artificialObjectGravity::collisionStayed(const collision& c) {
    if (!active || normalAssigned || !mainRigidbody || mainRigidbody->isKinematic) return;
    if (c.contacts.empty() || c.otherObject->layer() == layerIndexNamed("Ignore Raycast")) return;
    rayHit hit;
    if (!castRay(object().transform.position(), -c.contacts[0].normal, hit, 3, layer) || hit.collider->isTrigger || isDynamic(hit.body))
        return;
    normal = -hit.normal;
    hitPoint = hit.point;
    if (!object().hasTag("turret")) return;
    if (normal == vector3::down) return removeGravity();
    normalAssigned = true;
    mountRoutine = mountTurret();
}

routine artificialObjectGravity::mountTurret() {
    mainRigidbody->setUseGravity(true);
    mainRigidbody->setKinematic(true);
    transform& t = object().transform;
    const rotation from = t.rotation(), to = alignedToNormal(-normal, t);
    easedMove ease = easedMove::atSpeed(1, 3);
    for (float fraction = 0; fraction < 1;) {
        fraction += frameTime() * 3;
        t.setRotation(slerp(from, to, fraction));
        t.setPosition(lerp(t.position(), hitPoint + t.up() * 0.5f, ease.nextLerpFactor()));
        co_await nextFrame();
    }
    object().setLayer(0);
    if (!(normal == vector3::down)) co_return;
    object().send("enabledKinematic", false);
    removeGravity();
}
