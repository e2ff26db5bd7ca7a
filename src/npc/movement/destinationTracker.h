#pragma once
#include "blocks/intervalTimer.h"
#include "blocks/timestamp.h"
#include "platform/navigation/navigationAgent.h"

/// Leads an agent to a point that may move. Path searches are expensive, so the path is kept while the point stays close.
class destinationTracker {
public:
    /// True while there is a path, also a partial one. A point that has moved farther than `tolerance`
    /// is searched at staggered times, so that a crowd doesn't search in the same frame; any other after `interval` seconds,
    /// and so is an unreachable one, however far it moved.
    /// With `orNearby` an unreachable point is replaced by ground close by.
    bool updatePath(navigationAgent&, vector3 point, float tolerance, float interval, bool orNearby = false);

    void reset() { hasSearched = usesNearbyPoint = false; }  ///< The next point is searched at once.

    bool leadsToNearbyPoint() const { return usesNearbyPoint; }

private:
    vector3 lastPathTargetPosition;
    timestamp lastTimeCalculatePath;
    intervalTimer searchTimer{0.1f};
    bool hasSearched = false, usesNearbyPoint = false;
};
