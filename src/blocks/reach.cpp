#include "blocks/reach.h"
#include "platform/physics/queries.h"
#include "platform/scene/layers.h"

bool isBehindWall(transform& who, const bounds& thing, transform& whole) {
    const vector3 shoulders = who.position() + who.up() * 1.5f, way = projectOnPlane(thing.nearest(shoulders) - shoulders, who.up());
    const vector3 aside = normalized(cross(who.up(), way)) * 0.3f;
    const auto isHidden = [&](vector3 shoulder) {
        rayHit wall;
        return findSolid(shoulder, way, wall, length(way), layersCalled("Can Be Stood On"), {&who, &whole});
    };
    return length(way) > 0.01f && isHidden(shoulders + aside) && isHidden(shoulders - aside);
}
