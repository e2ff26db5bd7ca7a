#pragma once
#include "platform/animation/inside/pose.h"
#include <vector>

/// A clip baked for one skeleton: poses at even distances in time, quick to blend.
class bakedClip {
public:
    bakedClip(const animationClip&, const bodySkeleton&, bool mirrored);
    const bodySkeleton& skeleton;
    const bool mirrored;

    /// Where the clip has brought the object since its start; degrees.
    struct rootPose {
        vector3 position;
        float heading = 0;
    };

    rootPose rootPoseAt(float normalizedTime) const;
    std::vector<bodyPose> frames;     ///< At least two; the last is at the end.
    std::vector<rootPose> rootPoses;  ///< As many; none when the clip stays where it is.
};
