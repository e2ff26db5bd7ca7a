#pragma once
#include "platform/scene/component.h"

class material;
class renderer;

/// Replaces an object's materials by one, and back.
class replaceMaterialSystem : public component {
public:
    struct renderInfo {
        ref<renderer> mainRenderer;
        std::vector<ref<material>> materialList;
    };

    ref<sceneObject> objectToUse;
    ref<material> materialToReplace;
    std::vector<shared<renderInfo>> renderInfoList;  ///< Filled by the first call.
    ref<renderer> currentRenderer;
    shared<renderInfo> currentRenderInfo;

    void setMaterialState(bool state);
};
