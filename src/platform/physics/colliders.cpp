#include "platform/physics/boxCollider.h"
#include "platform/physics/capsuleCollider.h"
#include "platform/physics/meshCollider.h"
#include "platform/physics/sphereCollider.h"
#include "platform/physics/terrainCollider.h"
#include "platform/graphics/meshRenderer.h"
#include "platform/physics/inside/physicsSystem.h"

static int lastGeneration = 0;
static physicsSystem& physics() { return physicsSystem::get(); }

void collider::switchedOn() {
    generation_ = ++lastGeneration;
    placedInStep_ = gameTime().stepCount;
    physics().enter(*this);
}
bool collider::pollChanges(int& since) { return std::exchange(since, lastGeneration) != lastGeneration; }
bool collider::hasBeenSimulated() const { return gameTime().stepCount - gameTime().inStep > placedInStep_; }
void collider::switchedOff() {
    ++lastGeneration;
    wasDisabledAlone_ = !isEnabled();
    physics().leave(*this);
}
void collider::shapeChanged() { if (placed_) physics().reshape(*placed_); }

void collider::setTrigger(bool state) {
    if (isTrigger == state) return;
    isTrigger.change(state);
    if (placed_) physics().markDirty(*placed_);
}
void collider::setMaterial(ref<frictionMaterial> m) {
    if (material() == m) return;
    material.change(m);
    if (placed_) physics().surfacesChanged();
}
void collider::ignore(ref<collider> other, bool ignored) { if (other && other != this) physics().ignore(*this, *other, ignored); }
bool collider::touches(ref<collider> other) const {
    if (!placed_ || !other || !other->placed_) return false;
    physics().flush();
    const placedCollider &a = *placed_, &b = *other->placed_;
    if (!a.shape || !b.shape) return false;
    return physicsSystem::canNotice(a, b) && !physicsSystem::ignores(*this, *other) && a.touches(b);
}
ref<rigidBody> collider::body() const {
    if (!placed_) return object().getAbove<rigidBody>();
    const physicsBody* s = physics().bodyOf(*placed_);
    return s ? ref<rigidBody>(s->owner) : ref<rigidBody>();
}
bounds collider::box() const {
    if (placed_) physics().flush();
    if (placed_ && placed_->shape) return placed_->box();
    const transform& t = object().transform;
    const colliderShape s(*this, t.worldScale());
    if (!s.isValid()) return {t.position(), {}};
    const bounds b = s.box();
    const btTransform place = btTransform(toBullet(t.rotation()), toBullet(t.position())) * btTransform(toBullet(s.turn), toBullet(s.center));
    btVector3 low, high;
    btTransformAabb(toBullet(b.low()), toBullet(b.high()), 0, place, low, high);
    return bounds::between(fromBullet(low), fromBullet(high));
}

/// The mesh that an object shows.
static const mesh* shownMesh(const sceneObject& o) {
    const auto r = o.get<meshRenderer>();
    return r ? r->mesh().get() : nullptr;
}

void boxCollider::prepared() {
    const vector3 s = size;
    if (std::min({s.x, s.y, s.z}) < 0) logError("size: a box can't be smaller than nothing", this);
}
void boxCollider::created() {
    if (size() == vector3::zero) {
        const mesh* m = shownMesh(object());
        if (m && center() == vector3::zero) center.change(m->box().center);
        size.change(m ? m->box().halfSize * 2 : vector3::one);
    }
}
void boxCollider::setCenter(vector3 c) { center.change(c); shapeChanged(); }
void boxCollider::setSize(vector3 s) { size.change(s); shapeChanged(); }
void boxCollider::describe(colliderShape& s) const { s.kind = colliderShape::kinds::box; s.center = center; s.halfSize = size() * 0.5f; }

void sphereCollider::setCenter(vector3 c) { center.change(c); shapeChanged(); }
void sphereCollider::setRadius(float r) { radius.change(r); shapeChanged(); }
void sphereCollider::describe(colliderShape& s) const { s.kind = colliderShape::kinds::sphere; s.center = center; s.radius = radius; }

void capsuleCollider::setCenter(vector3 c) { center.change(c); shapeChanged(); }
void capsuleCollider::setRadius(float r) { radius.change(r); shapeChanged(); }
void capsuleCollider::setHeight(float h) { height.change(h); shapeChanged(); }
void capsuleCollider::setAxis(axes a) { axis.change(a); shapeChanged(); }
void capsuleCollider::describe(colliderShape& s) const {
    s.kind = colliderShape::kinds::capsule;
    s.center = center;
    s.radius = radius;
    s.halfLength = std::max(0.f, height * 0.5f - radius);
    if (axis() == axes::x) s.turn = rotation::about(vector3::forward, 90);
    if (axis() == axes::z) s.turn = rotation::about(vector3::right, 90);
}

void meshCollider::setMesh(ref<::mesh> m) { mesh.change(m); shapeChanged(); }
void meshCollider::setConvex(bool c) { convex.change(c); shapeChanged(); }
void meshCollider::describe(colliderShape& s) const {
    s.kind = colliderShape::kinds::mesh;
    s.convex = convex;
    if (const ::mesh* m = mesh() ? mesh().get() : shownMesh(object())) s.collisionMesh = collisionMesh::of(*m);
}

void terrainCollider::setHeights(std::vector<float> h, int c, vector3 s) {
    heights.change(std::move(h));
    columns.change(c);
    size.change(s);
    shapeChanged();
}
int terrainCollider::mainTextureAt(vector3 inWorld) const {
    const int all = textureCount * texelColumns > 0 ? static_cast<int>(textureWeights.size()) / textureCount : 0, rows = texelColumns > 0 ? all / texelColumns : 0;
    if (rows <= 0) return 0;
    const vector3 place = inWorld - object().transform.position(), extent = size;
    const int column = clamp(toInt(place.x / extent.x * static_cast<float>(texelColumns)), 0, texelColumns - 1);
    const int row = clamp(toInt(place.z / extent.z * static_cast<float>(rows)), 0, rows - 1);
    const auto first = textureWeights.begin() + (row * texelColumns + column) * textureCount;
    return static_cast<int>(std::max_element(first, first + textureCount) - first);
}
void terrainCollider::describe(colliderShape& s) const {
    s.kind = colliderShape::kinds::terrain;
    s.center = s.halfSize = size() * 0.5f;
    s.heights = &heights();
    s.columns = columns;
}
