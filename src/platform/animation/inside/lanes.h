/*
 * Does vector and quaternion arithmetic on four independent items at a time, each component in a
 * register of its own. Comparisons give a mask per lane, and choices are made by blending with it
 * instead of branching, so both outcomes are computed for all lanes. Lengths have a tiny floor
 * before division, so that one degenerate lane does not fill with invalid numbers.
 */
#pragma once
#include "platform/math/math.h"

// Four numbers, vectors or rotations at once, with the operators of single ones. The compiler turns them into the
// instructions of the machine at hand.

using float4 __attribute__((vector_size(16), may_alias)) = float;

/// Four numbers in a row; the first must be aligned to 16 bytes.
inline float4& lanesAt(float* numbers, int first) { return *reinterpret_cast<float4*>(numbers + first); }

// Touches four numbers from `first` on, so an array walked in fours needs its length rounded up:
// 10 numbers need room for 12.
inline const float4& lanesAt(const float* numbers, int first) { return *reinterpret_cast<const float4*>(numbers + first); }

inline float4 splat(float f) { return float4{f, f, f, f}; }

/// Rows become columns.
inline void transpose(float4& a, float4& b, float4& c, float4& d) {
    // Pairs are interleaved first, a0 b0 a1 b1 and c0 d0 c1 d1, then joined by halves into a0 b0
    // c0 d0. All four temporaries must be filled before the inputs are overwritten.
    const float4 ab = __builtin_shufflevector(a, b, 0, 4, 1, 5), cd = __builtin_shufflevector(c, d, 0, 4, 1, 5);
    const float4 ba = __builtin_shufflevector(a, b, 2, 6, 3, 7), dc = __builtin_shufflevector(c, d, 2, 6, 3, 7);
    a = __builtin_shufflevector(ab, cd, 0, 1, 4, 5), b = __builtin_shufflevector(ab, cd, 2, 3, 6, 7);
    c = __builtin_shufflevector(ba, dc, 0, 1, 4, 5), d = __builtin_shufflevector(ba, dc, 2, 3, 6, 7);
}

// If either number is NaN the comparison fails and b comes out, so the order of arguments matters;
// max does the same.
inline float4 min(float4 a, float4 b) { return a < b ? a : b; }

inline float4 max(float4 a, float4 b) { return a > b ? a : b; }

inline bool any(float4 a) { return a[0] != 0 || a[1] != 0 || a[2] != 0 || a[3] != 0; }

inline float4 sqrt(float4 a) {
#ifdef __SSE__
    return __builtin_ia32_sqrtps(a);
#else
    return float4{std::sqrt(a[0]), std::sqrt(a[1]), std::sqrt(a[2]), std::sqrt(a[3])};
#endif
}

// Zero gives infinity, so the callers here raise their argument to at least 1e-30.
inline float4 rsqrt(float4 a) { return 1 / sqrt(a); }

struct vectorLanes {
    float4 x, y, z;

    vectorLanes operator+(vectorLanes b) const { return {x + b.x, y + b.y, z + b.z}; }

    vectorLanes operator-(vectorLanes b) const { return {x - b.x, y - b.y, z - b.z}; }

    vectorLanes operator*(float4 f) const { return {x * f, y * f, z * f}; }
};

inline vectorLanes splat(vector3 v) { return {splat(v.x), splat(v.y), splat(v.z)}; }

inline float4 dot(vectorLanes a, vectorLanes b) { return a.x * b.x + a.y * b.y + a.z * b.z; }

inline vectorLanes cross(vectorLanes a, vectorLanes b) { return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x}; }

// A zero vector stays zero. Below a length of 1e-15 the result is shorter than 1.
inline vectorLanes normalized(vectorLanes a) { return a * rsqrt(max(dot(a, a), splat(1e-30f))); }

// The mask has a type parameter because comparing floats gives a vector of integers.
template <class M>
vectorLanes select(M which, vectorLanes a, vectorLanes b) {
    return {which ? a.x : b.x, which ? a.y : b.y, which ? a.z : b.z};
}

struct rotationLanes {
    float4 x, y, z, w;

    // The right-hand rotation acts first, so (a * b) * v equals a * (b * v).
    rotationLanes operator*(rotationLanes b) const {
        return {w * b.x + x * b.w + y * b.z - z * b.y, w * b.y - x * b.z + y * b.w + z * b.x, w * b.z + x * b.y - y * b.x + z * b.w,
                w * b.w - x * b.x - y * b.y - z * b.z};
    }

    // Holds for unit quaternions only. Half a turn about y has q = (0, 1, 0) and w = 0: for v =
    // (1, 0, 0) `twice` is (0, 0, -2), the last cross product is (-2, 0, 0), and the sum is (-1,
    // 0, 0).
    vectorLanes operator*(vectorLanes v) const {
        const vectorLanes q{x, y, z}, twice = cross(q, v) * splat(2);
        return v + twice * w + cross(q, twice);
    }

    void set(int lane, rotation r) { x[lane] = r.x, y[lane] = r.y, z[lane] = r.z, w[lane] = r.w; }
};

inline rotationLanes splat(rotation r) { return {splat(r.x), splat(r.y), splat(r.z), splat(r.w)}; }

template <class M>
rotationLanes select(M which, rotationLanes a, rotationLanes b) {
    return {which ? a.x : b.x, which ? a.y : b.y, which ? a.z : b.z, which ? a.w : b.w};
}

// Flipping the axis inverts only a quaternion of unit length.
inline rotationLanes inverse(rotationLanes a) { return {-a.x, -a.y, -a.z, a.w}; }

// Four zeros stay zeros and do not become the identity.
inline rotationLanes normalized(rotationLanes a) {
    const float4 f = rsqrt(max(a.x * a.x + a.y * a.y + a.z * a.z + a.w * a.w, splat(1e-30f)));
    return {a.x * f, a.y * f, a.z * f, a.w * f};
}

/// Normalised, the short way.
inline rotationLanes lerp(rotationLanes a, rotationLanes b, float4 fraction) {
    // A quaternion and its negative are the same rotation, so a negative cosine flips b: at
    // fraction 0.25 the parts are 0.75 and -0.25. This also keeps the sum from cancelling out for
    // fractions from 0 to 1.
    const float4 cosine = a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w, q = cosine < 0 ? -fraction : fraction, p = 1 - fraction;
    return normalized(rotationLanes{a.x * p + b.x * q, a.y * p + b.y * q, a.z * p + b.z * q, a.w * p + b.w * q});
}

/// The shortest turn of one direction onto another; half a turn goes about `fallbackAxis`, which must be across them.
inline rotationLanes rotationBetween(vectorLanes from, vectorLanes to, vectorLanes fallbackAxis) {
    const vectorLanes across = cross(from, to);
    // Adding the product of the lengths to the dot product gives the half angle without
    // trigonometry, and the inputs need not be of unit length. Unit vectors at 90 degrees give a
    // cross product of length 1 and w = 1, which is 45 degrees, half the turn.
    const float4 w = dot(from, to) + sqrt(dot(from, from) * dot(to, to)), squaredLength = dot(across, across) + w * w;
    // Opposite directions leave nearly nothing of either part, so the axis would be noise. The
    // second test catches what is too small to compare, including a zero input, which also ends as
    // half a turn about the fallback.
    const auto opposite = w * w < 1e-9f * squaredLength || squaredLength < 1e-24f;
    const vectorLanes v = select(opposite, fallbackAxis, across);
    return normalized(rotationLanes{v.x, v.y, v.z, opposite ? splat(0) : w});
}
