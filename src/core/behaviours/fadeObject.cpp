#include "core/behaviours/fadeObject.h"
#include "core/MVX_PoolingSystem.h"
#include "platform/graphics/renderer.h"

void fadeObject::activeVanish(float newSpeed) {
    if (parts.empty()) {
        const auto renderers = meshRenderer ? std::vector{meshRenderer} : object().allBelow<renderer>();
        for (const auto& r : renderers) parts.push_back({r, r->color});
    } else if (sendObjectToPoolSystemToDisable)
        for (const part& p : parts)
            if (p.meshRenderer) p.meshRenderer->setColor(p.originalColor);
    if (parts.empty()) return;
    if (newSpeed > 0) vanishSpeed = newSpeed;
    if (object().isActiveInScene()) vanishRoutine = vanish();
}

routine fadeObject::vanish() {
    for (float maxAlpha = 1; maxAlpha > 0; co_await nextFrame()) {
        maxAlpha = 0;
        for (const part& p : parts) {
            if (!p.meshRenderer) continue;
            const color current = p.meshRenderer->color;
            p.meshRenderer->setColor(current.withAlpha(std::max(current.a - frameTime() * vanishSpeed, 0.f)));
            maxAlpha = std::max(maxAlpha, p.meshRenderer->color().a);
        }
        if (maxAlpha <= 0 && !sendObjectToPoolSystemToDisable) remove();
    }
    if (!sendObjectToPoolSystemToDisable) co_return;
    co_await nextFrame();
    remove();
}

void fadeObject::switchedOff() {
    if (vanishRoutine.running() && !object().isActiveInScene() && !world().isClosing()) remove();
}

void fadeObject::remove() { sendObjectToPoolSystemToDisable ? MVX_PoolingSystem::Despawn(&object()) : world().destroy(&object()); }
