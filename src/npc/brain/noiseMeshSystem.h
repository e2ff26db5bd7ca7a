#pragma once
#include "platform/scene/component.h"

/// Shows noises as spheres that grow; one a scene.
class noiseMeshSystem : public component {
public:
    bool noiseMeshesEnabled = true;
    std::string noiseMeshParentName = "Noise Mesh Parent";
    ref<sceneObject> noiseMeshTemplate;
    ref<transform> noiseMeshesParent;

    void addNoiseMesh(float scaleMultiplier, vector3 noisePosition, float noiseExpandSpeed);

protected:
    void created() override;

private:
    routine expandAndDestroy(ref<transform> noise, float size, float speed);
};
