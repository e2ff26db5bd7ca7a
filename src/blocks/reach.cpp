#include "blocks/reach.h"
#include "platform/physics/queries.h"
#include "platform/scene/layers.h"

static vector3 shouldersOf(const transform& who) { return who.position() + who.up() * 1.5f; }
static bool isHidden(transform& who, vector3 shoulders, vector3 toTarget, transform& target) {
    const vector3 shoulderOffset = normalized(cross(who.up(), toTarget)) * 0.3f;
    const auto isHiddenFrom = [&](vector3 shoulder) {
        rayHit wall;
        return findSolid(shoulder, toTarget, wall, length(toTarget), layersCalled("Can Be Stood On"), {&who, &target});
    };
    return length(toTarget) > 0.01f && isHiddenFrom(shoulders + shoulderOffset) && isHiddenFrom(shoulders - shoulderOffset);
}
bool isBehindWall(transform& who, const bounds& thing, transform& target) {
    vector3 shoulders = shouldersOf(who), toThing = thing.nearest(shoulders) - shoulders;
    shoulders += who.up() * clamp(dot(toThing, who.up()), 0, 0.7f);        // up to a ledge he reaches from above its edge
    return isHidden(who, shoulders, projectOnPlane(toThing, who.up()), target);
}
bool isBehindWall(transform& who, transform& other) { return isHidden(who, shouldersOf(who), shouldersOf(other) - shouldersOf(who), other); }

vector3 dropPosition(const transform& who, vector3 aside) {
    rayHit wall;
    const vector3 chest = who.position() + who.up(), offset = who.forward() + aside, direction = normalized(offset);
    return chest + (findSolid(chest, 0.2f, direction, wall, length(offset), layersCalled("Can Be Stood On")) ? direction * wall.distance : offset);
}
