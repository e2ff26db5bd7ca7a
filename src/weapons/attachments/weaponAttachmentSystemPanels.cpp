// The panels of the editor: one for each place of the weapon, with a button for each thing that fits there.
#include "blocks/pointers.h"
#include "blocks/screenParts.h"
#include "blocks/screenPlace.h"
#include "input/playerInputManager.h"
#include "platform/graphics/camera.h"
#include "platform/ui/canvas.h"
#include "platform/ui/pointing.h"
#include "platform/ui/uiButton.h"
#include "weapons/attachments/weaponAttachmentSystem.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

static ref<sceneObject> oneMoreNamed(const ref<sceneObject>& pattern, const ref<sceneObject>& parent, const std::string& name) {
    const ref<sceneObject> made = oneMore(pattern, parent);
    if (made) made->name = name;
    return made;
}
static bool isOffered(const attachmentPlace& place) {
    const auto& all = place.attachmentPlaceInfoList;
    return place.attachmentPlaceEnabled && std::any_of(all.begin(), all.end(), [](const auto& option) { return option->attachmentEnabled; });
}

void weaponAttachmentSystem::instantiateAttachmentIcons() {
    if (!currentWeaponAttachmentsMenu) makePanels();
    for (const auto& place : attachmentInfoList) {
        if (!place->attachmentIconManager) continue;
        attachmentIcon& panel = *place->attachmentIconManager;
        panel.iconRectTransform->object().setActive(isOffered(*place));
        if (!place->noAttachmentText.empty()) write(panel.notAttachmentButton->attachmentNameText, place->noAttachmentText);
        for (const auto& option : place->attachmentPlaceInfoList) option->attachmentSlotManager->slotButton->object().setActive(option->attachmentEnabled);
        markChoice(*place);
    }
}
void weaponAttachmentSystem::makePanels() {
    if (!weaponAttachmentsMenu || !attachmentInfoSceneObject || !attachmentSlotSceneObject) return;
    currentWeaponAttachmentsMenu = oneMoreNamed(weaponAttachmentsMenu, weaponAttachmentsMenu->parent(), "Weapon Attachments Menu (" + weaponSystem->getWeaponSystemName() + ")");
    for (const auto& place : attachmentInfoList) {
        const ref<sceneObject> made = oneMoreNamed(attachmentInfoSceneObject, currentWeaponAttachmentsMenu, "Attachment Info (" + place->Name + ")");
        attachmentIconSceneObjectList.push_back(made);
        place->attachmentIconManager = made->get<attachmentIconInfo>()->attachmentIconManager;
        const attachmentIcon& panel = *place->attachmentIconManager;
        write(panel.attachmentNameText, place->Name);
        write(panel.attachmentNumberText, std::to_string(attachmentIconSceneObjectList.size()));
        const ref<sceneObject> list = &panel.attachmentContent->object();
        for (const auto& option : place->attachmentPlaceInfoList) {
            option->attachmentSlotManager = oneMoreNamed(attachmentSlotSceneObject, list, "Attachment Slot (" + option->Name + ")")->get<attachmentSlotInfo>()->attachmentSlotManager;
            write(option->attachmentSlotManager->attachmentNameText, upperCase(option->Name));
        }
    }
    currentAmountAttachments = static_cast<int>(attachmentInfoList.size());
    currentWeaponAttachmentsMenu->setActive(false);
}
void weaponAttachmentSystem::hidePanels() {
    show(currentWeaponAttachmentsMenu, false);
    showHoverInfo(nullptr);
}

