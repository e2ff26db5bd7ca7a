#include "core/behaviours/fadeObject.h"
#include "core/MVX_PoolingSystem.h"
#include "platform/graphics/renderer.h"
#include "platform/platform.h"

void fadeObject::activeVanish(float newSpeed) {
    if (!meshRenderer) meshRenderer = object().getBelow<renderer>();
    if (!meshRenderer) return;
    if (newSpeed > 0) vanishSpeed = newSpeed;
    if (sendObjectToPoolSystemToDisable) {
        if (std::exchange(originalColorStored, true)) meshRenderer->setColor(originalColor);
        else originalColor = meshRenderer->color;
    }
    if (object().isActiveInScene()) vanishRoutine = vanish();
}
routine fadeObject::vanish() {
    for (float alpha = meshRenderer->color().a; alpha > 0 && meshRenderer; co_await nextFrame()) {
        alpha -= frameTime() * vanishSpeed;
        meshRenderer->setColor(meshRenderer->color().withAlpha(alpha));
        if (alpha <= 0 && !sendObjectToPoolSystemToDisable) world().destroy(&object());
    }
    if (!sendObjectToPoolSystemToDisable) co_return;
    co_await nextFrame();
    MVX_PoolingSystem::Despawn(&object());
}
