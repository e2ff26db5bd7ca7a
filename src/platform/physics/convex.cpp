/*
 * Measures the gap between two convex shapes and sweeps one towards another. A shape is a core,
 * inflated by radius: signedPointCount_ is 0 for a box, with its half axes in points_, 1 to 3 for
 * a point, segment or triangle, and minus the corner count for a hull, whose corners are borrowed
 * and must outlive it. gapBetween answers directly for a ball against a primitive and otherwise
 * narrows a simplex down through support; castConvex calls it repeatedly as it advances. Cores
 * that overlap are answered with a default gap, since no normal can be had there.
 */
#include "platform/physics/inside/convex.h"
#include <algorithm>

convex::convex(std::initializer_list<btVector3> points, int signedCount, float thickness)
    : radius(thickness),
      signedPointCount_(signedCount) {
    std::copy(points.begin(), points.end(), points_);
}

convex convex::box(const btTransform& pose, const btVector3& halfSize) {
    const btMatrix3x3& m = pose.getBasis();
    convex c{{m.getColumn(0) * halfSize.x(), m.getColumn(1) * halfSize.y(), m.getColumn(2) * halfSize.z()}, 0, 0};
    c.origin_ = pose.getOrigin();
    return c;
}

convex convex::hull(const btTransform& pose, const btVector3* corners, int count, const btVector3& scale) {
    convex c{{}, -count, 0};
    c.origin_ = pose.getOrigin();
    // Scale goes in before the rotation, so basis_ * corner is a corner scaled along its own axes
    // and then turned.
    c.basis_ = pose.getBasis().scaled(scale);
    c.corners_ = corners;
    return c;
}

btVector3 convex::middle() const {
    if (signedPointCount_ <= 0) return origin_;
    btVector3 sum = points_[0];
    for (int i = 1; i < signedPointCount_; ++i) sum += points_[i];
    return sum / static_cast<float>(signedPointCount_);
}

// The farthest core point in a direction; radius is left for the caller to add.
btVector3 convex::support(const btVector3& direction) const {
    if (signedPointCount_ == 0) {  // a box
        btVector3 p = origin_;
        for (const btVector3& axis : points_) p += axis.dot(direction) < 0 ? -axis : axis;
        return p;
    }
    // Turning the direction into the corners' space once saves transforming them all; scale is
    // accounted for too, since this multiplies by the transposed basis. Just the winner is brought
    // back.
    const btVector3 local = signedPointCount_ < 0 ? direction * basis_ : direction;  // less than 0: a hull
    const btVector3* points = signedPointCount_ < 0 ? corners_ : points_;
    int best = 0;
    float most = points[0].dot(local);
    for (int i = 1; i < std::abs(signedPointCount_); ++i)
        if (const float f = points[i].dot(local); f > most) most = f, best = i;
    return signedPointCount_ < 0 ? origin_ + basis_ * points[best] : points[best];
}

void convex::getAabb(btVector3& low, btVector3& high) const {
    for (int i = 0; i < 3; ++i) {
        btVector3 axis(0, 0, 0);
        axis[i] = 1;
        high[i] = support(axis)[i] + radius;
        low[i] = support(-axis)[i] - radius;
    }
}

