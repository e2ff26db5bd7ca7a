#pragma once
#include "platform/math/shapes.h"
#include "platform/scene/component.h"

class frictionMaterial;
class rigidBody;
class colliderShape;
class physicsCollider;

/// The solid shape of a thing, or with `isTrigger` a zone that only notices who is in it. It belongs to the nearest
/// rigidBody on its object or above it; without one it stands still and others bump into it.
/// Two colliders notice each other when at least one of them belongs to a body.
class collider : public component {
public:
    setting<bool> isTrigger = false;
    setting<ref<frictionMaterial>> material;  ///< None: an ordinary surface.

    void setTrigger(bool);  ///< Who was inside stays inside.
    void setMaterial(ref<frictionMaterial>);
    ref<rigidBody> body() const;  ///< Empty for what stands still.
    bounds box() const;           ///< Around it, in the world.

    /// 0 while it is switched off, else another number each time that it was switched on: contacts from before that count
    /// no longer, though nobody was told.
    int activationId() const { return physicsCollider_ ? activationId_ : 0; }

    /// Whether any `activationId` has changed since the last call with this number, 0 at first.
    static bool hasAnyActivationChanged(int& lastSeen);

    bool wasDisabledAlone() const { return wasDisabledAlone_; }  ///< It was last switched off by itself, not with its object.

    bool hasBeenSimulated() const;            ///< A whole step has passed since it was switched on, so whoever it touches knows.
    bool touches(ref<collider> other) const;  ///< One is a trigger and notices the other now, told or not yet.
    /// The two pass through each other and do not notice it, until they are told otherwise.
    void ignore(ref<collider> other, bool ignored = true);

protected:
    void switchedOn() override;
    void switchedOff() override;
    void markShapeDirty();  ///< After a change of what its shape is made from.

private:
    friend class colliderShape;
    friend class physicsSystem;
    virtual void fillShape(colliderShape&) const = 0;
    int activationId_ = 0;
    bool wasDisabledAlone_ = false;
    std::uint64_t activationStep_ = 0;             // in which it was switched on
    physicsCollider* physicsCollider_ = nullptr;   // in the physics; none while switched off
    std::vector<ref<collider>> ignoredColliders_;  // which ignore it too
};
