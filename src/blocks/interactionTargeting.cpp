#include "blocks/interactionTargeting.h"
#include "blocks/screenPoint.h"
#include "platform/graphics/camera.h"
#include "platform/physics/queries.h"

float interactionTargeting::interactionCost(vector3 position, const transform& character, const ref<camera>& view,
        bool needsLifting) const {
    if (view && getClosestDeviceToCameraCenter) return screenCenterCost(position, view);
    if (!forgivesHands) return distance(position, character.position());
    const vector3 toThing = projectOnPlane(position - character.position(), character.up());
    const auto angleCost = [&](vector3 forward) {
        forward = normalized(projectOnPlane(forward, character.up()));
        const float degrees = angleBetween(toThing + forward * 0.5f,
                forward);               // as seen from half a metre behind him, so that what lies at his feet is ahead
        return degrees * degrees / 45;  // a little beside the middle is before him, too
    };
    constexpr float sidewaysCost = 90 * 90 / 45, aimRadius = 0.3f, facingPenalty = 5;
    float cost = angleCost(character.forward());
    if (view) {
        const transform& eye = view->object().transform;
        const vector3 positionInView = eye.pointToLocal(position);
        const float lookCost = angleCost(eye.forward()), lookDownAmount = clamp01(-dot(eye.forward(), character.up()));
        // what lies below the middle counts less as he looks down: the view can't reach his feet
        const float distanceFromAxis =
                length(vector2{positionInView.x, std::max(positionInView.y, positionInView.y * (1 - lookDownAmount))});
        if (lookCost < sidewaysCost && distanceFromAxis < aimRadius) return distanceFromAxis - aimRadius;
        if (lookCost > sidewaysCost && positionInView.z < 0) return endless;  // behind the camera no label could say what the key would do
        cost = std::min(cost + facingPenalty, lookCost);
    }
    return cost + 10 * length(toThing) + (needsLifting ? liftingCost : 0);
}

/// In pixels, and metres ahead. What lies behind the camera comes last.
float interactionTargeting::screenCenterCost(vector3 position, const ref<camera>& view) const {
    const screenPoint projected(position, view, nullptr);
    const vector2 size = view->pixelSize();
    const float distanceFromCenter = length(vector3{
            (projected.viewportPosition.x - 0.5f) * size.x, (projected.viewportPosition.y - 0.5f) * size.y, projected.depth});
    const bool isTooFar = useMaxDistanceToCameraCenter && (projected.depth < 0 || distanceFromCenter >= maxDistanceToCameraCenter);
    return isTooFar ? endless : projected.depth < 0 ? 1e10f - projected.depth : distanceFromCenter;
}
