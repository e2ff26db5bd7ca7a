#pragma once
#include "platform/graphics/meshRenderer.h"

class transform;

/// Shows a mesh that follows bones, which are objects of the scene.
class skinnedRenderer : public meshRenderer {
public:
    ref<transform> skeleton;            ///< The bones are found by name below it; by default below its own object's parent.
    std::vector<ref<transform>> bones;  ///< In the order of the mesh's joints; empty: found when first drawn.

    void findBones();  ///< Anew, after the mesh or the skeleton changed.
    bounds box() const override;
};
