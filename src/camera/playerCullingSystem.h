#pragma once
#include "platform/scene/component.h"

class material;
class playerCamera;
class renderer;
class shader;

/// Fades a player's own character while the camera stands very close behind it.
class playerCullingSystem : public component {
public:
    bool cullingSystemEnabled = true;
    float minDistanceToApplyShader = 1;  ///< Closer than this it fades.
    float minCullingShaderValue = 0.2f;
    float slerpCullingSpeed = 1;  ///< How quickly the fade follows the distance.
    float stippleSize = 0;
    std::string transparentAmountName = "_TransparentAmount";
    bool setStippleSize = false;
    std::string stippleSizeName = "_StippleSize";
    std::vector<ref<sceneObject>> playerSceneObjectList;           ///< What fades: these …
    std::vector<ref<sceneObject>> playerSceneObjectWithChildList;  ///< … and these with all below them.
    bool pauseCullingState = false;
    float cullingAmountToApply = 0;
    bool cullingActive = false;
    float currentDistance = 0, currentCullingValue = 0;
    ref<shader> cullingShader;
    ref<transform> playerTransform, cameraTransform;
    ref<playerCamera> mainPlayerCamera;
    std::vector<ref<renderer>> rendererParts;

    void storePlayerRenderer();
    void clearRendererList();

    void setPauseCullingState(bool state) { pauseCullingState = state; }

    void setCullingSystemEnabledState(bool state);

    void storePlayerRendererFromEditor() { storePlayerRenderer(); }

    void clearRendererListFromEditor() { clearRendererList(); }

protected:
    void start() override;
    void step() override;

    void switchedOff() override { stopFading(); }

private:
    void updateFadeTarget();
    void setFadeShaderActive(bool fading);

    void stopFading() {
        if (std::exchange(materialsChangedChecked, false)) setFadeShaderActive(false);
    }

    void collectRenderers();
    void getMaterialList();
    bool materialsChangedChecked = false;
    std::vector<ref<material>> materialList;
    std::vector<ref<shader>> originalShader;  // of each material
    float previousCullingValue = 0;
    int transparentAmountID = 0, stippleSizeID = 0;
};
