#include "blocks/reparent.h"

/// A stretched platform would skew whoever turns on it: riders hang on a child that has the size of the world.
static ref<transform> getOrAddUnscaledChild(transform& platform) {
    const vector3 size = platform.worldScale();
    if (distance(size, vector3::one) < 0.001f) return &platform;
    ref<transform> child = platform.find("Riders");
    if (!child) child = &world().create("Riders", &platform.object())->transform;
    const auto inverse = [](float s) { return s == 0 ? 1 : 1 / s; };
    child->setLocalScale({inverse(size.x), inverse(size.y), inverse(size.z)});
    return child;
}

void attachToCarrier(const ref<transform>& child, ref<transform> carrier) {
    if (carrier) carrier = getOrAddUnscaledChild(*carrier);
    reparentKeepingSize(child, carrier);
    child->setOutlivesParent(bool(carrier));
}

/// Worked out from parent to parent, a thing's size would drift and after some hundred changes explode: it is rounded.
void reparentKeepingSize(const ref<transform>& child, const ref<transform>& parent) {
    child->setOutlivesParent(false);
    const vector3 size = child->worldScale(), parentScale = parent ? parent->worldScale() : vector3::one;
    child->setParent(parent);
    const auto localScale = [](float worldSize, float parentSize) {
        return parentSize == 0 ? worldSize : std::round(worldSize * 1000) / 1000 / parentSize;
    };
    child->setLocalScale({localScale(size.x, parentScale.x), localScale(size.y, parentScale.y), localScale(size.z, parentScale.z)});
}
