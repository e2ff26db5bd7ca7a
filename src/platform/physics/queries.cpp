#include "platform/physics/queries.h"
#include "platform/physics/collider.h"
#include "platform/physics/rigidBody.h"
#include "platform/physics/inside/colliderShape.h"
#include "platform/platform.h"

// For now every collider is asked in turn, and a shape counts as the box or ball around it, grown by what is thrown.

static constexpr float never = -1;

static float meetsBall(vector3 from, vector3 way, float radius) {
    const float b = dot(from, way), c = dot(from, from) - radius * radius, root = b * b - c;
    return c < 0 || b > 0 || root < 0 ? never : -b - std::sqrt(root);
}
static float meetsBox(vector3 from, vector3 way, vector3 half) {
    float in = 0, out = endless;
    const float f[] = {from.x, from.y, from.z}, w[] = {way.x, way.y, way.z}, h[] = {half.x, half.y, half.z};
    bool inside = true;
    for (int i = 0; i < 3; ++i) {
        inside = inside && std::fabs(f[i]) < h[i];
        if (w[i] == 0) { if (std::fabs(f[i]) > h[i]) return never; continue; }
        const float a = (-h[i] - f[i]) / w[i], b = (h[i] - f[i]) / w[i];
        in = std::max(in, std::min(a, b));
        out = std::min(out, std::max(a, b));
    }
    return inside || in > out ? never : in;
}

template <class F> static void eachCollider(layerMask layers, F&& visit) {
    for (const auto& c : world().all<collider>()) {
        if (!c->isEnabled() || !layers.has(c->object().layer())) continue;
        colliderShape s;
        s.read(*c);
        visit(*c, s);
    }
}
static vector3 halfOf(const colliderShape& s, vector3 scale) {
    if (s.kind == colliderShape::kinds::box) return scaled(s.halfSize, scale);
    vector3 h{s.radius, s.radius, s.radius};
    (s.axis == 0 ? h.x : s.axis == 1 ? h.y : h.z) += s.halfLength;
    return scaled(h, scale);
}
static std::vector<rayHit> cast(vector3 from, float radius, vector3 direction, float length, layerMask layers) {
    std::vector<rayHit> hits;
    const vector3 way = normalized(direction);
    eachCollider(layers, [&](collider& c, const colliderShape& s) {
        const transform& t = c.object().transform;
        const vector3 center = t.pointToWorld(s.center), start = t.directionToLocal(from - center), toward = t.directionToLocal(way);
        const bool ball = s.kind == colliderShape::kinds::sphere;
        const vector3 half = halfOf(s, t.worldScale()) + vector3::one * radius;
        const float at = ball ? meetsBall(start, toward, half.x) : meetsBox(start, toward, half);
        if (at < 0 || at > length) return;
        const vector3 there = start + toward * at;
        vector3 normal = there;
        if (!ball) {
            const vector3 r{there.x / half.x, there.y / half.y, there.z / half.z}, a{std::fabs(r.x), std::fabs(r.y), std::fabs(r.z)};
            normal = a.x > a.y && a.x > a.z ? vector3{r.x, 0, 0} : a.y > a.z ? vector3{0, r.y, 0} : vector3{0, 0, r.z};
        }
        normal = t.directionToWorld(normalized(normal));
        hits.push_back({from + way * at - normal * radius, normal, at, &c, &c.object(), c.body()});
    });
    std::stable_sort(hits.begin(), hits.end(), [](auto& a, auto& b) { return a.distance < b.distance; });
    return hits;
}
static bool first(const std::vector<rayHit>& hits, rayHit& hit) {
    if (hits.empty()) return false;
    hit = hits[0];
    return true;
}

bool castRay(vector3 from, vector3 d, rayHit& hit, float length, layerMask l) { return first(cast(from, 0, d, length, l), hit); }
bool castRay(vector3 from, vector3 d, float length, layerMask l) { return !cast(from, 0, d, length, l).empty(); }
bool castLine(vector3 from, vector3 to, rayHit& hit, layerMask l) { return castRay(from, to - from, hit, distance(from, to), l); }
bool castLine(vector3 from, vector3 to, layerMask l) { return castRay(from, to - from, distance(from, to), l); }
bool castSphere(vector3 from, float r, vector3 d, rayHit& hit, float length, layerMask l) { return first(cast(from, r, d, length, l), hit); }
bool castCapsule(vector3 a, vector3 b, float r, vector3 d, rayHit& hit, float length, layerMask l) {
    return castSphere(dot(a, d) > dot(b, d) ? a : b, r, d, hit, length, l);
}
std::vector<rayHit> castRayAll(vector3 from, vector3 d, float length, layerMask l) { return cast(from, 0, d, length, l); }
std::vector<rayHit> castSphereAll(vector3 from, float r, vector3 d, float length, layerMask l) { return cast(from, r, d, length, l); }
std::vector<rayHit> castCapsuleAll(vector3 a, vector3 b, float r, vector3 d, float length, layerMask l) { return cast((a + b) * 0.5f, r, d, length, l); }

std::vector<ref<collider>> overlapBox(vector3 center, vector3 half, rotation, layerMask layers) {
    std::vector<ref<collider>> found;
    eachCollider(layers, [&](collider& c, const colliderShape& s) {
        const transform& t = c.object().transform;
        const vector3 d = t.directionToLocal(center - t.pointToWorld(s.center)), h = halfOf(s, t.worldScale()) + half;
        if (std::fabs(d.x) < h.x && std::fabs(d.y) < h.y && std::fabs(d.z) < h.z) found.push_back(&c);
    });
    return found;
}
std::vector<ref<collider>> overlapSphere(vector3 center, float r, layerMask l) { return overlapBox(center, {r, r, r}, {}, l); }
std::vector<ref<collider>> overlapCapsule(vector3 a, vector3 b, float r, layerMask l) { return overlapSphere((a + b) * 0.5f, r + distance(a, b) * 0.5f, l); }
bool touchesSphere(vector3 center, float r, layerMask l) { return !overlapSphere(center, r, l).empty(); }

template <class T> static int into(const std::vector<T>& all, std::span<T> found) {
    const std::size_t count = std::min(all.size(), found.size());
    std::copy_n(all.begin(), count, found.begin());
    return static_cast<int>(count);
}
int castRayAll(vector3 from, vector3 d, std::span<rayHit> found, float length, layerMask l) { return into(castRayAll(from, d, length, l), found); }
int overlapSphere(vector3 center, float r, std::span<ref<collider>> found, layerMask l) { return into(overlapSphere(center, r, l), found); }
int overlapBox(vector3 center, vector3 half, std::span<ref<collider>> found, rotation turned, layerMask l) { return into(overlapBox(center, half, turned, l), found); }
