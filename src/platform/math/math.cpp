#include "platform/math/math.h"
#include <algorithm>
#include <climits>
#include <numeric>

namespace {
constexpr float tiny = 1e-12f;

/// To 0 … 1. What is not a number, as 0 / 0 seconds, is 1: the blend is over.
float clampProgress(float f) { return f >= 0 ? std::min(f, 1.f) : f < 0 ? 0.f : 1.f; }

float safeArcCosine(float f) { return std::acos(std::clamp(f, -1.f, 1.f)); }

float dot4(rotation a, rotation b) { return a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w; }

rotation negated(rotation a) { return {-a.x, -a.y, -a.z, -a.w}; }

rotation blended(rotation a, float weightA, rotation b, float weightB) {
    return {a.x * weightA + b.x * weightB, a.y * weightA + b.y * weightB, a.z * weightA + b.z * weightB, a.w * weightA + b.w * weightB};
}

vector3 anyPerpendicular(vector3 a) {
    return normalized(std::fabs(a.x) < 0.9f * length(a) ? cross(a, vector3::right) : cross(a, vector3::up));
}
}

vector2 normalized(vector2 a) {
    const float l = length(a);
    return l > tiny ? a / l : vector2{};
}

vector3 normalized(vector3 a) {
    const float l = length(a);
    return l > tiny ? a / l : vector3{};
}

vector2 withLengthAtMost(vector2 a, float maxLength) {
    const float l = length(a);
    return l > maxLength ? a * (maxLength / l) : a;
}

vector3 withLengthAtMost(vector3 a, float maxLength) {
    const float l = length(a);
    return l > maxLength ? a * (maxLength / l) : a;
}

vector3 project(vector3 a, vector3 onto) {
    const float square = lengthSquared(onto);
    return square > tiny ? onto * (dot(a, onto) / square) : vector3{};
}

vector3 projectOnPlane(vector3 a, vector3 normal) { return a - project(a, normal); }

vector3 reflected(vector3 a, vector3 normal) { return a - normal * (2 * dot(a, normal)); }

float angleBetween(vector3 a, vector3 b) {
    const vector3 across = cross(a, b);  // the arc tangent keeps small angles exact, the arc cosine does not
    const float sine = length(across), cosine = dot(a, b);
    return sine == 0 && cosine >= 0 ? 0 : std::atan2(sine, cosine) * radiansToDegrees;
}

float signedAngle(vector3 from, vector3 to, vector3 axis) { return angleBetween(from, to) * signOf(dot(axis, cross(from, to))); }

float signedAngle(vector2 from, vector2 to) { return std::atan2(from.x * to.y - from.y * to.x, dot(from, to)) * radiansToDegrees; }

rotation rotation::about(vector3 axis, float degrees) {
    const vector3 a = normalized(axis) * std::sin(degrees * degreesToRadians / 2);
    return {a.x, a.y, a.z, std::cos(degrees * degreesToRadians / 2)};
}

rotation rotation::fromEuler(vector3 degrees) {
    const vector3 half = degrees * (degreesToRadians / 2);
    const float a = std::sin(half.x), b = std::cos(half.x), c = std::sin(half.z), d = std::cos(half.z);
    return rotation{0, std::sin(half.y), 0, std::cos(half.y)} * rotation{a * d, -a * c, b * c, b * d};
}

rotation rotation::looking(vector3 forward, vector3 up) {
    const vector3 f = normalized(forward);
    if (f == vector3::zero) return {};
    vector3 r = normalized(cross(up, f));
    if (r == vector3::zero) r = anyPerpendicular(f);
    const vector3 u = cross(f, r);
    // the matrix with the columns r, u, f as a quaternion, by its largest component
    const float trace = r.x + u.y + f.z;
    if (trace > 0) {
        const float s = std::sqrt(trace + 1) * 2;
        return {(u.z - f.y) / s, (f.x - r.z) / s, (r.y - u.x) / s, s / 4};
    }
    if (r.x > u.y && r.x > f.z) {
        const float s = std::sqrt(1 + r.x - u.y - f.z) * 2;
        return {s / 4, (u.x + r.y) / s, (f.x + r.z) / s, (u.z - f.y) / s};
    }
    if (u.y > f.z) {
        const float s = std::sqrt(1 + u.y - r.x - f.z) * 2;
        return {(u.x + r.y) / s, s / 4, (f.y + u.z) / s, (f.x - r.z) / s};
    }
    const float s = std::sqrt(1 + f.z - r.x - u.y) * 2;
    return {(f.x + r.z) / s, (f.y + u.z) / s, s / 4, (r.y - u.x) / s};
}

