/*
 * Mixes body poses, four bones at a time. blendClips samples each baked clip between two frames
 * and sums the results by weight; liftHips then corrects the height that such a sum gets wrong,
 * and blendToward lays another pose over chosen bones. Rotations are added as plain quaternions,
 * with the sign matched to the sum so far, and brought back to unit length at the end.
 */
#include "platform/animation/animationClip.h"
#include "platform/animation/inside/bakedClip.h"
#include "platform/animation/inside/lanes.h"

static void normalize(bodyPose& p) {
    for (int i = 0; i < bodyPose::paddedBoneCount; i += 4) {
        float4 &x = lanesAt(p.x, i), &y = lanesAt(p.y, i), &z = lanesAt(p.z, i), &w = lanesAt(p.w, i);
        // The lower bound keeps the root finite: a lane of zeros, such as padding, stays zero
        // instead of becoming NaN.
        const float4 scale = rsqrt(max(x * x + y * y + z * z + w * w, splat(1e-30f)));
        x *= scale, y *= scale, z *= scale, w *= scale;
    }
}

/// Adds a share of a rotation, on the side of the sphere where the sum lies.
static void addRotations(bodyPose& sum, int i, float4 x, float4 y, float4 z, float4 w, float4 weight) {
    float4 &sx = lanesAt(sum.x, i), &sy = lanesAt(sum.y, i), &sz = lanesAt(sum.z, i), &sw = lanesAt(sum.w, i);
    // A quaternion and its negative are the same turn, but adding them would cancel out. A
    // negative cosine therefore subtracts the share. On an empty sum the cosine is zero, and the
    // share goes in as it is.
    const float4 cosine = sx * x + sy * y + sz * z + sw * w;
    weight = cosine < 0 ? -weight : weight;
    sx += x * weight, sy += y * weight, sz += z * weight, sw += w * weight;
}

void blendClips(const blendedClip* clips, int count, bodyPose& out) {
    out = {};
    float totalWeight = 0;
    // Clips without a baked pose are left out here as well as below, so the shares of the others
    // add up to one.
    for (int c = 0; c < count; ++c)
        if (clips[c].baked) totalWeight += clips[c].weight;
    expects(totalWeight > 0, "clips that are blended weigh something: else there is no pose");
    for (int c = 0; c < count; ++c) {
        const bakedClip* baked = clips[c].baked;
        if (!baked) continue;
        // A loop keeps only the fraction, 2.25 becoming 0.25; other clips stop at their ends.
        const float normalizedTime =
                clips[c].clip->loops ? clips[c].normalizedTime - std::floor(clips[c].normalizedTime) : clamp01(clips[c].normalizedTime);
        const float frame = normalizedTime * static_cast<float>(baked->frames.size() - 1);
        // At the very end of 31 frames, `frame` is 30 but `first` stays 29, with the whole weight
        // on the next one. This needs at least two frames.
        const int first = std::min(static_cast<int>(frame), static_cast<int>(baked->frames.size()) - 2);
        const bodyPose &p = baked->frames[first], &q = baked->frames[first + 1];
        const float weight = clips[c].weight / totalWeight, weightQ = (frame - static_cast<float>(first)) * weight,
                    weightP = weight - weightQ;
        out.hipsPosition += p.hipsPosition * weightP + q.hipsPosition * weightQ;
        for (int foot : {0, 1}) out.ankleHeights[foot] += p.ankleHeights[foot] * weightP + q.ankleHeights[foot] * weightQ;
        const float4 weightP4 = float4{} + weightP, weightQ4 = float4{} + weightQ;
        for (int i = 0; i < bodyPose::paddedBoneCount; i += 4) {
            // There is no sign test between the two frames, so neighbouring frames must have their
            // quaternions on the same side.
            const float4 x = lanesAt(p.x, i) * weightP4 + lanesAt(q.x, i) * weightQ4,
                         y = lanesAt(p.y, i) * weightP4 + lanesAt(q.y, i) * weightQ4,
                         z = lanesAt(p.z, i) * weightP4 + lanesAt(q.z, i) * weightQ4,
                         w = lanesAt(p.w, i) * weightP4 + lanesAt(q.w, i) * weightQ4;
            // The weights are already in the values, hence a share of one.
            addRotations(out, i, x, y, z, w, float4{} + 1);
        }
    }
    normalize(out);
}

void liftHips(bodyPose& p, const bodySkeleton& skeleton) {
    // Only heights matter, so "up" is carried down into each bone's frame and multiplied with the
    // rest offsets there, which saves working out whole positions.
    const vector3 upInHips = inverse(p.localRotation(0)) * vector3::up;
    float neededLift = 0;
    for (int foot : {0, 1}) {
        const int leg = limbRootBone[foot];
        if (!skeleton.hasBone[leg + 2]) continue;
        const vector3 upInThigh = inverse(p.localRotation(leg)) * upInHips, upInShin = inverse(p.localRotation(leg + 1)) * upInThigh;
        const float ankleHeight = p.hipsPosition.y + dot(upInHips, skeleton.offsets[leg]) + dot(upInThigh, skeleton.offsets[leg + 1])
                + dot(upInShin, skeleton.offsets[leg + 2]);
        // The foot that is furthest too low decides: with 0.10 wanted and 0.07 reached, the hips
        // rise by 0.03. Starting from zero, they are never lowered.
        neededLift = std::max(neededLift, p.ankleHeights[foot] - ankleHeight);
    }
    p.hipsPosition.y += neededLift;
}

void blendToward(bodyPose& p, const bodyPose& target, const std::array<float, bodyPose::paddedBoneCount>& mask, float weight) {
    for (int i = 0; i < bodyPose::paddedBoneCount; i += 4) {
        // Bones with a mask of 0 keep their rotation, as they are scaled by one and nothing is
        // added.
        const float4 laneWeights = lanesAt(mask.data(), i) * weight;
        lanesAt(p.x, i) *= 1 - laneWeights, lanesAt(p.y, i) *= 1 - laneWeights, lanesAt(p.z, i) *= 1 - laneWeights,
                lanesAt(p.w, i) *= 1 - laneWeights;
        addRotations(p, i, lanesAt(target.x, i), lanesAt(target.y, i), lanesAt(target.z, i), lanesAt(target.w, i), laneWeights);
    }
    // Position and ankle heights belong to the hips, bone 0: a mask without the hips leaves them
    // alone.
    p.hipsPosition = lerp(p.hipsPosition, target.hipsPosition, mask[0] * weight);
    for (int foot : {0, 1}) p.ankleHeights[foot] = lerp(p.ankleHeights[foot], target.ankleHeights[foot], mask[0] * weight);
    normalize(p);
}
