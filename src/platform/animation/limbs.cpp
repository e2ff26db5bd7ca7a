#include "platform/animation/inside/limbs.h"

/// A value of four bones, one of each limb, counted from the trunk.
static float4 gather(const float* of, int outward) {
    return float4{of[limbStart[0] + outward], of[limbStart[1] + outward], of[limbStart[2] + outward], of[limbStart[3] + outward]};
}
static rotations turnsOf(const bodyPose& p, int outward) { return {gather(p.x, outward), gather(p.y, outward), gather(p.z, outward), gather(p.w, outward)}; }
static vectors offsetsOf(const bodySkeleton& b, int outward) { return {gather(b.x, outward), gather(b.y, outward), gather(b.z, outward)}; }

limbs::limbs(const bodyPose& p, const bodySkeleton& b) : turns{turnsOf(p, 0), turnsOf(p, 1), turnsOf(p, 2)}, upper(offsetsOf(b, 1)), lower(offsetsOf(b, 2)) {
    const auto below = [&](const bonePose& above, bodyBone bone) {
        const int i = index(bone);
        return bonePose{above.position + above.turn * b.offsets[i], above.turn * p.turn(i)};
    };
    const bonePose hips{p.hips, p.turn(0)}, chest = below(below(hips, bodyBone::spine), bodyBone::chest);
    const bonePose left = below(chest, bodyBone::leftShoulder), right = below(chest, bodyBone::rightShoulder);
    const auto lanes = [&](auto&& number) { return float4{number(hips), number(hips), number(left), number(right)}; };
    parent = {lanes([](auto& p) { return p.turn.x; }), lanes([](auto& p) { return p.turn.y; }), lanes([](auto& p) { return p.turn.z; }), lanes([](auto& p) { return p.turn.w; })};
    start = vectors{lanes([](auto& p) { return p.position.x; }), lanes([](auto& p) { return p.position.y; }), lanes([](auto& p) { return p.position.z; })} + parent * offsetsOf(b, 0);
}
