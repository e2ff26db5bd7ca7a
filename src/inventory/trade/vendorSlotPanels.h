#pragma once
#include "platform/scene/component.h"

class uiButton;
class uiRawImage;
class uiText;

/// What a shop's screen shows of a category, and of one of its goods.
struct vendorCategorySlotPanelInfo {
    std::string Name;
    ref<uiText> categoryNameText;
    ref<uiRawImage> categoryIcon;
    ref<uiButton> button;
    ref<sceneObject> pressedIcon;
};

struct vendorObjectSlotPanelInfo {
    std::string Name, categoryName;
    ref<uiButton> button;
    ref<uiText> objectNameText, objectAmountAvailableText, objectPriceText;
    ref<sceneObject> pressedIcon;
    ref<uiText> objectLevelText;
};

class vendorCategorySlotPanel : public component {
public:
    shared<vendorCategorySlotPanelInfo> mainVendorCategorySlotPanelInfo;
};

class vendorObjectSlotPanel : public component {
public:
    shared<vendorObjectSlotPanelInfo> mainVendorObjectSlotPanelInfo;
};
