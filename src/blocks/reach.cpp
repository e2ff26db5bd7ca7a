#include "blocks/reach.h"
#include "platform/physics/queries.h"
#include "platform/scene/layers.h"

static vector3 shouldersOf(const transform& who) { return who.position() + who.up() * 1.5f; }
static bool isHidden(transform& who, vector3 shoulders, vector3 way, transform& whole) {
    const vector3 aside = normalized(cross(who.up(), way)) * 0.3f;
    const auto isHiddenFrom = [&](vector3 shoulder) {
        rayHit wall;
        return findSolid(shoulder, way, wall, length(way), layersCalled("Can Be Stood On"), {&who, &whole});
    };
    return length(way) > 0.01f && isHiddenFrom(shoulders + aside) && isHiddenFrom(shoulders - aside);
}
bool isBehindWall(transform& who, const bounds& thing, transform& whole) {
    vector3 shoulders = shouldersOf(who), way = thing.nearest(shoulders) - shoulders;
    shoulders += who.up() * clamp(dot(way, who.up()), 0, 0.7f);        // up to a ledge he reaches from above its edge
    return isHidden(who, shoulders, projectOnPlane(way, who.up()), whole);
}
bool isBehindWall(transform& who, transform& other) { return isHidden(who, shouldersOf(who), shouldersOf(other) - shouldersOf(who), other); }

vector3 placeBefore(const transform& who, vector3 aside) {
    rayHit wall;
    const vector3 chest = who.position() + who.up(), way = who.forward() + aside, towards = normalized(way);
    return chest + (findSolid(chest, 0.2f, towards, wall, length(way), layersCalled("Can Be Stood On")) ? towards * wall.distance : way);
}
