/*
 * Shortens a planned movement so that a character neither pushes into others nor steps over a deep
 * edge. upToOthers() removes the part that leads toward each standing character nearby, and
 * upToEdge() drops the whole movement if there is no floor within reach ahead.
 */
#include "character/locomotion/armsLength.h"
#include "character/locomotion/playerController.h"
#include "online/stranger.h"
#include "platform/physics/capsuleCollider.h"
#include "platform/physics/queries.h"

constexpr float betweenBodies = 0.3f;

// A stranger counts until it is dead; anything else counts only if it has a playerController.
static bool isStanding(const sceneObject& who) {
    const auto doll = who.get<stranger>();     // of somebody who plays elsewhere
    return doll ? !doll->checkIfDeadWithHealthManagement() : bool(who.get<playerController>());
}
vector3 upToOthers(const playerController& body, vector3 way) {
    const auto& capsule = body.capsule;
    if (!capsule || !capsule->isEnabled() || capsule->isTrigger) return way;
    const transform& me = body.object().transform;
    // From the middle to the centre of each end ball: a height of 2 and a radius of 0.5 give 0.5.
    // A capsule shorter than its own width becomes a ball.
    const vector3 up = me.up(), middle = me.pointToWorld(capsule->center), half = up * std::max(capsule->height / 2 - capsule->radius, 0.f);
    std::array<ref<collider>, 32> near;
    const int count = overlapCapsule(middle - half, middle + half, capsule->radius + betweenBodies, near, layerMask{1u << body.object().layer()});
    for (const auto& met : std::span(near).first(count)) {
        if (met->isTrigger || &met->object() == &body.object() || !isStanding(met->object())) continue;
        const vector3 toward = normalized(projectOnPlane(met->object().transform.position() - me.position(), up));
        way -= toward * std::max(dot(way, toward), 0.f);
    }
    return way;
}
vector3 upToEdge(const playerController& body, vector3 way) {
    constexpr float deepest = 1.3f, foot = 0.2f;
    if (!body.isPlayerOnGround()) return way;
    // Looks 0.4 past the end of the step.
    const vector3 up = body.object().transform.up(), there = body.object().transform.position() + way + normalized(way) * 2 * foot;
    rayHit floor;
    return findSolid(there + up, foot, -up, floor, 1 + deepest - foot, body.layer) ? way : vector3::zero;
}