// Takes a box or 1 to 3 points. A hull's negative count would fall through to the triangle, whose
// points it lacks.
btVector3 convex::nearest(const btVector3& to) const {
    if (signedPointCount_ == 1) return points_[0];
    if (signedPointCount_ == 2) {
        const btVector3 segment = points_[1] - points_[0];
        const float square = segment.length2();
        return square > 0 ? points_[0] + segment * btClamped((to - points_[0]).dot(segment) / square, 0.f, 1.f) : points_[0];
    }
    if (signedPointCount_ == 0) {
        const btVector3 d = to - origin_;
        btVector3 p = origin_;
        bool isInside = true;
        for (const btVector3& axis : points_) {
            // In half axes: 3 along an axis of length 2 gives 1.5, which lies outside and is
            // clamped to 1.
            const float axisFraction = d.dot(axis) / axis.length2();
            isInside = isInside && std::fabs(axisFraction) <= 1;
            p += axis * btClamped(axisFraction, -1.f, 1.f);
        }
        // Inside, the point itself comes back, without the rounding of p, so the caller measures a
        // length of exactly 0.
        return isInside ? to : p;
    }
    // By the triangle's Voronoi regions (Ericson, Real-Time Collision Detection, 5.1.5).
    const btVector3 &a = points_[0], &b = points_[1], &c = points_[2], ab = b - a, ac = c - a, ap = to - a, bp = to - b, cp = to - c;
    const float d1 = ab.dot(ap), d2 = ac.dot(ap), d3 = ab.dot(bp), d4 = ac.dot(bp), d5 = ab.dot(cp), d6 = ac.dot(cp);
    if (d1 <= 0 && d2 <= 0) return a;
    if (d3 >= 0 && d4 <= d3) return b;
    if (d6 >= 0 && d5 <= d6) return c;
    // Signed areas, up to a factor, of the parts opposite c, b and a; one that isn't positive puts
    // the point beyond the edge there. With a (0, 0), b (2, 0), c (0, 2) and the point (1, -1), vc
    // is -8 and d1 / (d1 - d3) is 2 / 4: the middle of ab, (1, 0).
    const float vc = d1 * d4 - d3 * d2, vb = d5 * d2 - d1 * d6, va = d3 * d6 - d5 * d4;
    if (vc <= 0 && d1 >= 0 && d3 <= 0) return a + ab * (d1 / (d1 - d3));
    if (vb <= 0 && d2 >= 0 && d6 <= 0) return a + ac * (d2 / (d2 - d6));
    if (va <= 0 && d4 >= d3 && d5 >= d6) return b + (c - b) * ((d4 - d3) / (d4 - d3 + d5 - d6));
    return a + ab * (vb / (va + vb + vc)) + ac * (vc / (va + vb + vc));
}

convex convex::movedBy(const btVector3& offset) const {
    convex c = *this;
    c.origin_ += offset;
    // Runs for points alone: a box's points_ are directions, which moving must not change.
    for (int i = 0; i < signedPointCount_; ++i) c.points_[i] += offset;
    return c;
}

convex convex::inFrame(const btTransform& frame) const {
    convex c = *this;
    c.origin_ = frame.invXform(origin_);
    if (signedPointCount_ < 0) c.basis_ = frame.getBasis().transposeTimes(basis_);
    // A box's half axes are turned, real points are also shifted.
    for (int i = 0; i < 3; ++i) c.points_[i] = signedPointCount_ == 0 ? points_[i] * frame.getBasis() : frame.invXform(points_[i]);
    return c;
}

// The distance of the cores after Gilbert, Johnson and Keerthi: the point nearest to the origin of all differences
// between a point of one and a point of the other, closed in on by a simplex of up to four of them. In doubles, since
// simplices get flat.

namespace {
struct point {
    double x, y, z;
};

point operator-(point a, point b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }

point operator+(point a, point b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }

point operator*(point a, double f) { return {a.x * f, a.y * f, a.z * f}; }

double dot(point a, point b) { return a.x * b.x + a.y * b.y + a.z * b.z; }

point cross(point a, point b) { return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x}; }

// Up to four corners of the difference of two shapes. A reduction leaves the weights, summing to
// 1, with which the kept corners make the point nearest to the origin; the same weights applied to
// pointOnSecond give the place on the second shape. So nearest and pointOnSecond hold after a
// tryReduce that gave true.
class simplex {
public:
    struct corner {
        point difference, pointOnSecond;
    };

    corner corners[4];
    double weights[4];
    int count = 0;

    /// Drops the corners that the nearest point does not need. False: the origin lies within.
    bool tryReduce() {
        switch (count) {
        case 1: weights[0] = 1; return true;
        case 2: reduceLine(0, 1); return true;
        case 3: reduceTriangle(0, 1, 2); return true;
        default: return tryReduceTetrahedron();
        }
    }

    point nearest() const {
        return weightedSum([this](int i) { return corners[i].difference; });
    }

    point pointOnSecond() const {
        return weightedSum([this](int i) { return corners[i].pointOnSecond; });
    }

private:
    template <class F>
    point weightedSum(F&& of) const {
        point p{0, 0, 0};
        for (int i = 0; i < count; ++i) p = p + of(i) * weights[i];
        return p;
    }

