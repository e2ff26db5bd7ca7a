#include "platform/physics/inside/solid.h"
#include "platform/platform.h"

solid::solid(rigidBody* b, transform& t) : owner(b), place(t), bullet(0, nullptr, nullptr) {
    bullet.setUserPointer(this);
    bullet.setCollisionFlags(bullet.getCollisionFlags() | btCollisionObject::CF_CUSTOM_MATERIAL_CALLBACK);
    setRestless(false);
    look();
    now = before = btTransform(toBullet(t.rotation()), toBullet(t.position()));
    frame.setIdentity();
}

void solid::look() {
    const transform::worldPose& w = place.world();
    seenPosition = w.position;
    seenTurn = w.turn;
    seenLocalPosition = place.localPosition();
    seenLocalTurn = place.localRotation();
}
void solid::write(const btTransform& pose) {
    place.setPose(fromBullet(pose.getOrigin()), fromBullet(pose.getRotation()));
    look();
}

btCollisionShape* solid::shapeOf(const std::vector<placedCollider*>& hard, float mass, btVector3& inertia) {
    if (hard.empty()) {
        frame.setIdentity();
        inertia.setValue(mass * 0.1f, mass * 0.1f, mass * 0.1f);
    } else if (hard.size() == 1) {
        frame = hard[0]->inBody;
        if (mass > 0) hard[0]->shape->calculateLocalInertia(mass, inertia);
        if (!ownCenterOfMass) return hard[0]->shape.get();
    } else {
        btCompoundShape all;
        std::vector<btScalar> masses;
        float volume = 0;
        for (const placedCollider* c : hard) volume += c->form.volume();
        for (const placedCollider* c : hard) {
            all.addChildShape(c->inBody, c->shape.get());
            masses.push_back(std::max(mass, 1.f) * c->form.volume() / volume);
        }
        if (mass > 0) all.calculatePrincipalAxisTransform(masses.data(), frame, inertia);
        else {                                // its parts may be hollow meshes, which have no inertia
            btVector3 middle(0, 0, 0);
            for (std::size_t i = 0; i < hard.size(); ++i) middle += hard[i]->inBody.getOrigin() * masses[i];
            frame = btTransform(btQuaternion::getIdentity(), middle);
        }
    }
    if (ownCenterOfMass) frame.setOrigin(toBullet(*ownCenterOfMass));
    if (hard.empty()) return &none_;
    compound_ = std::make_unique<btCompoundShape>(hard.size() > 4, static_cast<int>(hard.size()));
    const btTransform toFrame = frame.inverse();
    for (const placedCollider* c : hard) compound_->addChildShape(toFrame * c->inBody, c->shape.get());
    compound_->setMargin(shapeMargin);
    return compound_.get();
}

void solid::rebuild() {
    std::vector<placedCollider*> hard;
    for (placedCollider* c : parts) if (!c->isTrigger && c->shape && (!isDynamic() || c->isConvex())) hard.push_back(c);
    const float mass = isDynamic() ? owner->mass() : 0;
    btVector3 inertia(0, 0, 0);
    const auto before = std::move(compound_);
    bullet.setCollisionShape(shapeOf(hard, mass, inertia));
    if (owner && owner->freezeRotation) inertia.setZero();
    bullet.setMassProps(mass, inertia);
    const axisLocks held = owner ? owner->locks() : axisLocks();
    const auto free = [](bool x, bool y, bool z) { return btVector3(!x, !y, !z); };
    bullet.setLinearFactor(free(held.moveX, held.moveY, held.moveZ));
    bullet.setAngularFactor(free(held.turnX, held.turnY, held.turnZ));
    const int kinds = btCollisionObject::CF_STATIC_OBJECT | btCollisionObject::CF_KINEMATIC_OBJECT;
    bullet.setCollisionFlags((bullet.getCollisionFlags() & ~kinds) | (isDynamic() ? 0 : owner ? btCollisionObject::CF_KINEMATIC_OBJECT : btCollisionObject::CF_STATIC_OBJECT));
    // What is fast and small would pass through walls between two steps.
    const bool single = hard.size() == 1 && isDynamic() && hard[0]->isConvex();
    btVector3 low, high;
    bullet.getCollisionShape()->getAabb(btTransform::getIdentity(), low, high);
    const btVector3 half = (high - low) * 0.5f;
    const float thin = single ? half[half.minAxis()] : 0;
    bullet.setCcdMotionThreshold(thin);
    bullet.setCcdSweptSphereRadius(thin * 0.5f);
    follow();
    bullet.setInterpolationWorldTransform(bullet.getWorldTransform());
    bullet.updateInertiaTensor();
}
