#pragma once
#include "platform/scene/component.h"

class texture;
class uiRawImage;
class uiRect;

/// A group of pickups: what chests and the fallen may leave behind, and how they look on the screen.
struct pickUpElementInfo {
    struct pickUpTypeElementInfo {
        std::string Name;
        ref<sceneObject> pickUpObject;
        ref<texture> pickupIcon;
        bool useCustomIconTemplate = false;
        ref<sceneObject> customIconTemplate;
    };

    std::string pickUpType;  ///< Its name; letter case doesn't count, nor below.
    std::vector<shared<pickUpTypeElementInfo>> pickUpTypeList;
    bool useGeneralIcon = false;
    ref<texture> generalIcon;
    bool useCustomIconTemplate = false;
    ref<sceneObject> customIconTemplate;
};

/// A pickup that has an icon: in the registry, and on each player's screen.
struct pickUpIconInfo {
    int ID = 0;
    ref<sceneObject> iconObject, target;
    ref<transform> targetTransform;
    bool iconActive = false;
    ref<uiRawImage> pickupIconImage;
    bool paused = false;
    ref<uiRect> iconRectTransform;
    ref<texture> icon;  ///< From its group, as below.
    ref<sceneObject> iconTemplate;
};

/// On an icon's template.
class pickUpIcon : public component {
public:
    shared<pickUpIconInfo> pickUpElementInfo;
};
