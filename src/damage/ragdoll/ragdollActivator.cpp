#include "damage/ragdoll/ragdollActivator.h"
#include "damage/ragdoll/ragdollBuilder.h"
#include "platform/physics/collider.h"
#include "platform/physics/rigidBody.h"

// What the builder has made, in its order.

void ragdollActivator::setBodyColliderList() {
    colliderBodyParts.clear();
    if (mainRagdollBuilder) for (const auto& b : mainRagdollBuilder->bones) colliderBodyParts.push_back(b->boneCollider);
}
void ragdollActivator::setBodyRigidbodyList() {
    rigidbodyBodyParts.clear();
    if (mainRagdollBuilder) for (const auto& b : mainRagdollBuilder->bones) rigidbodyBodyParts.push_back(b->boneRigidbody);
}
void ragdollActivator::setBodyParts() {
    bodyParts.clear();
    if (!mainRagdollBuilder) return;
    for (const auto& b : mainRagdollBuilder->bonesTransforms) {
        if (!b) continue;
        const auto part = std::make_shared<bodyPart>();
        part->name = b->object().name;
        part->transform = b;
        bodyParts.push_back(part);
    }
}
