#pragma once
#include "platform/scene/component.h"

class uiButton;
class uiRawImage;
class uiRect;
class uiText;
struct inventoryInfo;

/// A slot as the player sees it: its picture, name and number.
class inventoryMenuIconElement : public component {
public:
    ref<uiButton> button;
    ref<uiText> iconName, amount;
    ref<uiRawImage> icon;
    ref<sceneObject> pressedIcon, combineIcon, equipedIcon;  ///< Marks: chosen, about to be combined, equipped.
    ref<sceneObject> activeSlotContent, emptySlotContent;    ///< Shown while it holds something, and nothing.
    ref<sceneObject> amountPerUnitPanel;
    ref<uiText> amountPerUnitText;
    ref<sceneObject> infiniteAmountIcon;
    ref<uiRect> inventoryOptionsOnSlotPanelPosition;

    void show(const inventoryInfo& item, bool showsName, bool showsAmountOfOne);
    void showAmount(const inventoryInfo& item, int displayedAmount, bool showsAmountOfOne);
};
