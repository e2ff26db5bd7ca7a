#pragma once
#include "platform/scene/component.h"

/// Shows noises as spheres that grow; one a scene.
class noiseMeshSystem : public component {
public:
    void addNoiseMesh(float scaleMultiplier, vector3 noisePosition, float noiseExpandSpeed);
};
