#pragma once
#include "platform/animation/animationClip.h"
#include "platform/scene/transform.h"

/// The parts of doors, machines and weapons that clips move: where the scene put them, and where this frame does.
class objectPoses {
public:
    void addWeightedPose(sceneObject& root, const animationClip&, float normalizedTime, float weight);
    void writeParts();  ///< What the weights leave open stays where the scene put it.

private:
    // relative to the rest pose
    struct pose {
        vector3 offset, angles, scale;
    };

    struct part {
        std::string path;
        ref<transform> object;            // empty: there is none at present
        vector3 restPosition, restScale;  // as the scene has it
        rotation restRotation;
        pose lastWritten, current;
        float weight = 0;  // of this frame, like `current`
    };

    part* findOrAdd(sceneObject& root, const std::string& path);
    std::vector<part> parts_;
};
