#pragma once
#include "platform/scene/component.h"

class uiText;

/// The parts of a place on the screen of skills.
struct skillSlotPanelInfo {
    ref<sceneObject> skillSlot;                             ///< Its button.
    ref<sceneObject> slotActive, slotLocked, slotUnlocked;  ///< How it looks.
    ref<uiText> slotSkillAmountText;                        ///< Levels bought, of how many.
    ref<sceneObject> slotPressedIcon;                       ///< It is the chosen one.
    ref<transform> confirmUseSkillPointsPanelPosition;
};

/// On each place of the screen of skills.
class skillSlotPanel : public component {
public:
    shared<skillSlotPanelInfo> mainSkillSlotPanelInfo = std::make_shared<skillSlotPanelInfo>();
};
