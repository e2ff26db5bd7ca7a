#include "camera/setTransparentSurfacesSystem.h"
#include "platform/graphics/renderer.h"

int setTransparentSurfacesSystem::indexOf(const ref<sceneObject>& surface) const {
    const auto i = std::find(surfaceSceneObjectList.begin(), surfaceSceneObjectList.end(), surface);
    return i == surfaceSceneObjectList.end() ? -1 : static_cast<int>(i - surfaceSceneObjectList.begin());
}
void setTransparentSurfacesSystem::forget(int surfaceIndex) {
    surfaceInfoList.erase(surfaceInfoList.begin() + surfaceIndex);
    surfaceSceneObjectList.erase(surfaceSceneObjectList.begin() + surfaceIndex);
}
void setTransparentSurfacesSystem::forgetDestroyedSurfaces() {
    for (int i = static_cast<int>(surfaceInfoList.size()); i--;) if (!surfaceSceneObjectList[i]) forget(i);
}

void setTransparentSurfacesSystem::addNewSurface(ref<sceneObject> newSurface, ref<shader> customShader) {
    if (!checkSurfaceEnabled || !newSurface) return;
    const auto surface = std::make_shared<surfaceInfo>();
    surface->surfaceSceneObject = newSurface;
    surface->customShader = customShader ? customShader : transparentShader;
    for (const auto& part : newSurface->allBelow<renderer>()) {
        if (const auto first = part->materialOf(0); !first || !first->shader()) continue;
        for (const auto& own : part->ownMaterials()) {
            const auto info = std::make_shared<materialInfo>();
            info->surfaceMaterial = own;
            info->originalAlphaColor = own->mainColor().a;
            surface->materialInfoList.push_back(info);
            surface->originalShader.push_back(own->shader());
            if (surface->customShader) own->setShader(surface->customShader);
        }
    }
    surface->materialsAmount = static_cast<int>(surface->materialInfoList.size());
    surfaceInfoList.push_back(surface);
    surfaceSceneObjectList.push_back(newSurface);
    setSurfaceTransparent(surface);
}
void setTransparentSurfacesSystem::checkSurfaceToSetTransparentAgain(ref<sceneObject> surface) {
    if (!listContainsSurface(surface)) return;
    const auto info = surfaceInfoList[indexOf(surface)];
    if (info->changingToOriginalActive && !info->changingToOriginalTemporaly) setSurfaceTransparent(info);
}

// Who looks through it

void setTransparentSurfacesSystem::addPlayerIDToSurface(int playerID, ref<sceneObject> surface) {
    if (!listContainsSurface(surface)) return;
    surfaceInfo& info = *surfaceInfoList[indexOf(surface)];
    if (std::find(info.playerIDs.begin(), info.playerIDs.end(), playerID) != info.playerIDs.end()) return;
    info.playerIDs.push_back(playerID);
    ++info.numberOfPlayersFound;
}
void setTransparentSurfacesSystem::removePlayerIDToSurface(int playerID, int surfaceIndex) {
    surfaceInfo& info = *surfaceInfoList.at(surfaceIndex);
    if (std::erase(info.playerIDs, playerID)) --info.numberOfPlayersFound;
}
void setTransparentSurfacesSystem::changeSurfacesToTransparentOrRegularTemporaly(int playerID, int surfaceIndex, bool setTransparentSurface) {
    const auto info = surfaceInfoList.at(surfaceIndex);
    if (std::find(info->playerIDs.begin(), info->playerIDs.end(), playerID) == info->playerIDs.end()) return;
    if (setTransparentSurface) setSurfaceTransparent(info);
    else setSurfaceToRegular(surfaceIndex, false);
}
void setTransparentSurfacesSystem::checkSurfacesToRemove() {
    if (!checkSurfaceEnabled) return;
    for (int i = static_cast<int>(surfaceInfoList.size()); i--;) if (surfaceInfoList[i]->numberOfPlayersFound == 0) setSurfaceToRegular(i, true);
}

// Fading

void setTransparentSurfacesSystem::setSurfaceTransparent(std::shared_ptr<surfaceInfo> surface) {
    surface->currentMaterialsChangedAmount = 0;
    surface->changingToTransparentActive = true;
    surface->changingToOriginalActive = false;
    for (int i = 0; i < surface->materialsAmount; ++i) setAlphaValue(surface, i, true, false);
}
void setTransparentSurfacesSystem::setSurfaceToRegular(int surfaceIndex, bool removeSurfaceAtEnd) {
    const auto surface = surfaceInfoList.at(surfaceIndex);
    if (removeSurfaceAtEnd && surface->materialsAmount == 0) return forget(surfaceIndex);
    surface->changingToTransparentActive = false;
    surface->changingToOriginalActive = true;
    surface->currentMaterialsChangedAmount = 0;
    surface->changingToOriginalTemporaly = !removeSurfaceAtEnd;
    for (int i = 0; i < surface->materialsAmount; ++i) setAlphaValue(surface, i, false, removeSurfaceAtEnd);
}
void setTransparentSurfacesSystem::setAlphaValue(std::shared_ptr<surfaceInfo> surface, int materialIndex, bool setTransparentSurface, bool removeSurfaceAtEnd) {
    surface->materialInfoList[materialIndex]->alphaBlendRoutine = setAlphaValueRoutine(surface->surfaceSceneObject, materialIndex, setTransparentSurface, removeSurfaceAtEnd);
}
/// The surface may be destroyed on the way: its record goes, and this with it.
routine setTransparentSurfacesSystem::setAlphaValueRoutine(ref<sceneObject> object, int materialIndex, bool setTransparentSurface, bool removeSurfaceAtEnd) {
    surfaceInfo* surface = surfaceInfoList[indexOf(object)].get();
    const ref<material> faded = surface->materialInfoList[materialIndex]->surfaceMaterial;
    const float target = setTransparentSurface ? alphaTransparency : surface->materialInfoList[materialIndex]->originalAlphaColor;
    if (faded && setTransparentSurface && surface->changingToOriginalTemporaly && surface->customShader) faded->setShader(surface->customShader);

    const propertyName amount(transparentAmountName);
    while (faded && (useAlphaColor ? faded->mainColor().a : faded->number(amount)) != target) {
        const float most = alphaBlendSpeed > 0 ? frameTime() * alphaBlendSpeed : 1;
        if (useAlphaColor) faded->setMainColor(faded->mainColor().withAlpha(moveToward(faded->mainColor().a, target, most)));
        else faded->setNumber(amount, moveToward(faded->number(amount), target, most));
        co_await nextFrame();
    }
    if (faded && !setTransparentSurface) faded->setShader(surface->originalShader[materialIndex]);
    if (++surface->currentMaterialsChangedAmount < surface->materialsAmount) co_return;
    if (setTransparentSurface) surface->changingToTransparentActive = surface->changingToOriginalTemporaly = false;
    else if (removeSurfaceAtEnd) forget(indexOf(object));
}
