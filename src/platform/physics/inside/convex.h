#pragma once
#include "platform/physics/inside/bullet.h"

/// A convex shape as its core and how thick it is around it: a ball is a point, a capsule a line. What queries sweep,
/// and what they meet.
class convex {
public:
    static convex ball(const btVector3& center, float radius) { return {{center}, 1, radius}; }

    static convex capsule(const btVector3& end, const btVector3& otherEnd, float radius) { return {{end, otherEnd}, 2, radius}; }

    static convex triangle(const btVector3* corners) { return {{corners[0], corners[1], corners[2]}, 3, 0}; }

    static convex box(const btTransform& pose, const btVector3& halfSize);
    static convex hull(const btTransform& pose, const btVector3* corners, int count, const btVector3& scale);  ///< Points to `corners`.

    float radius = 0;
    btVector3 middle() const;                             ///< Of a hull: its pivot, which may lie outside.
    btVector3 support(const btVector3& direction) const;  ///< Of the core.
    void getAabb(btVector3& low, btVector3& high) const;  ///< Around it.
    convex movedBy(const btVector3&) const;
    convex inFrame(const btTransform& frame) const;  ///< As that frame sees it.

    bool isBall() const { return signedPointCount_ == 1; }

    bool isPrimitive() const { return signedPointCount_ >= 0; }  ///< Else no `nearest`.

    btVector3 nearest(const btVector3& to) const;  ///< On the core or in it.

private:
    convex(std::initializer_list<btVector3> points, int signedCount, float thickness);
    btVector3 points_[3];  // a box: its three half axes around `origin_`
    btVector3 origin_{0, 0, 0};
    int signedPointCount_ = 0;  // 0: a box; less: the negative number of a hull's corners
    const btVector3* corners_ = nullptr;
    btMatrix3x3 basis_;  // of a hull, with its scale
};

/// How far two convex shapes are from each other.
struct gap {
    float width = -1;           ///< Less than 0: they overlap. When even their cores do, it is not known how deep.
    bool coresOverlap = true;   ///< Then the rest means nothing.
    btVector3 normal{0, 1, 0};  ///< From the second to the first.
    btVector3 point{0, 0, 0};   ///< On the second, nearest to the first.
};

gap gapBetween(const convex& a, const convex& b, float cutoff = SIMD_INFINITY);  ///< From `cutoff` on nobody asks how wide it is.

inline bool areTouching(const convex& a, const convex& b) { return gapBetween(a, b, 0).width <= 0; }

/// How far `a` can go until it meets `b`; less than 0: never, or they overlap from the start by more than a graze.
float castConvex(const convex& a, const btVector3& direction, float maxDistance, const convex& b, gap& hit, bool& touchesAtStart);
