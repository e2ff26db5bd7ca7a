#pragma once
#include "platform/scene/component.h"

class camera;
class uiButton;
class uiRect;
class uiText;

/// A button of the editor that chooses something for a place of a weapon, or nothing.
struct attachmentSlot {
    ref<uiButton> slotButton;
    ref<uiText> attachmentNameText;
    ref<sceneObject> attachmentSelectedIcon;  ///< Seen on the chosen one.
    ref<uiRect> attachmentHoverInfoPanelPosition;
};

class attachmentSlotInfo : public component {
public:
    shared<attachmentSlot> attachmentSlotManager = std::make_shared<attachmentSlot>();
};

/// The panel of a place: its name, its number key and a button for each choice.
struct attachmentIcon {
    ref<uiRect> iconRectTransform;
    ref<uiText> attachmentNumberText, attachmentNameText;
    ref<transform> attachmentContent;  ///< The buttons hang below it.
    shared<attachmentSlot> notAttachmentButton = std::make_shared<attachmentSlot>();
    ref<transform> attachmentPointTransform, attachmentLineTransform;  ///< Marks the place on the weapon; leads there.
};

class attachmentIconInfo : public component {
public:
    shared<attachmentIcon> attachmentIconManager = std::make_shared<attachmentIcon>();
};

/// Where each weapon of a character finds the templates of its editor.
class weaponsAttachmentUIManager : public component {
public:
    ref<sceneObject> attachmentInfoSceneObject, attachmentSlotSceneObject, weaponAttachmentsMenu;
    ref<transform> attachmentHoverInfoPanelSceneObject;
    ref<uiText> attachmentHoverInfoText;
    ref<camera> weaponsCamera;
};
