#pragma once
#include "platform/scene/transform.h"

/// Hangs a thing on what carries it, or on nothing. It keeps its size, whatever the carrier's, and outlives it.
void attachToCarrier(const ref<transform>& child, ref<transform> carrier);
/// The same, but it is destroyed with its parent.
void reparentKeepingSize(const ref<transform>& child, const ref<transform>& parent);

/// Sets a child exactly to its place when the scope ends, however it ends, unless it has another parent by then.
struct snapOnScopeExit {
    ref<transform> child, parent;
    vector3 localPosition{};

    bool isStillAttached() const { return child && parent && child->parent() == parent; }

    ~snapOnScopeExit() {
        if (isStillAttached()) child->setLocalPose(localPosition, {});
    }
};
