#pragma once
#include "platform/animation/inside/bodySkeleton.h"

/// The rotations of all bones in their parents' frames, and the place of the hips over the ground. The four numbers of
/// the rotations lie apart, so that SIMD can treat four bones at once.
struct bodyPose {
    static constexpr int paddedBoneCount = (bodyBoneCount + 3) / 4 * 4;
    alignas(16) float x[paddedBoneCount] = {}, y[paddedBoneCount] = {}, z[paddedBoneCount] = {}, w[paddedBoneCount] = {};
    vector3 hipsPosition;
    float ankleHeights[2] = {};  ///< Left and right.

    rotation localRotation(int bone) const { return {x[bone], y[bone], z[bone], w[bone]}; }

    void setLocalRotation(int bone, rotation r) { x[bone] = r.x, y[bone] = r.y, z[bone] = r.z, w[bone] = r.w; }
};

struct bonePose {
    vector3 position;
    rotation orientation;
};

bonePose bonePoseOf(const bodyPose&, const bodySkeleton&, int bone);  ///< In the body's frame.

class bakedClip;
class animationClip;

/// One clip that takes part in a pose.
struct blendedClip {
    const animationClip* clip;
    const bakedClip* baked;  ///< Null when it moves parts only.
    float weight, speed;
    /// As shares of the clip's length: where it is, within the present loop, and how far it came in this frame.
    float normalizedTime = 0, progressPerFrame = 0;
};

/// The clips' poses, each by its weight. A blend of straight and bent legs would reach too far: its hips must be put
/// right afterwards, so that no foot is lower than the clips have it.
void blendClips(const blendedClip* clips, int count, bodyPose&);
void liftHips(bodyPose&, const bodySkeleton&);
/// Brings a pose as far as `weight` toward another one, for the bones that the mask has.
void blendToward(bodyPose&, const bodyPose& target, const std::array<float, bodyPose::paddedBoneCount>& mask, float weight);