rotation rotation::between(vector3 from, vector3 to) {
    const vector3 a = normalized(from), b = normalized(to);
    if (a == vector3::zero || b == vector3::zero) return {};
    if (dot(a, b) < -0.999999f) return about(anyPerpendicular(a), 180);
    const vector3 axis = cross(a, b);
    return normalized(rotation{axis.x, axis.y, axis.z, 1 + dot(a, b)});
}

vector3 toEuler(rotation q) {
    const vector3 r = q * vector3::right, u = q * vector3::up, f = q * vector3::forward;
    vector3 e;
    e.x = std::asin(std::clamp(-f.y, -1.f, 1.f));
    if (std::fabs(f.y) > 0.99999f) e.y = std::atan2(-r.z, r.x);  // straight up or down: all of the turn counts as heading
    else e.y = std::atan2(f.x, f.z), e.z = std::atan2(r.y, u.y);
    e *= radiansToDegrees;
    for (float* angle : {&e.x, &e.y, &e.z})
        if (*angle < 0 && (*angle += 360) >= 360) *angle = 0;
    return e;
}

rotation normalized(rotation a) {
    const float l = std::sqrt(dot4(a, a));
    return l > tiny ? rotation{a.x / l, a.y / l, a.z / l, a.w / l} : rotation{};
}

float angleBetween(rotation a, rotation b) {
    const float d = std::fabs(dot4(a, b));
    return d > 0.999999f ? 0 : 2 * safeArcCosine(d) * radiansToDegrees;
}

float lerp(float a, float b, float fraction) {
    fraction = clampProgress(fraction);
    return fraction == 1 ? b : a + (b - a) * fraction;
}

vector2 lerp(vector2 a, vector2 b, float fraction) { return {lerp(a.x, b.x, fraction), lerp(a.y, b.y, fraction)}; }

vector3 lerp(vector3 a, vector3 b, float fraction) {
    return {lerp(a.x, b.x, fraction), lerp(a.y, b.y, fraction), lerp(a.z, b.z, fraction)};
}

color lerp(color a, color b, float fraction) {
    return {lerp(a.r, b.r, fraction), lerp(a.g, b.g, fraction), lerp(a.b, b.b, fraction), lerp(a.a, b.a, fraction)};
}

rotation lerp(rotation a, rotation b, float fraction) {
    fraction = clampProgress(fraction);
    return normalized(blended(a, 1 - fraction, dot4(a, b) < 0 ? negated(b) : b, fraction));
}

rotation slerp(rotation a, rotation b, float fraction) {
    fraction = clampProgress(fraction);
    float d = dot4(a, b);
    if (d < 0) b = negated(b), d = -d;
    if (d > 0.9995f) return normalized(blended(a, 1 - fraction, b, fraction));
    const float angle = safeArcCosine(d), s = std::sin(angle);
    return blended(a, std::sin((1 - fraction) * angle) / s, b, std::sin(fraction * angle) / s);
}

vector3 slerp(vector3 a, vector3 b, float fraction) {
    fraction = clampProgress(fraction);
    const float la = length(a), lb = length(b);
    if (la < tiny || lb < tiny) return lerp(a, b, fraction);
    const float angle = angleBetween(a, b);
    if (angle < 0.01f || angle > 179.99f) return lerp(a, b, fraction);
    return rotation::about(cross(a, b), angle * fraction) * (a / la) * lerp(la, lb, fraction);
}

float inverseLerp(float from, float to, float value) { return from == to ? 0 : clampProgress((value - from) / (to - from)); }

float moveToward(float from, float to, float maxDelta) {
    return std::fabs(to - from) <= maxDelta ? to : from + signOf(to - from) * maxDelta;
}

vector2 moveToward(vector2 from, vector2 to, float maxDelta) {
    const float l = distance(from, to);
    return l <= maxDelta || l == 0 ? to : from + (to - from) * (maxDelta / l);
}

vector3 moveToward(vector3 from, vector3 to, float maxDelta) {
    const float l = distance(from, to);
    return l <= maxDelta || l == 0 ? to : from + (to - from) * (maxDelta / l);
}

