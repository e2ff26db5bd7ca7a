/*
 * Connects the collider components of a scene with the physics system. Switching on registers a
 * component and switching off takes it out; in between, a setter stores its value and, if the
 * component is registered, marks what has to be rebuilt. Each kind of collider describes itself in
 * fillShape, which writes its measures into a colliderShape. Questions about touching or bounds
 * flush pending changes first, so they answer for the values just set.
 */
#include "platform/graphics/meshRenderer.h"
#include "platform/physics/boxCollider.h"
#include "platform/physics/capsuleCollider.h"
#include "platform/physics/inside/physicsSystem.h"
#include "platform/physics/meshCollider.h"
#include "platform/physics/sphereCollider.h"
#include "platform/physics/terrainCollider.h"

// Grows when a collider is switched on or off; it also hands out the activation ids, so a later
// activation has the higher one.
static int activationChangeCount = 0;

static physicsSystem& physics() { return physicsSystem::get(); }

void collider::switchedOn() {
    activationId_ = ++activationChangeCount;
    activationStep_ = gameTime().stepCount;
    physics().add(*this);
}

// Storing the count is part of asking: a caller that keeps its own lastSeen hears of a change
// once, however many came between.
bool collider::hasAnyActivationChanged(int& lastSeen) { return std::exchange(lastSeen, activationChangeCount) != activationChangeCount; }

// During a physics step the current step does not count as done. Switched on at step 7, this holds
// from step 8 outside of a step, and from 9 within one.
bool collider::hasBeenSimulated() const { return gameTime().stepCount - gameTime().inPhysicsStep > activationStep_; }

void collider::switchedOff() {
    ++activationChangeCount;
    wasDisabledAlone_ = !isEnabled();
    physics().remove(*this);
}

void collider::markShapeDirty() {
    if (physicsCollider_) physics().markShapeDirty(*physicsCollider_);
}

void collider::setTrigger(bool state) {
    if (isTrigger == state) return;
    isTrigger.change(state);
    if (physicsCollider_) physics().markDirty(*physicsCollider_);
}

void collider::setMaterial(ref<frictionMaterial> m) {
    if (material() == m) return;
    material.change(m);
    if (physicsCollider_) physics().markMaterialsDirty();
}

void collider::ignore(ref<collider> other, bool ignored) {
    if (other && other != this) physics().ignore(*this, *other, ignored);
}

bool collider::touches(ref<collider> other) const {
    if (!physicsCollider_ || !other || !other->physicsCollider_) return false;
    physics().flush();
    const physicsCollider &a = *physicsCollider_, &b = *other->physicsCollider_;
    if (!a.bulletShape || !b.bulletShape) return false;
    // Two solid colliders give false even where they touch, since canTrigger wants a trigger and a
    // rigid body among them.
    return physicsSystem::canTrigger(a, b) && !physicsSystem::ignores(*this, *other) && a.touches(b);
}

ref<rigidBody> collider::body() const {
    // Until it is registered there is no attached body to ask, so the scene's hierarchy is
    // searched instead.
    if (!physicsCollider_) return object().getAbove<rigidBody>();
    const physicsBody* nearest = physics().bodyOf(*physicsCollider_);
    return nearest ? ref<rigidBody>(nearest->owner) : ref<rigidBody>();
}

bounds collider::box() const {
    if (physicsCollider_) physics().flush();
    if (physicsCollider_ && physicsCollider_->bulletShape) return physicsCollider_->box();
    const transform& t = object().transform;
    // The world scale goes into the shape here, so the pose below holds rotation and position
    // alone.
    const colliderShape s(*this, t.worldScale());
    if (!s.hasFiniteSize()) return {t.position(), {}};
    const bounds b = s.localBounds();
    const btTransform pose =
            btTransform(toBullet(t.rotation()), toBullet(t.position())) * btTransform(toBullet(s.orientation), toBullet(s.center));
    btVector3 low, high;
    btTransformAabb(toBullet(b.low()), toBullet(b.high()), 0, pose, low, high);
    return bounds::between(fromBullet(low), fromBullet(high));
}

/// The mesh that an object shows.
static const mesh* shownMesh(const sceneObject& o) {
    const auto r = o.get<meshRenderer>();
    return r ? r->mesh().get() : nullptr;
}

void boxCollider::dataLoaded() {
    const vector3 s = size;
    if (std::min({s.x, s.y, s.z}) < 0) logError("size: a box can't be smaller than nothing", this);
}

