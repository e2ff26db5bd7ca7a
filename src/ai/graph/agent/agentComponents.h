#pragma once
#include "ai/graph/elements/AiGraphElement.h"

namespace PlixModules::PlixCognet::Content::AI {

/// As a destination, 0,0,0 means none: a place found exactly there is moved a little.
inline vector3 nonZeroDestination(vector3 position) { return position == vector3::zero ? vector3{0, 0.001f, 0} : position; }

/// What elements of a graph use of their context, found once when that is set. Empty: it has no such component,
/// and using it throws.
class agentComponents {
protected:
    void findComponents(const ref<IContext>& context);

    ref<transform> MoveTarget() const { return moveTargetProvider ? moveTargetProvider->FollowTarget() : ref<transform>(); }

    void MoveTarget(const ref<transform>& value) const { moveTargetProvider->FollowTarget(value); }

    std::vector<ref<objectBase>>& NearbyObjects() const { return nearbyObjectsProvider->NearbyObjects(); }

    ref<IMovement> movement;
    ref<Scanners::IMovementScanner> movementScanner;
    ref<Scanners::IEnvironmentScanner> environmentScanner;
    ref<Contexts::INearbyObjectsProvider> nearbyObjectsProvider;
    ref<Contexts::IMoveTargetProvider> moveTargetProvider;
    ref<Contexts::IWaypointsProvider> waypointsProvider;
};

}