color moveToward(color a, color to, float maxDelta) {
    const float l = std::sqrt((to.r - a.r) * (to.r - a.r) + (to.g - a.g) * (to.g - a.g) + (to.b - a.b) * (to.b - a.b)
            + (to.a - a.a) * (to.a - a.a));
    return l <= maxDelta || l == 0 ? to : lerp(a, to, maxDelta / l);
}

rotation turnToward(rotation from, rotation to, float maxDegrees) {
    const float angle = angleBetween(from, to);
    return angle <= maxDegrees || angle == 0 ? to : slerp(from, to, maxDegrees / angle);
}

vector3 turnToward(vector3 from, vector3 to, float maxDegrees, float maxLengthDelta) {
    const float la = length(from), lb = length(to);
    if (la < tiny || lb < tiny) return moveToward(from, to, maxLengthDelta);
    const float angle = angleBetween(from, to), l = moveToward(la, lb, maxLengthDelta);
    if (angle <= maxDegrees) return l == lb ? to : to * (l / lb);
    vector3 axis = cross(from, to);
    if (angle > 179.9f) axis = anyPerpendicular(from);
    return rotation::about(axis, maxDegrees) * (from / la) * l;
}

float smoothDamp(float current, float target, float& velocity, float smoothingTime, float deltaTime) {
    if (deltaTime <= 0) return current;
    if (smoothingTime <= 0) {
        velocity = 0;
        return target;
    }
    // A critically damped spring: x″ = −2w x′ − w² x for the distance x to the target,
    // solved exactly: x(t) = (c + (v + w c) t) e^(−w t), with w = 2 / smoothingTime.
    const float w = 2 / smoothingTime, c = current - target, k = (velocity + w * c) * deltaTime, e = std::exp(-w * deltaTime);
    const float result = target + (c + k) * e;
    velocity = (velocity - w * k) * e;
    // it would swing past
    if ((c > 0) != (result > target) && c != 0) {
        velocity = 0;
        return target;
    }
    return result;
}

vector3 smoothDamp(vector3 current, vector3 target, vector3& velocity, float smoothingTime, float deltaTime) {
    if (deltaTime <= 0) return current;
    if (smoothingTime <= 0) {
        velocity = {};
        return target;
    }
    const float w = 2 / smoothingTime, e = std::exp(-w * deltaTime);
    const vector3 c = current - target, k = (velocity + c * w) * deltaTime, result = target + (c + k) * e;
    velocity = (velocity - k * w) * e;
    if (dot(c, result - target) < 0) {
        velocity = {};
        return target;
    }
    return result;
}

float deltaAngle(float from, float to) {
    const float d = wrap(to - from, 360);
    return d > 180 ? d - 360 : d;
}

float wrap(float f, float length) {
    if (!(length > 0)) return 0;
    const float r = f - std::floor(f / length) * length;
    return clamp(r, 0, length);
}

float pingPong(float f, float length) { return length - std::fabs(wrap(f, length * 2) - length); }

int roundToInt(float f) { return toInt(std::nearbyint(f)); }

int toInt(float f) {
    if (std::isnan(f)) return 0;
    if (f >= 2147483648.f) return INT_MAX;
    if (f <= -2147483648.f) return INT_MIN;
    return static_cast<int>(f);
}

float noise(float x, float y) {
    const auto gradient = [](int ix, int iy, float dx, float dy) {
        unsigned h = static_cast<unsigned>(ix) * 374761393u + static_cast<unsigned>(iy) * 668265263u;
        h = (h ^ (h >> 13)) * 1274126177u;
        const float angle = static_cast<float>((h ^ (h >> 16)) & 0xFFFF) / 65536 * 2 * pi;
        return std::cos(angle) * dx + std::sin(angle) * dy;
    };
    const auto fade = [](float t) { return t * t * t * (t * (t * 6 - 15) + 10); };
    const float fx = std::floor(x), fy = std::floor(y), dx = x - fx, dy = y - fy;
    const int ix = toInt(fx), iy = toInt(fy);
    const float a = std::lerp(gradient(ix, iy, dx, dy), gradient(ix + 1, iy, dx - 1, dy), fade(dx));
    const float b = std::lerp(gradient(ix, iy + 1, dx, dy - 1), gradient(ix + 1, iy + 1, dx - 1, dy - 1), fade(dx));
    return clamp01(0.5f + std::lerp(a, b, fade(dy)) * 0.7071f);
}
