#pragma once
#include "platform/scene/transform.h"

/// Hangs a thing on what carries it, or on nothing. It keeps its size, whatever the carrier's, and outlives it.
void attachToCarrier(const ref<transform>& child, ref<transform> carrier);
/// The same for a parent that belongs to the thing itself and may take it along when it goes.
void reparent(const ref<transform>& child, const ref<transform>& parent);

/// Something on its way to a place where it hangs already: however the way ends, it is there, unless somebody has hung it elsewhere.
struct snapOnExit {
    ref<transform> child, parent;
    vector3 localPosition{};

    bool isStillAttached() const { return child && parent && child->parent() == parent; }

    ~snapOnExit() {
        if (isStillAttached()) child->setLocalPose(localPosition, {});
    }
};
