/*
 * Lays the bones of both legs and both arms out in SIMD lanes, one lane per limb, from a pose and
 * a skeleton. Local rotations and rest offsets are picked by bone index, while the frames that the
 * limbs hang on come from one walk up the trunk, from the hips to the shoulders.
 */
#include "platform/animation/inside/limbs.h"

/// A value of four bones, one of each limb, counted from the trunk.
static float4 gather(const float* values, int boneInLimb) {
    return float4{values[limbRootBone[0] + boneInLimb], values[limbRootBone[1] + boneInLimb], values[limbRootBone[2] + boneInLimb],
            values[limbRootBone[3] + boneInLimb]};
}

static rotationLanes localRotationsOf(const bodyPose& p, int boneInLimb) {
    return {gather(p.x, boneInLimb), gather(p.y, boneInLimb), gather(p.z, boneInLimb), gather(p.w, boneInLimb)};
}

static vectorLanes offsetsOf(const bodySkeleton& skeleton, int boneInLimb) {
    return {gather(skeleton.offsetX, boneInLimb), gather(skeleton.offsetY, boneInLimb), gather(skeleton.offsetZ, boneInLimb)};
}

limbs::limbs(const bodyPose& pose, const bodySkeleton& skeleton)
    : localRotations{localRotationsOf(pose, 0), localRotationsOf(pose, 1), localRotationsOf(pose, 2)},
      jointOffsets(offsetsOf(skeleton, 1)),
      endOffsets(offsetsOf(skeleton, 2)) {
    // One step down the skeleton: the parent's rotation turns the bone's rest offset into the
    // body's frame, so the parent's pose has to be complete first.
    const auto childPose = [&](const bonePose& parentPose, bodyBone bone) {
        const int i = boneIndex(bone);
        return bonePose{parentPose.position + parentPose.orientation * skeleton.offsets[i], parentPose.orientation * pose.localRotation(i)};
    };
    const bonePose hips{pose.hipsPosition, pose.localRotation(0)}, chest = childPose(childPose(hips, bodyBone::spine), bodyBone::chest);
    const bonePose left = childPose(chest, bodyBone::leftShoulder), right = childPose(chest, bodyBone::rightShoulder);
    const auto lanes = [&](auto&& coordinateOf) {
        // Both legs hang on the hips and each arm on its own shoulder. The order must match
        // limbRootBone, or a limb would be placed on another one's parent.
        return float4{coordinateOf(hips), coordinateOf(hips), coordinateOf(left), coordinateOf(right)};
    };
    parentRotations = {lanes([](auto& p) { return p.orientation.x; }), lanes([](auto& p) { return p.orientation.y; }),
            lanes([](auto& p) { return p.orientation.z; }), lanes([](auto& p) { return p.orientation.w; })};
    // The first bone's offset is given in its parent's frame, so this needs parentRotations from
    // the step before.
    rootPositions = vectorLanes{lanes([](auto& p) { return p.position.x; }), lanes([](auto& p) { return p.position.y; }),
                            lanes([](auto& p) { return p.position.z; })}
            + parentRotations * offsetsOf(skeleton, 0);
}