    void keep(std::initializer_list<std::pair<int, double>> weighted) {
        // Three suffice: the nearest point lies on a face, an edge or a corner.
        corner kept[3];
        int n = 0;
        for (const auto& [i, weight] : weighted) kept[n] = corners[i], weights[n++] = weight;
        std::copy(kept, kept + n, corners);
        count = n;
    }

    void reduceLine(int i, int j) {
        const point a = corners[i].difference, segment = corners[j].difference - a;
        // Ends that coincide give t = 0, so one of them is kept and nothing is divided by zero.
        const double squaredLength = dot(segment, segment), t = squaredLength > 0 ? -dot(a, segment) / squaredLength : 0;
        if (t <= 0) keep({{i, 1}});
        else if (t >= 1) keep({{j, 1}});
        else keep({{i, 1 - t}, {j, t}});
    }

    /// By its Voronoi regions, as above.
    void reduceTriangle(int i, int j, int k) {
        const point a = corners[i].difference, b = corners[j].difference, c = corners[k].difference, ab = b - a, ac = c - a;
        const double d1 = -dot(ab, a), d2 = -dot(ac, a), d3 = -dot(ab, b), d4 = -dot(ac, b), d5 = -dot(ab, c), d6 = -dot(ac, c);
        if (d1 <= 0 && d2 <= 0) return keep({{i, 1}});
        if (d3 >= 0 && d4 <= d3) return keep({{j, 1}});
        if (d6 >= 0 && d5 <= d6) return keep({{k, 1}});
        const double vc = d1 * d4 - d3 * d2, vb = d5 * d2 - d1 * d6, va = d3 * d6 - d5 * d4;
        if (vc <= 0 && d1 >= 0 && d3 <= 0) return reduceLine(i, j);
        if (vb <= 0 && d2 >= 0 && d6 <= 0) return reduceLine(i, k);
        if (va <= 0 && d4 >= d3 && d5 >= d6) return reduceLine(j, k);
        const double weightSum = va + vb + vc;
        if (weightSum <= 0) return reduceLine(i, j);  // flat
        keep({{i, va / weightSum}, {j, vb / weightSum}, {k, vc / weightSum}});
    }

    bool tryReduceTetrahedron() {
        // Three corners of a face, then the one opposite, which tells the face's inner side.
        static constexpr int faces[4][4] = {{0, 1, 2, 3}, {0, 1, 3, 2}, {0, 2, 3, 1}, {1, 2, 3, 0}};
        simplex best;
        double leastSquaredDistance = -1;
        for (const auto& f : faces) {
            const point a = corners[f[0]].difference, normal = cross(corners[f[1]].difference - a, corners[f[2]].difference - a);
            const double innerSide = dot(normal, corners[f[3]].difference - a), originSide = -dot(normal, a);
            // A product of 0, from a flat simplex or an origin in the face's plane, is still
            // examined.
            if (innerSide * originSide > 0) continue;  // on the inner side of this face
            simplex s = *this;
            s.reduceTriangle(f[0], f[1], f[2]);
            const point p = s.nearest();
            if (leastSquaredDistance < 0 || dot(p, p) < leastSquaredDistance) leastSquaredDistance = dot(p, p), best = s;
        }
        if (leastSquaredDistance < 0) return false;
        *this = best;
        return true;
    }
};
}

/// A ball needs no search.
static gap gapToBall(const btVector3& center, float radius, const convex& b) {
    const btVector3 closest = b.nearest(center), offset = center - closest;
    const float length = offset.length();
    if (length < 1e-7f) return {};
    const btVector3 normal = offset / length;
    // With 3 between centre and core and radii 1 and 0.5 the width is 1.5; at a length of 1 it is
    // -0.5, an overlap of the rounded parts. The normal leads from b to the ball.
    return {length - radius - b.radius, false, normal, closest + normal * b.radius};
}

