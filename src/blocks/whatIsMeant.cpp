#include "blocks/whatIsMeant.h"
#include "blocks/screenPlace.h"
#include "platform/graphics/camera.h"
#include "platform/physics/queries.h"

float whatIsMeant::doubtAbout(vector3 thing, const transform& who, const ref<camera>& view, bool isLifted) const {
    if (view && getClosestDeviceToCameraCenter) return awayFromMiddle(thing, view);
    if (!forgivesHands) return distance(thing, who.position());
    const vector3 way = projectOnPlane(thing - who.position(), who.up());
    const auto besides = [&](vector3 ahead) {
        ahead = normalized(projectOnPlane(ahead, who.up()));
        const float degrees = angleBetween(way + ahead * 0.5f, ahead);         // from behind him: what lies at his feet lies ahead
        return degrees * degrees / 45;                         // a little beside the middle is before him, too
    };
    constexpr float behind = 90 * 90 / 45, rightAt = 0.3f, looksElsewhere = 5;
    float aside = besides(who.forward());
    if (view) {
        const transform& eye = view->object().transform;
        const vector3 seen = eye.pointToLocal(thing);
        const float fromLook = besides(eye.forward()), steep = clamp01(-dot(eye.forward(), who.up()));
        const float fromMiddle = length(vector2{seen.x, std::max(seen.y, seen.y * (1 - steep))});      // it can't be lowered to his feet
        if (fromLook < behind && fromMiddle < rightAt) return fromMiddle - rightAt;
        if (fromLook > behind && seen.z < 0) return endless;         // no sign says there what the key would do
        aside = std::min(aside + looksElsewhere, fromLook);
    }
    return aside + 10 * length(way) + (isLifted ? doubtOfLifting : 0);
}
/// In pixels, and metres ahead. What lies behind the camera comes last.
float whatIsMeant::awayFromMiddle(vector3 thing, const ref<camera>& view) const {
    const screenPlace seen(thing, view, nullptr);
    const vector2 size = view->pixelSize();
    const float away = length(vector3{(seen.inView.x - 0.5f) * size.x, (seen.inView.y - 0.5f) * size.y, seen.depth});
    const bool isTooFar = useMaxDistanceToCameraCenter && (seen.depth < 0 || away >= maxDistanceToCameraCenter);
    return isTooFar ? endless : seen.depth < 0 ? 1e10f - seen.depth : away;
}
