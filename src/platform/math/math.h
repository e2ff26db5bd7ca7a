#pragma once
// Numbers, vectors and rotations. x right, y up, z forward, metres, degrees; left-handed, with the usual
// component formulas for cross products and quaternions.
#include <cmath>
#include <concepts>
#define _GLIBCXX_MATH_H 1  // keeps the <math.h> of C libraries from pulling std::lerp in beside ours; <cmath> has the rest

inline constexpr float pi = 3.14159265358979f;
inline constexpr float degreesToRadians = pi / 180;
inline constexpr float radiansToDegrees = 180 / pi;

struct vector2 {
    float x = 0, y = 0;

    constexpr vector2 operator+(vector2 b) const { return {x + b.x, y + b.y}; }

    constexpr vector2 operator-(vector2 b) const { return {x - b.x, y - b.y}; }

    constexpr vector2 operator-() const { return {-x, -y}; }

    constexpr vector2 operator*(float f) const { return {x * f, y * f}; }

    constexpr vector2 operator/(float f) const { return {x / f, y / f}; }

    constexpr vector2& operator+=(vector2 b) { return *this = *this + b; }

    constexpr vector2& operator-=(vector2 b) { return *this = *this - b; }

    constexpr vector2& operator*=(float f) { return *this = *this * f; }

    /// Equal within rounding: the squared distance is below 1e-10.
    constexpr bool operator==(vector2 b) const {
        const vector2 d = *this - b;
        return d.x * d.x + d.y * d.y < 1e-10f;
    }
};

struct vector3 {
    float x = 0, y = 0, z = 0;

    constexpr vector3 operator+(vector3 b) const { return {x + b.x, y + b.y, z + b.z}; }

    constexpr vector3 operator-(vector3 b) const { return {x - b.x, y - b.y, z - b.z}; }

    constexpr vector3 operator-() const { return {-x, -y, -z}; }

    constexpr vector3 operator*(float f) const { return {x * f, y * f, z * f}; }

    constexpr vector3 operator/(float f) const { return {x / f, y / f, z / f}; }

    constexpr vector3& operator+=(vector3 b) { return *this = *this + b; }

    constexpr vector3& operator-=(vector3 b) { return *this = *this - b; }

    constexpr vector3& operator*=(float f) { return *this = *this * f; }

    constexpr vector3& operator/=(float f) { return *this = *this / f; }

    /// Equal within rounding: the squared distance is below 1e-10.
    constexpr bool operator==(vector3 b) const {
        const vector3 d = *this - b;
        return d.x * d.x + d.y * d.y + d.z * d.z < 1e-10f;
    }

    static const vector3 zero, one, up, down, right, left, forward, back;
};

inline constexpr vector3 vector3::zero{}, vector3::one{1, 1, 1};
inline constexpr vector3 vector3::up{0, 1, 0}, vector3::down{0, -1, 0};
inline constexpr vector3 vector3::right{1, 0, 0}, vector3::left{-1, 0, 0};
inline constexpr vector3 vector3::forward{0, 0, 1}, vector3::back{0, 0, -1};

constexpr vector2 operator*(float f, vector2 a) { return a * f; }

constexpr vector3 operator*(float f, vector3 a) { return a * f; }

constexpr float dot(vector2 a, vector2 b) { return a.x * b.x + a.y * b.y; }

constexpr float dot(vector3 a, vector3 b) { return a.x * b.x + a.y * b.y + a.z * b.z; }

constexpr vector3 cross(vector3 a, vector3 b) { return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x}; }

constexpr vector3 scaled(vector3 a, vector3 b) { return {a.x * b.x, a.y * b.y, a.z * b.z}; }  ///< Component by component.

constexpr float lengthSquared(vector3 a) { return dot(a, a); }

inline float length(vector2 a) { return std::sqrt(dot(a, a)); }

inline float length(vector3 a) { return std::sqrt(dot(a, a)); }

inline float distance(vector2 a, vector2 b) { return length(a - b); }

inline float distance(vector3 a, vector3 b) { return length(a - b); }

vector2 normalized(vector2);  ///< Zero stays zero.
vector3 normalized(vector3);  ///< Zero stays zero.
vector3 withLengthAtMost(vector3, float maxLength);
vector2 withLengthAtMost(vector2, float maxLength);
vector3 project(vector3, vector3 onto);  ///< The part of it along another; onto zero gives zero.
vector3 projectOnPlane(vector3, vector3 normal);
vector3 reflected(vector3, vector3 normal);
float angleBetween(vector3, vector3);                       ///< 0 to 180; with a zero vector 0.
float signedAngle(vector3 from, vector3 to, vector3 axis);  ///< -180 to 180, its sign by axis · (from × to).
float signedAngle(vector2 from, vector2 to);                ///< Counter-clockwise is positive.

inline bool isFinite(vector3 a) { return std::isfinite(a.x) && std::isfinite(a.y) && std::isfinite(a.z); }

/// A unit quaternion; q and -q are equal, within rounding.
struct rotation {
    float x = 0, y = 0, z = 0, w = 1;

    bool operator==(rotation b) const { return std::fabs(x * b.x + y * b.y + z * b.z + w * b.w) > 0.999999f; }

    constexpr rotation operator*(rotation b) const {  ///< First b, then this.
        return {w * b.x + x * b.w + y * b.z - z * b.y, w * b.y - x * b.z + y * b.w + z * b.x, w * b.z + x * b.y - y * b.x + z * b.w,
                w * b.w - x * b.x - y * b.y - z * b.z};
    }