void boxCollider::created() {
    // A size of zero stands for not chosen yet. A mesh with half size (1, 2, 1) gives (2, 4, 2);
    // its centre is taken just where none was set, and without a mesh the size is one.
    if (size() == vector3::zero) {
        const mesh* m = shownMesh(object());
        if (m && center() == vector3::zero) center.change(m->box().center);
        size.change(m ? m->box().halfSize * 2 : vector3::one);
    }
}

void boxCollider::setCenter(vector3 c) {
    center.change(c);
    markShapeDirty();
}

void boxCollider::setSize(vector3 s) {
    size.change(s);
    markShapeDirty();
}

void boxCollider::fillShape(colliderShape& s) const {
    s.kind = colliderShape::kinds::box;
    s.center = center;
    s.halfSize = size() * 0.5f;
}

void sphereCollider::setCenter(vector3 c) {
    center.change(c);
    markShapeDirty();
}

void sphereCollider::setRadius(float r) {
    radius.change(r);
    markShapeDirty();
}

void sphereCollider::fillShape(colliderShape& s) const {
    s.kind = colliderShape::kinds::sphere;
    s.center = center;
    s.radius = radius;
}

void capsuleCollider::setCenter(vector3 c) {
    center.change(c);
    markShapeDirty();
}

void capsuleCollider::setRadius(float r) {
    radius.change(r);
    markShapeDirty();
}

void capsuleCollider::setHeight(float h) {
    height.change(h);
    markShapeDirty();
}

void capsuleCollider::setAxis(axes a) {
    axis.change(a);
    markShapeDirty();
}

void capsuleCollider::fillShape(colliderShape& s) const {
    s.kind = colliderShape::kinds::capsule;
    s.center = center;
    s.radius = radius;
    // height counts the round ends: height 2 and radius 0.5 leave 0.5 to either side of the
    // middle. Less height than two radii gives 0, a ball.
    s.halfLength = std::max(0.f, height * 0.5f - radius);
    // A capsule lies along y unless turned. Which way round the quarter turn goes does not matter,
    // as both ends are alike.
    if (axis() == axes::x) s.orientation = rotation::about(vector3::forward, 90);
    if (axis() == axes::z) s.orientation = rotation::about(vector3::right, 90);
}

void meshCollider::setMesh(ref<::mesh> m) {
    mesh.change(m);
    markShapeDirty();
}

void meshCollider::setConvex(bool c) {
    convex.change(c);
    markShapeDirty();
}

void meshCollider::fillShape(colliderShape& s) const {
    s.kind = colliderShape::kinds::mesh;
    s.isConvexMesh = convex;
    if (const ::mesh* m = mesh() ? mesh().get() : shownMesh(object())) s.collisionMesh = collisionMesh::of(*m);
}

void terrainCollider::setHeights(std::vector<float> newHeights, int newColumns, vector3 newSize) {
    heights.change(std::move(newHeights));
    columns.change(newColumns);
    size.change(newSize);
    markShapeDirty();
}

int terrainCollider::mainTextureAt(vector3 worldPosition) const {
    // A texel has textureCount weights in a row: 32 weights, 2 textures and 4 columns make 16
    // texels in 4 rows. Missing counts lead to 0 rows and so to texture 0, before anything is
    // divided by them.
    const int texelCount = textureCount * texelColumns > 0 ? static_cast<int>(textureWeights.size()) / textureCount : 0,
              rows = texelColumns > 0 ? texelCount / texelColumns : 0;
    if (rows <= 0) return 0;
    const vector3 position = worldPosition - object().transform.position(), extent = size;
    const int column = clamp(toInt(position.x / extent.x * static_cast<float>(texelColumns)), 0, texelColumns - 1);
    const int row = clamp(toInt(position.z / extent.z * static_cast<float>(rows)), 0, rows - 1);
    const auto first = textureWeights.begin() + (row * texelColumns + column) * textureCount;
    return static_cast<int>(std::max_element(first, first + textureCount) - first);
}

void terrainCollider::fillShape(colliderShape& s) const {
    s.kind = colliderShape::kinds::terrain;
    // Centred on half its size, the terrain has its corner, not its middle, at the object's
    // position.
    s.center = s.halfSize = size() * 0.5f;
    s.heights = &heights();
    s.columns = columns;
}