/// Bullet's own search is wrong for one pair in two thousand, by up to 16 cm.
gap gapBetween(const convex& a, const convex& b, float cutoff) {
    if (a.isBall() && b.isPrimitive()) return gapToBall(a.middle(), a.radius, b);
    const auto holdsMiddle = [](const convex& one, const convex& other) { return gapToBall(other.middle(), 0, one).coresOverlap; };
    if (a.isPrimitive() && b.isPrimitive() && (holdsMiddle(a, b) || holdsMiddle(b, a))) return {};  // most that are in a trigger end here
    const btVector3 center = a.middle();  // far from the world's origin floats are coarse
    const auto relative = [&](const btVector3& p) {
        return point{double(p.x()) - center.x(), double(p.y()) - center.y(), double(p.z()) - center.z()};
    };
    // A corner of a minus b: the farthest of a one way less the farthest of b the other way.
    const auto supportCorner = [&](const btVector3& direction) {
        const point second = relative(b.support(-direction));
        return simplex::corner{relative(a.support(direction)) - second, second};
    };
    simplex s;
    s.corners[s.count++] = supportCorner(b.middle() - center);
    s.tryReduce();
    point v = s.nearest();
    for (int i = 0; i < 40; ++i) {
        const double squaredDistance = dot(v, v);
        // Under 1e-7 apart the direction is mere rounding; the cores count as overlapping.
        if (squaredDistance < 1e-14) return {};
        const double length = std::sqrt(squaredDistance);
        const simplex::corner next = supportCorner(btVector3(static_cast<float>(-v.x / length), static_cast<float>(-v.y / length),
                static_cast<float>(-v.z / length)));
        const double lowerBound = dot(v, next.difference);  // they are that far apart at least, times the length
        // Stops when the bound shows nothing more to gain, or that the gap exceeds cutoff; the
        // width may then be too large, but the true one is above cutoff as well. For length 5 and
        // lowerBound 20 the cores are at least 4 apart.
        if (squaredDistance - lowerBound <= 1e-7 * squaredDistance || lowerBound > (double(cutoff) + a.radius + b.radius) * length) break;
        // There is room for it, since a reduction leaves three corners at most.
        s.corners[s.count++] = next;
        const simplex previous = s;
        if (!s.tryReduce()) return {};
        const point nearer = s.nearest();
        // no digit left to gain
        if (dot(nearer, nearer) >= squaredDistance) {
            // previous already holds next as its last corner, so that is taken off; the older
            // weights still fit the rest.
            s = previous;
            --s.count;
            break;
        }
        v = nearer;
    }
    const double length = std::sqrt(dot(v, v));
    const btVector3 normal(static_cast<float>(v.x / length), static_cast<float>(v.y / length), static_cast<float>(v.z / length));
    const point second = s.pointOnSecond();
    const btVector3 onCore = center + btVector3(static_cast<float>(second.x), static_cast<float>(second.y), static_cast<float>(second.z));
    return {static_cast<float>(length) - a.radius - b.radius, false, normal, onCore + normal * b.radius};
}

/// Conservative advancement: each round goes as far as the gap allows, until it is closed.
float castConvex(const convex& a, const btVector3& direction, float maxDistance, const convex& b, gap& hit, bool& touchesAtStart) {
    constexpr float allowedPenetration = 0.005f;  // what rests on a surface may have sunk in a little
    constexpr float contactDistance = 1e-4f;
    float travelled = 0;
    for (int i = 0; i < 32; ++i) {
        const gap current = gapBetween(i ? a.movedBy(direction * travelled) : a, b);
        // hit keeps the gap of the round before, as overlapping cores have no normal.
        if (i && current.coresOverlap) return travelled;  // only rounding leads inside
        hit = current;
        if (i == 0) touchesAtStart = hit.width <= 0;
        // Deeper than allowedPenetration at the start is no hit, yet touchesAtStart tells of it.
        if (i == 0 && hit.width < -allowedPenetration) return -1;
        const float approach = -hit.normal.dot(direction);
        const bool startsClose = i == 0 && hit.width < contactDistance;  // it may slide on, whatever the last digits say
        if (approach <= (startsClose ? 0.01f : 1e-6f)) return -1;        // the plane between them stays between them
        if (hit.width < contactDistance) return travelled;
        // approach is how much of the gap a unit of travel closes: a gap of 1 at 0.5 needs about
        // 2. Aiming at half of contactDistance lands within the tolerance, rather than just short
        // of it.
        travelled += (hit.width - contactDistance * 0.5f) / approach;
        if (travelled > maxDistance) return -1;
    }
    // After 32 rounds without closing or missing, the distance reached counts as a hit.
    return travelled;
}
