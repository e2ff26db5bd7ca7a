#include "platform/physics/boxCollider.h"
#include "platform/physics/capsuleCollider.h"
#include "platform/physics/meshCollider.h"
#include "platform/physics/rigidBody.h"
#include "platform/physics/sphereCollider.h"
#include "platform/physics/terrainCollider.h"
#include "platform/physics/inside/colliderShape.h"
#include "platform/platform.h"

void collider::setTrigger(bool state) { isTrigger.change(state); }
void collider::setMaterial(ref<frictionMaterial> m) { material.change(m); }
ref<rigidBody> collider::body() const { return object().getAbove<rigidBody>(); }
bounds collider::box() const {
    colliderShape s;
    s.read(*this);
    const vector3 far = s.halfSize + vector3::one * (s.radius + s.halfLength), middle = object().transform.pointToWorld(s.center);
    return {middle, scaled(far, object().transform.worldScale())};
}
void collider::ignore(ref<collider>, bool) {}
void collider::switchedOn() {}
void collider::switchedOff() {}
void collider::removedFromScene() {}
void collider::shapeChanged() {}

void boxCollider::created() { if (size().x == 0 && size().y == 0 && size().z == 0) size.change(vector3::one); }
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
    s.axis = static_cast<int>(axis());
}

void meshCollider::setMesh(ref<::mesh> m) { mesh.change(m); shapeChanged(); }
void meshCollider::setConvex(bool c) { convex.change(c); shapeChanged(); }
void meshCollider::describe(colliderShape& s) const { s.kind = colliderShape::kinds::mesh; }

void terrainCollider::setHeights(std::vector<float> h, int c, vector3 s) {
    heights.change(std::move(h));
    columns.change(c);
    size.change(s);
    shapeChanged();
}
void terrainCollider::describe(colliderShape& s) const { s.kind = colliderShape::kinds::terrain; }
