#include "damage/areas/applyDissolveOnArea.h"
#include "damage/breaking/dissolveObject.h"
#include "platform/scene/sceneObject.h"

void applyDissolveOnArea::applyEffect(ref<sceneObject> objectToAffect) {
    if (objectToAffect->get<dissolveObject>()) return removeDetectedObject(objectToAffect);
    const auto effect = objectToAffect->add<dissolveObject>();
    if (!effect) return;
    effect->shaderToApply = shaderToApply;
    effect->dissolveTexture = dissolveTexture;
    effect->dissolveColor = dissolveColor;
    effect->dissolveColorAlpha = dissolveColorAlpha;
    effect->timeToDestroyObject = timeToDestroyObject;
    effect->dissolveSpeed = dissolveSpeed;
    effect->activateDissolve(objectToAffect);
}
