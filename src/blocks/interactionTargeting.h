#pragma once
#include "platform/math/math.h"
#include "platform/scene/ref.h"

class camera;
class transform;

/// One key uses things, takes them up and puts them down. Of what it could do, it does what costs least; all components
/// that handle it compute the cost here.
struct interactionTargeting {
    bool getClosestDeviceToCameraCenter = false, useMaxDistanceToCameraCenter = false;
    float maxDistanceToCameraCenter = 20;  ///< Pixels.
    /// Prefers what one looks at or faces, still takes what one has just passed, and ignores an accidental double press. Off: simply the nearest.
    bool forgivesHands = false;

protected:
    static constexpr float liftingCost = 45;  ///< Lifting a thing, or putting it down, comes after other uses nearby.
    /// Without a `view` only the way he faces counts: so it is while a camera of the level shows him.
    float interactionCost(vector3 position, const transform& character, const ref<camera>& view, bool needsLifting = false) const;

private:
    float screenCenterCost(vector3 position, const ref<camera>& view) const;
};
