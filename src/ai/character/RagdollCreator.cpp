#include "ai/character/RagdollCreator.h"
#include "platform/physics/characterJoint.h"
#include "platform/physics/collider.h"
#include "platform/physics/rigidBody.h"

namespace PlixVorhalAI {

static void collectTransforms(const transform& from, bool includeInactive, std::vector<ref<transform>>& to) {
    to.push_back(const_cast<transform*>(&from));
    for (const transform* child : from.children())
        if (includeInactive || child->object().isActive()) collectTransforms(*child, includeInactive, to);
}

void RagdollCreator::Initialize() {
    if (!ragdollTemplate || !sourceRoot) return;
    ragdoll = world().copy(ragdollTemplate, sourceRoot->position(), sourceRoot->rotation());
    if (!ragdoll) return;
    ragdoll->setActive(true);
    rootTransforms.clear();
    ragdollTransforms.clear();
    collectTransforms(*sourceRoot, false, rootTransforms);
    collectTransforms(ragdoll->transform, true, ragdollTransforms);
    rigidbodies = ragdoll->allBelow<rigidBody>(true);
    ragdoll->transform.setLocalScale(sourceRoot->localScale());
    // anew: a joint keeps the distances of the size at which it was connected
    for (const auto& j : ragdoll->allBelow<joint>(true)) j->connect(j->connectedBody);
    ragdoll->setActive(false);
    for (std::size_t i = 1; i < std::min(rootTransforms.size(), ragdollTransforms.size()); ++i) {
        const std::string &characterBone = rootTransforms[i]->object().name, &ragdollBone = ragdollTransforms[i]->object().name;
        if (characterBone != ragdollBone)
            return logWarning("The limp body has '" + ragdollBone + "' where the living one has '" + characterBone
                            + "': it will fall apart",
                    &sourceRoot->object());
    }
}

ref<sceneObject> RagdollCreator::Create(vector3 velocity, vector3 scale) {
    if (!ragdoll) Initialize();
    if (!ragdoll) return {};
    ragdoll->transform.setPose(sourceRoot->position(), sourceRoot->rotation());
    ragdoll->transform.setLocalScale(scale);

    struct pose {
        vector3 position;
        rotation orientation;
    };

    std::vector<pose> poses;
    for (const auto& t : rootTransforms)
        poses.push_back(t ? pose{t->position(), t->rotation()} : pose{sourceRoot->position(), sourceRoot->rotation()});
    for (std::size_t i = 0; i < std::min(poses.size(), ragdollTransforms.size()); ++i)
        if (ragdollTransforms[i]) ragdollTransforms[i]->setPose(poses[i].position, poses[i].orientation);
    ragdoll->setActive(true);
    for (const auto& body : rigidbodies)
        if (body) body->setVelocity(body->velocity() + velocity);
    return ragdoll;
}

void RagdollCreator::ApplyPointForce(vector3 totalForce, vector3 forceSourcePoint, float forceRadius) {
    if (!ragdoll) return;
    std::vector<float> weights;
    float sum = 0;
    for (const auto& body : rigidbodies) {
        const auto bodyCollider = body ? body->object().get<collider>() : ref<collider>();
        const vector3 center = bodyCollider ? bodyCollider->box().center : body ? body->object().transform.position() : vector3();
        weights.push_back(!body ? 0 : forceRadius > 0 ? lerp(0.1f, 1, 1 - distance(center, forceSourcePoint) / forceRadius) : 0.1f);
        sum += weights.back();
    }
    for (std::size_t i = 0; i < rigidbodies.size(); ++i)
        if (rigidbodies[i]) rigidbodies[i]->addForce(totalForce * (weights[i] / sum), forceMode::impulse);
}

void DestroySceneObjectAfter::created() { creationTime = gameTime().time; }

void DestroySceneObjectAfter::LoadBalancedUpdate(float) {
    if (gameTime().time > creationTime + static_cast<double>(destroyAfter)) world().destroy(&object());
}

/// Out of the simulation. Joints go first: they need their body.
static void removeFromSimulation(const ref<rigidBody>& body, bool removeColliders, bool removeBody) {
    sceneObject& owner = body->object();
    if (removeColliders)
        for (const auto& c : owner.all<collider>()) world().destroy(c);
    if (removeBody) {
        for (const auto& j : owner.all<characterJoint>()) world().destroyNow(j);
        world().destroyNow(body);
    } else body->setKinematic(true);
}

static bool isDue(float elapsed, int limit) { return limit >= 0 && elapsed > static_cast<float>(limit); }

void DisableRigidbodyOnSleep::created() { rb = object().get<rigidBody>(); }

void DisableRigidbodyOnSleep::LoadBalancedUpdate(float deltaTime) {
    elapsedTime += deltaTime;
    if (rb && !rb->isAsleep() && !isDue(elapsedTime, forceDisableAfter)) return;
    if (rb) removeFromSimulation(rb, removeColliders, removeRigidbody);
    world().destroy(this);
    onRigidbodySleep();
}

void DisableRigidbodiesOnSleep::created() { rigidbodies = object().allBelow<rigidBody>(true); }

void DisableRigidbodiesOnSleep::LoadBalancedUpdate(float deltaTime) {
    elapsedTime += deltaTime;
    for (auto& body : rigidbodies)
        if (body && (body->isAsleep() || isDue(elapsedTime, forceDisableAfter)))
            removeFromSimulation(body, removeColliders, removeRigidbody), body = {};
    if (std::any_of(rigidbodies.begin(), rigidbodies.end(), [](const auto& body) { return bool(body); })) return;
    world().destroy(this);
    onAllRigidbodiesSleep();
}

}
