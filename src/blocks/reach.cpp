#include "blocks/reach.h"
#include "platform/math/random.h"
#include "platform/physics/queries.h"
#include "platform/physics/rigidBody.h"
#include "platform/scene/layers.h"

static vector3 shouldersOf(const transform& character) { return character.position() + character.up() * 1.5f; }

static bool isWallBetween(transform& character, vector3 shoulders, vector3 toTarget, transform& target) {
    const vector3 shoulderOffset = normalized(cross(character.up(), toTarget)) * 0.3f;
    const auto isHiddenFrom = [&](vector3 shoulder) {
        rayHit wall;
        return findSolid(shoulder, toTarget, wall, length(toTarget), layersCalled("Can Be Stood On"), {&character, &target});
    };
    return length(toTarget) > 0.01f && isHiddenFrom(shoulders + shoulderOffset) && isHiddenFrom(shoulders - shoulderOffset);
}

bool isReachBlocked(transform& character, const bounds& box, transform& target) {
    vector3 shoulders = shouldersOf(character), toBox = box.nearest(shoulders) - shoulders;
    shoulders += character.up() * clamp(dot(toBox, character.up()), 0, 0.7f);  // up to a ledge he reaches from above its edge
    return isWallBetween(character, shoulders, projectOnPlane(toBox, character.up()), target);
}

bool isReachBlocked(transform& character, transform& target) {
    return isWallBetween(character, shouldersOf(character), shouldersOf(target) - shouldersOf(character), target);
}

vector3 dropPosition(const transform& character, vector3 sideOffset) {
    rayHit wall;
    const vector3 chest = character.position() + character.up(), offset = character.forward() + sideOffset, direction = normalized(offset);
    const layerMask walls = maskOfLayers({"Can Be Stood On", "Obstacle"});  // also where the world ends
    return chest + (findSolid(chest, 0.2f, direction, wall, length(offset), walls) ? direction * wall.distance : offset);
}

/// Quite upright it would stay standing on its point.
rotation dropRotation(const transform& character) {
    return rotation::looking(-character.up() - character.right() * 0.3f, character.forward());
}

vector3 scatterUpward(const sceneObject& origin, float radius) {
    const auto body = origin.get<rigidBody>();
    const vector3 up = body && body->useGravity ? -worldGravity() : origin.transform.up();  // a crate may lie on its head
    const vector3 offset = randomInUnitSphere() * radius;
    return dot(offset, up) < 0 ? -offset : offset;
}
