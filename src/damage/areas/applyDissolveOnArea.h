#pragma once
#include "damage/areas/applyEffectOnArea.h"

class shader;
class texture;

/// Dissolves who and what is inside. The settings are those of `dissolveObject`, which it hangs on them.
class applyDissolveOnArea : public applyEffectOnArea {
public:
    ref<shader> shaderToApply;
    ref<texture> dissolveTexture;
    color dissolveColor;
    float dissolveColorAlpha = 0;
    float timeToDestroyObject = 0;  ///< Seconds.
    float dissolveSpeed = 0.2f;     ///< Share of it in a second.

    void applyEffect(ref<sceneObject> objectToAffect) override;
};
