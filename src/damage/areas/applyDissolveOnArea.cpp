#include "damage/areas/applyDissolveOnArea.h"
#include "damage/breaking/dissolveObject.h"

void applyDissolveOnArea::applyEffect(ref<sceneObject> objectToAffect) {
    const auto existing = objectToAffect->get<dissolveObject>();
    if (existing && existing->objectToDissolveFound) return removeDetectedObject(objectToAffect);
    const auto effect = existing ? existing : objectToAffect->add<dissolveObject>();
    if (!effect) return;
    effect->shaderToApply = shaderToApply;
    effect->dissolveTexture = dissolveTexture;
    effect->dissolveColor = dissolveColor;
    effect->dissolveColorAlpha = dissolveColorAlpha;
    effect->timeToDestroyObject = timeToDestroyObject;
    effect->dissolveSpeed = dissolveSpeed;
    effect->activateDissolve(objectToAffect);
}
