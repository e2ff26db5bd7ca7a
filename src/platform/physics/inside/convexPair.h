#pragma once
#include "platform/physics/inside/bullet.h"

/// Two convex shapes apart from each other.
struct gap {
    float width = -1;                         ///< Less than 0: they overlap. Deep overlaps all answer -1.
    btVector3 toward{0, 1, 0};                ///< From the second to the first.
    btVector3 point{0, 0, 0};                 ///< On the second, nearest to the first.
};
gap gapBetween(const btConvexShape& a, const btTransform& placeOfA, const btConvexShape& b, const btTransform& placeOfB);

/// How far `a` can move until it meets `b`; less than 0 is a miss. `touching`: they do so from the start, which is a
/// miss too unless they only graze.
float wayUntil(const btConvexShape& a, btTransform placeOfA, const btVector3& way, float longest,
               const btConvexShape& b, const btTransform& placeOfB, gap& there, bool& touching);
