#include "core/behaviours/fadeObject.h"
#include "core/MVX_PoolingSystem.h"
#include "platform/graphics/renderer.h"

void fadeObject::activeVanish(float newSpeed) {
    if (fadedRenderers.empty()) {
        const auto renderers = meshRenderer ? std::vector{meshRenderer} : object().allBelow<renderer>();
        for (const auto& r : renderers) fadedRenderers.push_back({r, r->color});
    } else if (sendObjectToPoolSystemToDisable)
        for (const fadedRenderer& faded : fadedRenderers)
            if (faded.meshRenderer) faded.meshRenderer->setColor(faded.originalColor);
    if (fadedRenderers.empty()) return;
    if (newSpeed > 0) vanishSpeed = newSpeed;
    if (object().isActiveInScene()) vanishRoutine = vanish();
}

routine fadeObject::vanish() {
    for (float maxAlpha = 1; maxAlpha > 0; co_await nextFrame()) {
        maxAlpha = 0;
        for (const fadedRenderer& faded : fadedRenderers) {
            if (!faded.meshRenderer) continue;
            const color current = faded.meshRenderer->color;
            faded.meshRenderer->setColor(current.withAlpha(std::max(current.a - frameTime() * vanishSpeed, 0.f)));
            maxAlpha = std::max(maxAlpha, faded.meshRenderer->color().a);
        }
        if (maxAlpha <= 0 && !sendObjectToPoolSystemToDisable) removeObject();
    }
    if (!sendObjectToPoolSystemToDisable) co_return;
    co_await nextFrame();
    removeObject();
}

void fadeObject::switchedOff() {
    if (vanishRoutine.running() && !object().isActiveInScene() && !world().isClearing()) removeObject();
}

void fadeObject::removeObject() { sendObjectToPoolSystemToDisable ? MVX_PoolingSystem::Despawn(&object()) : world().destroy(&object()); }
