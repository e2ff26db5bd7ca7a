/*
 * Limits where a movement may lead. slideAlongCharacters() takes out what points at solid
 * characters close by and keeps the sideways rest, while stopAtEdge() returns the movement whole
 * or not at all, depending on the floor ahead.
 */
#include "character/locomotion/movementLimits.h"
#include "character/locomotion/playerController.h"
#include "online/stranger.h"
#include "platform/physics/capsuleCollider.h"
#include "platform/physics/queries.h"

// Added to the capsule's radius, so others are met before the bodies touch.
constexpr float clearance = 0.3f;

static bool isSolidCharacter(const sceneObject& object) {
    const auto remotePlayer = object.get<stranger>();
    return remotePlayer ? !remotePlayer->checkIfDeadWithHealthManagement() : bool(object.get<playerController>());
}

vector3 slideAlongCharacters(const playerController& controller, vector3 movement) {
    const auto& capsule = controller.capsule;
    if (!capsule || !capsule->isEnabled() || capsule->isTrigger) return movement;
    const transform& characterTransform = controller.object().transform;
    const vector3 up = characterTransform.up(), center = characterTransform.pointToWorld(capsule->center),
                  halfAxis = up * std::max(capsule->height / 2 - capsule->radius, 0.f);
    // At most 32 colliders are taken into account.
    std::array<ref<collider>, 32> nearby;
    const int count = overlapCapsule(center - halfAxis, center + halfAxis, capsule->radius + clearance, nearby,
            layerMask{1u << controller.object().layer()});
    for (const auto& other : std::span(nearby).first(count)) {
        if (other->isTrigger || &other->object() == &controller.object() || !isSolidCharacter(other->object())) continue;
        // Flattened across up, so a difference in height neither slows the movement nor lifts it.
        const vector3 toward = normalized(projectOnPlane(other->object().transform.position() - characterTransform.position(), up));
        // With toward (1, 0, 0), a movement of (3, 0, 4) becomes (0, 0, 4). Moving away gives a
        // negative dot product and stays as it is. Each further neighbour works on what the last
        // one left.
        movement -= toward * std::max(dot(movement, toward), 0.f);
    }
    return movement;
}

vector3 stopAtEdge(const playerController& controller, vector3 movement) {
    constexpr float maxDrop = 1.3f, footRadius = 0.2f;
    if (!controller.isPlayerOnGround()) return movement;
    const vector3 up = controller.object().transform.up(),
                  ahead = controller.object().transform.position() + movement + normalized(movement) * 2 * footRadius;
    rayHit floor;
    // The ball starts 1 above the feet and travels 2.1; with its radius of 0.2, its underside ends
    // 1.3 below them, which is maxDrop.
    return findSolid(ahead + up, footRadius, -up, floor, 1 + maxDrop - footRadius, controller.layer) ? movement : vector3::zero;
}
