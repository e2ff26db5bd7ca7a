#include "blocks/riding.h"

/// A stretched platform would skew whoever turns on it: riders hang on a child that has the size of the world.
static ref<transform> seatOn(transform& platform) {
    const vector3 size = platform.worldScale();
    if (distance(size, vector3::one) < 0.001f) return &platform;
    ref<transform> seat = platform.find("Riders");
    if (!seat) seat = &world().create("Riders", &platform.object())->transform;
    const auto inverse = [](float s) { return s == 0 ? 1 : 1 / s; };
    seat->setLocalScale({inverse(size.x), inverse(size.y), inverse(size.z)});
    return seat;
}
void ride(const ref<transform>& thing, ref<transform> carrier) {
    if (carrier) carrier = seatOn(*carrier);
    hangOn(thing, carrier);
    thing->setOutlivesParent(bool(carrier));
}
/// Worked out from parent to parent, a thing's size would drift and after some hundred changes explode: it is rounded.
void hangOn(const ref<transform>& thing, const ref<transform>& parent) {
    thing->setOutlivesParent(false);
    const vector3 size = thing->worldScale(), outer = parent ? parent->worldScale() : vector3::one;
    thing->setParent(parent);
    const auto own = [](float its, float above) { return above == 0 ? its : std::round(its * 1000) / 1000 / above; };
    thing->setLocalScale({own(size.x, outer.x), own(size.y, outer.y), own(size.z, outer.z)});
}
