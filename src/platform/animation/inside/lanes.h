#pragma once
#include "platform/math/math.h"

// Four numbers, vectors or rotations at once, with the operators of single ones. The compiler turns them into the
// instructions of the machine at hand.

using four __attribute__((vector_size(16), may_alias)) = float;

/// Four numbers in a row; the first must lie at an even place in memory.
inline four& at(float* numbers, int i) { return *reinterpret_cast<four*>(numbers + i); }
inline const four& at(const float* numbers, int i) { return *reinterpret_cast<const four*>(numbers + i); }
inline four each(float f) { return four{f, f, f, f}; }
/// Rows become columns.
inline void transpose(four& a, four& b, four& c, four& d) {
    const four ab = __builtin_shufflevector(a, b, 0, 4, 1, 5), cd = __builtin_shufflevector(c, d, 0, 4, 1, 5);
    const four ba = __builtin_shufflevector(a, b, 2, 6, 3, 7), dc = __builtin_shufflevector(c, d, 2, 6, 3, 7);
    a = __builtin_shufflevector(ab, cd, 0, 1, 4, 5), b = __builtin_shufflevector(ab, cd, 2, 3, 6, 7);
    c = __builtin_shufflevector(ba, dc, 0, 1, 4, 5), d = __builtin_shufflevector(ba, dc, 2, 3, 6, 7);
}
inline four least(four a, four b) { return a < b ? a : b; }
inline four most(four a, four b) { return a > b ? a : b; }
inline bool isAny(four a) { return a[0] != 0 || a[1] != 0 || a[2] != 0 || a[3] != 0; }
inline four root(four a) {
#ifdef __SSE__
    return __builtin_ia32_sqrtps(a);
#else
    return four{std::sqrt(a[0]), std::sqrt(a[1]), std::sqrt(a[2]), std::sqrt(a[3])};
#endif
}
inline four oneOverRoot(four a) { return 1 / root(a); }

struct vectors {
    four x, y, z;
    vectors operator+(vectors b) const { return {x + b.x, y + b.y, z + b.z}; }
    vectors operator-(vectors b) const { return {x - b.x, y - b.y, z - b.z}; }
    vectors operator*(four f) const { return {x * f, y * f, z * f}; }
};
inline vectors all(vector3 v) { return {each(v.x), each(v.y), each(v.z)}; }
inline four dot(vectors a, vectors b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
inline vectors cross(vectors a, vectors b) { return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x}; }
inline vectors normalized(vectors a) { return a * oneOverRoot(most(dot(a, a), each(1e-30f))); }
template <class M> vectors either(M which, vectors a, vectors b) { return {which ? a.x : b.x, which ? a.y : b.y, which ? a.z : b.z}; }

struct rotations {
    four x, y, z, w;
    rotations operator*(rotations b) const {
        return {w * b.x + x * b.w + y * b.z - z * b.y, w * b.y - x * b.z + y * b.w + z * b.x, w * b.z + x * b.y - y * b.x + z * b.w, w * b.w - x * b.x - y * b.y - z * b.z};
    }
    vectors operator*(vectors v) const {
        const vectors q{x, y, z}, twice = cross(q, v) * each(2);
        return v + twice * w + cross(q, twice);
    }
    void set(int lane, rotation r) { x[lane] = r.x, y[lane] = r.y, z[lane] = r.z, w[lane] = r.w; }
};
inline rotations all(rotation r) { return {each(r.x), each(r.y), each(r.z), each(r.w)}; }
template <class M> rotations either(M which, rotations a, rotations b) { return {which ? a.x : b.x, which ? a.y : b.y, which ? a.z : b.z, which ? a.w : b.w}; }
inline rotations inverse(rotations a) { return {-a.x, -a.y, -a.z, a.w}; }
inline rotations normalized(rotations a) {
    const four f = oneOverRoot(most(a.x * a.x + a.y * a.y + a.z * a.z + a.w * a.w, each(1e-30f)));
    return {a.x * f, a.y * f, a.z * f, a.w * f};
}
/// Normalised, the short way.
inline rotations lerp(rotations a, rotations b, four fraction) {
    const four near = a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w, q = near < 0 ? -fraction : fraction, p = 1 - fraction;
    return normalized(rotations{a.x * p + b.x * q, a.y * p + b.y * q, a.z * p + b.z * q, a.w * p + b.w * q});
}
/// The shortest turn of one direction onto another; half a turn goes about `axis`, which must be across them.
inline rotations between(vectors from, vectors to, vectors axis) {
    const vectors across = cross(from, to);
    const four w = dot(from, to) + root(dot(from, from) * dot(to, to)), square = dot(across, across) + w * w;
    const auto opposite = w * w < 1e-9f * square || square < 1e-24f;
    const vectors v = either(opposite, axis, across);
    return normalized(rotations{v.x, v.y, v.z, opposite ? each(0) : w});
}
