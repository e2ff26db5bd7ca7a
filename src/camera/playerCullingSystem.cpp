#include "camera/playerCullingSystem.h"
#include "camera/playerCamera.h"
#include "platform/graphics/camera.h"
#include "platform/graphics/renderer.h"
#include "platform/log.h"
#include "platform/math/text.h"

void playerCullingSystem::start() {
    if (rendererParts.empty()) storePlayerRenderer();
    transparentAmountID = propertyId(transparentAmountName);
    stippleSizeID = propertyId(stippleSizeName);
}

void playerCullingSystem::storePlayerRenderer() {
    collectRenderers();
    logInformation("Total amount of " + toText(static_cast<int>(rendererParts.size())) + " render found", this);
}

void playerCullingSystem::collectRenderers() {
    clearRendererList();
    for (const auto& o : playerSceneObjectList)
        if (o) rendererParts.push_back(o->get<renderer>());
    for (const auto& o : playerSceneObjectWithChildList)
        if (o)
            for (const auto& r : o->allBelow<renderer>(true)) rendererParts.push_back(r);
}

void playerCullingSystem::clearRendererList() {
    stopFading();
    rendererParts.clear();
    originalShader.clear();
    materialList.clear();
}

/// Anew each time the camera comes close: he may have taken something up.
void playerCullingSystem::getMaterialList() {
    collectRenderers();
    for (const auto& r : rendererParts) {
        if (!r) continue;
        if (const auto first = r->materialOf(0); !first || !first->shader()) continue;
        for (const auto& ownMaterial : r->useOwnMaterials()) {
            materialList.push_back(ownMaterial);
            originalShader.push_back(ownMaterial->shader());
        }
    }
}

void playerCullingSystem::setCullingSystemEnabledState(bool state) {
    cullingSystemEnabled = state;
    if (!state) stopFading();
}

void playerCullingSystem::step() {
    if (!cullingSystemEnabled || !playerTransform || !cameraTransform) return;
    updateFadeTarget();
    if (cullingActive != materialsChangedChecked) {
        if (cullingActive) getMaterialList();
        setFadeShaderActive(cullingActive);
        materialsChangedChecked = cullingActive;
    }
    currentCullingValue = lerp(currentCullingValue, cullingAmountToApply, slerpCullingSpeed > 0 ? frameTime() * slerpCullingSpeed : 1);
    if (std::fabs(currentCullingValue - previousCullingValue) <= 0.01f) return;
    previousCullingValue = currentCullingValue;
    for (const auto& m : materialList)
        if (m) m->setNumber(transparentAmountID, currentCullingValue);
}

void playerCullingSystem::updateFadeTarget() {
    currentDistance = distance(playerTransform->position(), cameraTransform->position());
    cullingActive = !pauseCullingState && currentDistance < minDistanceToApplyShader;
    cullingAmountToApply = cullingActive ? currentDistance / minDistanceToApplyShader : 1;
    if (!cullingActive || !mainPlayerCamera) return;
    const auto& eye = mainPlayerCamera->mainCamera;
    const bool isLent = eye && !eye->object().transform.isSameOrBelow(cameraTransform);  // to a vehicle
    if (mainPlayerCamera->firstPersonActive || isLent) cullingActive = false, cullingAmountToApply = 1;
    else if (!mainPlayerCamera->isCameraTypeFree()) cullingAmountToApply = 1;
    // closer, his head hides what he aims at
    else if (mainPlayerCamera->isPlayerAiming() && cullingAmountToApply > 0.5f) cullingAmountToApply = 1;
}

void playerCullingSystem::setFadeShaderActive(bool fading) {
    previousCullingValue = -1;  // so that the new shader gets the amount, too
    for (std::size_t i = 0; i < materialList.size(); ++i) {
        if (!materialList[i]) continue;
        if (!fading) materialList[i]->setShader(originalShader[i]);
        else if (cullingShader) materialList[i]->setShader(cullingShader);
    }
    if (!fading || !setStippleSize) return;
    for (const auto& m : materialList)
        if (m) m->setNumber(stippleSizeID, stippleSize);
}
