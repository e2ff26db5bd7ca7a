#pragma once
#include "inventory/inventoryInfo.h"

class uiImage;
class uiRawImage;
class uiText;

/// A place on the bar of quick slots, and which of the character's things it stands for.
struct quickAccessSlotInfo {
    std::string Name;  ///< Of that thing; empty without one.
    bool slotActive = false;
    ref<sceneObject> slot;
    ref<uiText> amountText;
    ref<uiRawImage> slotIcon, rightSecondarySlotIcon, leftSecondarySlotIcon;
    bool secondarySlotActive = false;                 ///< Two firearms, one for each hand.
    std::string firstElementName, secondElementName;  ///< The right and the left one.
    ref<uiText> iconNumberKeyText;
    ref<transform> slotSelectedIconPosition;
    ref<sceneObject> currentlySelectedIcon;
    ref<uiImage> backgroundImage;
    ref<sceneObject> slotMainSingleContent, slotMainDualContent, amountTextContent;
    shared<inventoryInfo> inventoryInfoAssigned;  ///< The inventory's slot itself.
};

class inventoryQuickAccessSlotElement : public component {
public:
    shared<quickAccessSlotInfo> mainQuickAccessSlotInfo;
};
