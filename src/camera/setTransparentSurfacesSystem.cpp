#include "camera/setTransparentSurfacesSystem.h"
#include "platform/graphics/renderer.h"

void setTransparentSurfacesSystem::addNewSurface(ref<sceneObject> newSurface, ref<shader> customShader) {
    if (!checkSurfaceEnabled || !newSurface) return;
    const auto surface = std::make_shared<surfaceInfo>();
    surface->surfaceSceneObject = newSurface;
    for (const auto& part : newSurface->allBelow<renderer>()) {
        if (const auto first = part->materialOf(0); !first || !first->shader()) continue;
        for (const auto& own : part->useOwnMaterials())
            surface->materialInfoList.push_back(findOrAddMaterial(own, customShader ? customShader : transparentShader));
    }
    surfaceInfoList.push_back(surface);
    surfaceSceneObjectList.push_back(newSurface);
}

/// A second record would store the faded look.
shared<setTransparentSurfacesSystem::materialInfo> setTransparentSurfacesSystem::findOrAddMaterial(const ref<material>& own,
        const ref<shader>& customShader) {
    for (const auto& known : fadedMaterials)
        if (known->surfaceMaterial == own) return known;
    return fadedMaterials.emplace_back(std::make_shared<materialInfo>(materialInfo{own, own->shader(), customShader, own->mainColor().a}));
}

void setTransparentSurfacesSystem::addPlayerIDToSurface(int playerID, ref<sceneObject> surface) {
    if (!checkSurfaceEnabled) return;
    for (const auto& info : surfaceInfoList)
        if (info->surfaceSceneObject == surface && !contains(info->playerIDs, playerID)) info->playerIDs.push_back(playerID);
}

void setTransparentSurfacesSystem::removePlayerIDToSurface(int playerID, int surfaceIndex) {
    surfaceInfo& info = *surfaceInfoList.at(surfaceIndex);
    std::erase(info.playerIDs, playerID);
    std::erase(info.playersNeedingItOpaque, playerID);
}

void setTransparentSurfacesSystem::changeSurfacesToTransparentOrRegularTemporaly(int playerID, int surfaceIndex,
        bool setTransparentSurface) {
    surfaceInfo& info = *surfaceInfoList.at(surfaceIndex);
    std::erase(info.playersNeedingItOpaque, playerID);
    if (!setTransparentSurface && contains(info.playerIDs, playerID)) info.playersNeedingItOpaque.push_back(playerID);
}

void setTransparentSurfacesSystem::frame() {
    checkSurfacesToRemove();
    for (const auto& m : fadedMaterials) m->isLookedThrough = false;
    for (const auto& surface : surfaceInfoList)
        if (surface->playersNeedingItOpaque.empty())
            for (const auto& m : surface->materialInfoList) m->isLookedThrough = true;
    std::erase_if(fadedMaterials, [this](const auto& m) { return !m->surfaceMaterial || (setAlphaValue(*m) && m.use_count() == 1); });
}

/// Those that are gone, or that nobody looks through any more. Their materials still fade back.
void setTransparentSurfacesSystem::checkSurfacesToRemove() {
    std::erase_if(surfaceInfoList, [](const auto& surface) { return !surface->surfaceSceneObject || surface->playerIDs.empty(); });
    surfaceSceneObjectList.clear();
    for (const auto& surface : surfaceInfoList) surfaceSceneObjectList.push_back(surface->surfaceSceneObject);
}

/// True when the material has its own look again.
bool setTransparentSurfacesSystem::setAlphaValue(materialInfo& info) {
    material& faded = *info.surfaceMaterial;
    const float target = info.isLookedThrough ? alphaTransparency : info.originalAlphaColor;
    const propertyKey amountProperty(transparentAmountName);
    const float alpha = useAlphaColor ? faded.mainColor().a : faded.number(amountProperty);
    const float next = moveToward(alpha, target, alphaBlendSpeed > 0 ? frameTime() * alphaBlendSpeed : 1);
    if (next != alpha) useAlphaColor ? faded.setMainColor(faded.mainColor().withAlpha(next)) : faded.setNumber(amountProperty, next);
    const bool isRestored = !info.isLookedThrough && next == target;
    const ref<shader> nextShader = isRestored || !info.customShader ? info.originalShader : info.customShader;
    if (faded.shader() != nextShader) faded.setShader(nextShader);
    return isRestored;
}
