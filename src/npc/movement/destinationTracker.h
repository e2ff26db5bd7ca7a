#pragma once
#include "blocks/timestamp.h"
#include "blocks/intervalTimer.h"
#include "platform/navigation/navigationAgent.h"

/// Leads an agent to a point that may move. A search costs, so its answer is kept while the point stays close to where it was.
class destinationTracker {
public:
    /// True while there is a way, also one that leads only as near as one can get. A point that has moved farther than `tolerance`
    /// is asked for in turn, so that a crowd after the same one doesn't search in the same frame; any other after `rate` seconds,
    /// and one out of reach, whose search is the dearest, never sooner.
    /// With `orNearby` it leads to ground close by where no way leads to the point itself.
    bool track(navigationAgent&, vector3 point, float tolerance, float rate, bool orNearby = false);
    void forget() { isAsked = usingSamplePosition = false; }   ///< The next point is asked for at once.
    bool leadsNearby() const { return usingSamplePosition; }

private:
    vector3 lastPathTargetPosition;
    timestamp lastTimeCalculatePath;
    intervalTimer searchTimer{0.1f};
    bool isAsked = false, usingSamplePosition = false;
};