bool weaponAttachmentSystem::isBeforeCamera() const { return currentlyOnFirstPerson || setFirstPersonForAttachmentEditor; }
void weaponAttachmentSystem::activateAttachmentUIPanels() {
    if (!currentWeaponAttachmentsMenu) return;
    currentWeaponAttachmentsMenu->setActive(true);
    const ref<canvas> sheet = currentWeaponAttachmentsMenu->getAbove<canvas>();
    const ref<camera> eye = isBeforeCamera() && weaponsCamera ? weaponsCamera : weaponsManager->getMainCamera();
    const auto seen = [&](const ref<transform>& point) { return point ? screenPlace(point->position(), eye, sheet).onCanvas : vector2(); };
    const bool inOneHand = usingDualWeapon || IKWeaponManager->usingWeaponAsOneHandWield;      // and nearer
    const float scale = inOneHand ? dualWeaponOffsetScale : 1;
    for (const auto& place : attachmentInfoList) {
        if (!place->attachmentPlaceEnabled || !place->attachmentIconManager) continue;
        const attachmentIcon& panel = *place->attachmentIconManager;
        panel.iconRectTransform->object().transform.setLocalScale(vector3::one * scale);
        const auto& aside = inOneHand ? place->dualWeaponOffsetAttachmentPlaceTransform : place->offsetAttachmentPlaceTransform;
        const bool isAside = useOffsetPanels && aside;
        for (const auto& part : {panel.attachmentPointTransform, panel.attachmentLineTransform}) if (part) part->object().setActive(isAside);
        const vector2 iconPosition2d = seen(isAside ? aside : place->attachmentPlaceTransform);
        panel.iconRectTransform->setAnchoredPosition(iconPosition2d);
        if (isAside) pointFrom(panel, (seen(place->offsetAttachmentPointTransform) - iconPosition2d) / scale);
    }
}
/// The point counts from the panel's middle.
void weaponAttachmentSystem::pointFrom(const attachmentIcon& panel, vector2 point) {
    if (!panel.attachmentPointTransform || !panel.attachmentLineTransform) return;
    panel.attachmentPointTransform->object().get<uiRect>()->setAnchoredPosition(point);
    const vector2 way = point - panel.attachmentLineTransform->object().get<uiRect>()->anchoredPosition();
    panel.attachmentLineTransform->setLocalEulerAngles({0, 0, signedAngle(vector2(0, -1), way)});
    panel.attachmentLineTransform->setLocalScale({1, length(way) * UILinesScaleMultiplier, 1});
}

// Keys, and what is said about a thing under the pointer

/// From nothing through all that one has to nothing again.
void weaponAttachmentSystem::checkNumberKeys() {
    if (weaponsManager->playerInput && weaponsManager->playerInput->playerID > 1) return;       // the keyboard is the first one's
    for (int i = 0; i < std::min(currentAmountAttachments, 9); ++i) {
        const attachmentPlace& place = *attachmentInfoList[i];
        if (!place.attachmentPlaceEnabled || !keyWentDown(static_cast<keyCode>(static_cast<int>(keyCode::Alpha1) + i))) continue;
        const auto& all = place.attachmentPlaceInfoList;
        const auto next = std::find_if(all.begin() + place.currentAttachmentSelectedIndex, all.end(), [](const auto& option) { return option->attachmentEnabled; });
        checkPressedAttachmentButton(next == all.end() ? place.attachmentIconManager->notAttachmentButton->slotButton : (*next)->attachmentSlotManager->slotButton);
    }
}
shared<attachmentInfo> weaponAttachmentSystem::optionAt(vector2 pixels) const {
    static std::vector<ref<sceneObject>> hits;
    elementsAt(pixels, hits);
    for (const auto& hit : hits)
        for (const auto& place : attachmentInfoList)
            if (place->attachmentPlaceEnabled) for (const auto& option : place->attachmentPlaceInfoList)
                if (option->attachmentSlotManager && hit == &option->attachmentSlotManager->slotButton->object()) return option;
    return nullptr;
}
void weaponAttachmentSystem::checkHoverInfo() {
    for (const touchRecord& finger : pointers())
        if (finger.phase == touchPhase::Moved || finger.phase == touchPhase::Stationary) showHoverInfo(optionAt(finger.position));
}
void weaponAttachmentSystem::showHoverInfo(const shared<attachmentInfo>& option) {
    if (option == currentHoverAttachmentInfo) return;
    currentHoverAttachmentInfo = option;
    const auto& panel = attachmentHoverInfoPanelSceneObject;
    if (!panel) return;
    const bool isDescribed = option && option->useAttachmentHoverInfo;
    panel->object().setActive(isDescribed);
    if (!isDescribed) return;
    panel->moveToLast();
    panel->setPosition(option->attachmentSlotManager->attachmentHoverInfoPanelPosition->position());
    write(attachmentHoverInfoText, option->attachmentHoverInfo);
}
