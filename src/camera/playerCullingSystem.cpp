#include "camera/playerCullingSystem.h"
#include "camera/playerCamera.h"
#include "platform/graphics/renderer.h"
#include "platform/log.h"
#include "platform/math/text.h"

void playerCullingSystem::start() {
    if (rendererParts.empty()) storePlayerRenderer();
    transparentAmountID_ = propertyNumber(transparentAmountName);
    stippleSizeID_ = propertyNumber(stippleSizeName);
}
void playerCullingSystem::storePlayerRenderer() {
    clearRendererList();
    for (const auto& o : playerSceneObjectList) if (o) rendererParts.push_back(o->get<renderer>());
    for (const auto& o : playerSceneObjectWithChildList) if (o) for (const auto& r : o->allBelow<renderer>(true)) rendererParts.push_back(r);
    logInformation("Total amount of " + toText(static_cast<int>(rendererParts.size())) + " render found", this);
}
void playerCullingSystem::clearRendererList() {
    if (materialsChangedChecked_) wearShader(false);
    rendererParts.clear();
    originalShader_.clear();
    materialList_.clear();
    materialsStored_ = materialsChangedChecked_ = false;
}
void playerCullingSystem::getMaterialList() {
    materialsStored_ = true;
    for (const auto& r : rendererParts) {
        if (!r) continue;
        if (const auto first = r->materialOf(0); !first || !first->shader()) continue;
        for (const auto& own : r->ownMaterials()) {
            materialList_.push_back(own);
            originalShader_.push_back(own->shader());
        }
    }
}

void playerCullingSystem::step() {
    if (!cullingSystemEnabled || !playerTransform || !cameraTransform) return;
    chooseAmount();
    if (cullingActive != materialsChangedChecked_) {
        if (!materialsStored_) getMaterialList();
        wearShader(cullingActive);
        materialsChangedChecked_ = cullingActive;
    }
    currentCullingValue = lerp(currentCullingValue, cullingAmountToApply, slerpCullingSpeed > 0 ? frameTime() * slerpCullingSpeed : 1);
    if (std::fabs(currentCullingValue - previousCullingValue_) <= 0.01f) return;
    previousCullingValue_ = currentCullingValue;
    for (const auto& m : materialList_) if (m) m->setNumber(transparentAmountID_, currentCullingValue);
}
void playerCullingSystem::chooseAmount() {
    currentDistance = distance(playerTransform->position(), cameraTransform->position());
    cullingActive = !pauseCullingState && currentDistance < minDistanceToApplyShader;
    cullingAmountToApply = cullingActive ? currentDistance / minDistanceToApplyShader : 1;
    if (!cullingActive || !mainPlayerCamera) return;
    if (mainPlayerCamera->firstPersonActive) cullingActive = false;
    else if (mainPlayerCamera->isPlayerAiming() || !mainPlayerCamera->isCameraTypeFree()) cullingAmountToApply = 1;
}
void playerCullingSystem::wearShader(bool fading) {
    for (std::size_t i = 0; i < materialList_.size(); ++i) {
        if (!materialList_[i]) continue;
        if (!fading) materialList_[i]->setShader(originalShader_[i]);
        else if (cullingShader) materialList_[i]->setShader(cullingShader);
    }
    if (!fading || !setStippleSize || stippleSize == previousStippleSize_) return;
    previousStippleSize_ = stippleSize;
    for (const auto& m : materialList_) if (m) m->setNumber(stippleSizeID_, stippleSize);
}
