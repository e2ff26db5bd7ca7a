#pragma once
#include "platform/scene/component.h"

class material;
class renderer;

/// Dresses an object in one material, and back.
class replaceMaterialSystem : public component {
public:
    struct renderInfo {
        ref<renderer> mainRenderer;
        std::vector<ref<material>> materialList;
    };
    ref<sceneObject> objectToUse;
    ref<material> materialToReplace;
    std::vector<std::shared_ptr<renderInfo>> renderInfoList;  ///< Filled by the first call.
    ref<renderer> currentRenderer;
    std::shared_ptr<renderInfo> currentRenderInfo;

    void setMaterialState(bool state);
};
