#include "npc/brain/noiseMeshSystem.h"

void noiseMeshSystem::created() {
    auto parent = world().findByName(noiseMeshParentName);
    if (!parent) parent = world().create(noiseMeshParentName);
    noiseMeshesParent = &parent->transform;
}

void noiseMeshSystem::addNoiseMesh(float scaleMultiplier, vector3 noisePosition, float noiseExpandSpeed) {
    if (!noiseMeshesEnabled || !noiseMeshTemplate) return;
    const auto noise = world().copy(noiseMeshTemplate, noisePosition);
    if (!noise) return;
    noise->transform.setParent(noiseMeshesParent);
    run(expandAndDestroy(&noise->transform, scaleMultiplier, noiseExpandSpeed));
}

routine noiseMeshSystem::expandAndDestroy(ref<transform> noise, float size, float speed) {
    const vector3 targetScale = vector3::one * size;
    while (noise && length(noise->localScale()) < length(targetScale)) {
        noise->setLocalScale(moveToward(noise->localScale(), targetScale, speed * frameTime()));
        co_await nextFrame();
    }
    if (noise) world().destroy(&noise->object());
}
