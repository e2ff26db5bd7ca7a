#include "blocks/reach.h"
#include "platform/graphics/camera.h"
#include "platform/physics/queries.h"
#include "platform/scene/layers.h"

bool isBehindWall(transform& who, const bounds& thing, transform& whole) {
    vector3 shoulders = who.position() + who.up() * 1.5f, way = thing.nearest(shoulders) - shoulders;
    shoulders += who.up() * clamp(dot(way, who.up()), 0, 0.7f);        // up to a ledge he reaches from above its edge
    way = projectOnPlane(way, who.up());
    const vector3 aside = normalized(cross(who.up(), way)) * 0.3f;
    const auto isHidden = [&](vector3 shoulder) {
        rayHit wall;
        return findSolid(shoulder, way, wall, length(way), layersCalled("Can Be Stood On"), {&who, &whole});
    };
    return length(way) > 0.01f && isHidden(shoulders + aside) && isHidden(shoulders - aside);
}
float squaredReach(vector3 thing, const transform& who, const ref<camera>& view) {
    constexpr float aside = 0.2f;
    const vector3 way = thing - who.position();
    if (!view) return lengthSquared(way);
    const transform& eye = view->object().transform;
    const vector3 off = eye.pointToLocal(thing);
    const float squaredOff = lengthSquared({off.x, off.y * 0.5f, 0});     // nobody looks straight down at what lies before his feet
    const bool isAhead = dot(projectOnPlane(way, who.up()), eye.forward()) > 0;
    if (isAhead && squaredOff < aside * aside) return squaredOff - aside * aside;
    return lengthSquared(way) + (isAhead ? std::min(8 * off.x * off.x, 1.2f) : 1.2f);
}
