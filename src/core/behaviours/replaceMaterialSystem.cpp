/*
 * Puts one material on all renderers below an object, particles excepted, and gives the saved ones
 * back on request.
 */
#include "core/behaviours/replaceMaterialSystem.h"
#include "platform/graphics/particles.h"

void replaceMaterialSystem::setMaterialState(bool state) {
    if (!objectToUse) objectToUse = &object();
    // The materials are saved before the first replacement and not again, so renderers added later
    // are left alone.
    if (renderInfoList.empty())
        for (const auto& r : objectToUse->allBelow<renderer>(true)) {
            if (r->object().get<particles>()) continue;
            const auto info = std::make_shared<renderInfo>();
            info->mainRenderer = r;
            info->materialList = r->materials;
            renderInfoList.push_back(info);
        }
    for (const auto& info : renderInfoList) {
        currentRenderInfo = info;
        currentRenderer = info->mainRenderer;
        if (!currentRenderer) continue;
        // There must be one entry for each part: a renderer with 1 material and 3 parts gets 3.
        currentRenderer->setMaterials(state
                        ? std::vector(std::max<std::size_t>(info->materialList.size(), currentRenderer->partCount()), materialToReplace)
                        : info->materialList);
    }
}