    constexpr vector3 operator*(vector3 v) const {  ///< The vector, turned.
        const vector3 q{x, y, z}, twice = 2 * cross(q, v);
        return v + twice * w + cross(q, twice);
    }

    static const rotation identity;
    static rotation fromEuler(vector3 degrees);  ///< About z, then x, then y.

    static rotation fromEuler(float x, float y, float z) { return fromEuler(vector3{x, y, z}); }

    static rotation about(vector3 axis, float degrees);
    static rotation looking(vector3 forward, vector3 up = vector3::up);  ///< Along zero: the identity.
    static rotation between(vector3 from, vector3 to);                   ///< The shortest turn of one direction onto another.
};

inline constexpr rotation rotation::identity{};
vector3 toEuler(rotation);  ///< Each 0 to 360; fromEuler gives the same rotation back.

constexpr rotation inverse(rotation a) { return {-a.x, -a.y, -a.z, a.w}; }

constexpr float lengthSquared(rotation a) { return a.x * a.x + a.y * a.y + a.z * a.z + a.w * a.w; }

rotation normalized(rotation);
float angleBetween(rotation, rotation);  ///< 0 to 180, exactly 0 when equal.

inline bool isFinite(rotation a) { return std::isfinite(a.x) && std::isfinite(a.y) && std::isfinite(a.z) && std::isfinite(a.w); }

// Blends: the fraction is clamped to 0..1; infinite and not-a-number count as 1.
float lerp(float, float, float fraction);
vector2 lerp(vector2, vector2, float fraction);
vector3 lerp(vector3, vector3, float fraction);
rotation lerp(rotation, rotation, float fraction);  ///< Normalised, the short way.
vector3 slerp(vector3, vector3, float fraction);    ///< Blends direction and length apart.
rotation slerp(rotation, rotation, float fraction);
float inverseLerp(float from, float to, float value);  ///< Where the value lies between them, 0..1.

// Steps of at most so much; they land exactly on the target.
float moveToward(float, float to, float maxDelta);
vector2 moveToward(vector2, vector2 to, float maxDelta);
vector3 moveToward(vector3, vector3 to, float maxDelta);
rotation turnToward(rotation, rotation to, float maxDegrees);
vector3 turnToward(vector3, vector3 to, float maxDegrees, float maxLengthDelta);

/// A critically damped spring toward the target; the caller keeps the velocity. Smoothing time 0 arrives at once.
float smoothDamp(float, float target, float& velocity, float smoothingTime, float deltaTime);
vector3 smoothDamp(vector3, vector3 target, vector3& velocity, float smoothingTime, float deltaTime);

/// Crossed limits: the lower one wins.
inline float clamp(float f, float low, float high) { return f < low ? low : f > high ? (high < low ? low : high) : f; }

constexpr int clamp(std::integral auto i, std::integral auto low, std::integral auto high) {
    return i < low ? low : i > high ? (high < low ? low : high) : i;
}

inline float clamp01(float f) { return clamp(f, 0, 1); }

inline float finiteOrZero(float f) { return std::isfinite(f) ? f : 0; }  ///< What a division by zero has made is 0.

float deltaAngle(float from, float to);  ///< The shortest difference, in (-180, 180].
float wrap(float, float length);         ///< Wraps into 0..length.
float pingPong(float, float length);     ///< There and back within 0..length.

inline float signOf(float f) { return f < 0 ? -1.f : 1.f; }

inline float signOrZero(float f) { return f > 0 ? 1.f : f < 0 ? -1.f : 0.f; }

int roundToInt(float);  ///< Halves to the even neighbour.
int toInt(float);       ///< Truncates; out of range gives the nearest int, not-a-number 0.

/// Channels keep values outside 0..1 until they are drawn.
struct color {
    float r = 1, g = 1, b = 1, a = 1;

    bool operator==(color o) const {
        return std::fabs(r - o.r) < 1e-5f && std::fabs(g - o.g) < 1e-5f && std::fabs(b - o.b) < 1e-5f && std::fabs(a - o.a) < 1e-5f;
    }

    color operator*(float f) const { return {r * f, g * f, b * f, a * f}; }

    color operator*(color o) const { return {r * o.r, g * o.g, b * o.b, a * o.a}; }

    color operator+(color o) const { return {r + o.r, g + o.g, b + o.b, a + o.a}; }

    color withAlpha(float alpha) const { return {r, g, b, alpha}; }

    static const color white, black, clear, red, green, blue, yellow, gray;
};

inline constexpr color color::white{}, color::black{0, 0, 0, 1}, color::clear{0, 0, 0, 0}, color::red{1, 0, 0, 1}, color::green{0, 1, 0, 1},
        color::blue{0, 0, 1, 1}, color::yellow{1, 0.92f, 0.016f, 1}, color::gray{0.5f, 0.5f, 0.5f, 1};
color lerp(color, color, float fraction);
color moveToward(color, color to, float maxDelta);

/// A set of the 32 layers.
struct layerMask {
    unsigned bits = 0;

    constexpr bool has(int layer) const { return layer >= 0 && layer < 32 && (bits >> layer & 1); }

    constexpr bool operator==(const layerMask&) const = default;
    static const layerMask all;
};

inline constexpr layerMask layerMask::all{0xFFFFFFFFu};

float noise(float x, float y);  ///< Perlin noise in 0..1, repeatable.
