#pragma once
#include "platform/math/math.h"
#include <vector>

// Where a character can walk. The mesh under these answers covers all solid colliders that belong to no body, and
// what carries a navigationObstacle; it follows them when they move, within a moment.

enum class pathStatus {
    complete,
    partial,  ///< It leads as near as one can get.
    invalid   ///< There is none: one of its ends is nowhere near walkable ground.
};

struct navigationPath {
    pathStatus status = pathStatus::invalid;
    std::vector<vector3> corners;  ///< From near the start to near the end; in between straight.
    float length() const;
};

/// Finds it within the call. True when there is one, also a partial one.
bool findPath(vector3 from, vector3 to, navigationPath&);
/// The walkable point nearest to `to`, at most `range` away. A miss leaves `found` as it was.
bool findNearestWalkable(vector3 to, float range, vector3& found);
