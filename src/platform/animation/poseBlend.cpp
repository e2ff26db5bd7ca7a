#include "platform/animation/animationClip.h"
#include "platform/animation/inside/bakedClip.h"
#include "platform/animation/inside/lanes.h"

static void normalize(bodyPose& p) {
    for (int i = 0; i < bodyPose::room; i += 4) {
        four &x = at(p.x, i), &y = at(p.y, i), &z = at(p.z, i), &w = at(p.w, i);
        const four scale = oneOverRoot(most(x * x + y * y + z * z + w * w, each(1e-30f)));
        x *= scale, y *= scale, z *= scale, w *= scale;
    }
}
/// Adds a share of a rotation, on the side of the sphere where the sum lies.
static void add(bodyPose& sum, int i, four x, four y, four z, four w, four share) {
    four &sx = at(sum.x, i), &sy = at(sum.y, i), &sz = at(sum.z, i), &sw = at(sum.w, i);
    const four same = sx * x + sy * y + sz * z + sw * w;
    share = same < 0 ? -share : share;
    sx += x * share, sy += y * share, sz += z * share, sw += w * share;
}

void blendClips(const blendedClip* clips, int count, bodyPose& out) {
    out = {};
    float all = 0;
    for (int c = 0; c < count; ++c) if (clips[c].baked) all += clips[c].weight;
    for (int c = 0; c < count; ++c) {
        const bakedClip* b = clips[c].baked;
        if (!b) continue;
        const float time = clips[c].clip->loops ? clips[c].time - std::floor(clips[c].time) : clamp01(clips[c].time);
        const float frame = time * static_cast<float>(b->frames.size() - 1);
        const int first = std::min(static_cast<int>(frame), static_cast<int>(b->frames.size()) - 2);
        const bodyPose &p = b->frames[first], &q = b->frames[first + 1];
        const float weight = clips[c].weight / all, later = (frame - static_cast<float>(first)) * weight, now = weight - later;
        out.hips += p.hips * now + q.hips * later;
        for (int foot : {0, 1}) out.ankles[foot] += p.ankles[foot] * now + q.ankles[foot] * later;
        const four shareP = four{} + now, shareQ = four{} + later;
        for (int i = 0; i < bodyPose::room; i += 4) {
            const four x = at(p.x, i) * shareP + at(q.x, i) * shareQ, y = at(p.y, i) * shareP + at(q.y, i) * shareQ,
                       z = at(p.z, i) * shareP + at(q.z, i) * shareQ, w = at(p.w, i) * shareP + at(q.w, i) * shareQ;
            add(out, i, x, y, z, w, four{} + 1);
        }
    }
    normalize(out);
}

void liftFeet(bodyPose& p, const bodyBuild& b) {
    const vector3 up = inverse(p.turn(0)) * vector3::up;
    float missing = 0;
    for (int foot : {0, 1}) {
        const int leg = limbStart[foot];
        if (!b.has[leg + 2]) continue;
        const vector3 upInThigh = inverse(p.turn(leg)) * up, upInShin = inverse(p.turn(leg + 1)) * upInThigh;
        const float height = p.hips.y + dot(up, b.offsets[leg]) + dot(upInThigh, b.offsets[leg + 1]) + dot(upInShin, b.offsets[leg + 2]);
        missing = std::max(missing, p.ankles[foot] - height);
    }
    p.hips.y += missing;
}

void blendOver(bodyPose& p, const bodyPose& other, const std::array<float, bodyPose::room>& mask, float weight) {
    for (int i = 0; i < bodyPose::room; i += 4) {
        const four share = at(mask.data(), i) * weight;
        at(p.x, i) *= 1 - share, at(p.y, i) *= 1 - share, at(p.z, i) *= 1 - share, at(p.w, i) *= 1 - share;
        add(p, i, at(other.x, i), at(other.y, i), at(other.z, i), at(other.w, i), share);
    }
    p.hips = lerp(p.hips, other.hips, mask[0] * weight);
    for (int foot : {0, 1}) p.ankles[foot] = lerp(p.ankles[foot], other.ankles[foot], mask[0] * weight);
    normalize(p);
}
