#pragma once
#include "platform/animation/animationClip.h"
#include "platform/scene/transform.h"

/// The parts of doors, machines and weapons that clips move: where the scene put them, and where this frame does.
class partPoses {
public:
    void add(sceneObject& from, const animationClip&, float normalizedTime, float weight);
    void write();                                     ///< What the weights leave open stays where the scene put it.

private:
    struct part {
        ref<transform> object;
        vector3 position, scale;                      // as the scene has it
        rotation turn;
        vector3 lastSize = vector3::one, move, angles, size;
        float weight = 0;                             // of this frame, like the three before it
    };
    part* find(sceneObject& from, const animationClip::part&);
    std::vector<part> parts_;
    std::vector<std::pair<const animationClip::part*, int>> known_;   // -1: there is none
};
