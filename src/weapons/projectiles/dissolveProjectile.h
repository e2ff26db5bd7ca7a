#pragma once
#include "platform/scene/layers.h"
#include "weapons/projectiles/projectileSystem.h"

class dissolveObject;
class shader;
class texture;

/// Burns away whom or what it hits. Its `abilityFunctionName` is "checkObjectDetected".
class dissolveProjectile : public projectileSystem {
public:
    layerMask layer = layersCalled("Can Be Hit");  ///< What can be dissolved.
    ref<shader> shaderToApply;
    ref<texture> dissolveTexture;
    color dissolveColor;
    float dissolveColorAlpha = 0;
    float timeToDestroyObject = 0.9f, dissolveSpeed = 1;
    bool objectToDissolveFound = false;
    float currentFadeValue = 1;
    ref<::dissolveObject> currentDissolveObject;
    ref<sceneObject> objectToDissolve;

    void checkObjectDetected(ref<collider> col);
    void dissolveObject(ref<sceneObject> target);

    void destroyObject() { destroyProjectile(); }

    void resetProjectile() override;

protected:
    void frame() override;
};
