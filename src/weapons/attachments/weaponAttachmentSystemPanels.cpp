// The panels of the editor: one for each place of the weapon, with a button for each thing that fits there.
#include "blocks/pointerTouches.h"
#include "blocks/screenParts.h"
#include "blocks/screenPoint.h"
#include "input/playerInputManager.h"
#include "platform/graphics/camera.h"
#include "platform/ui/canvas.h"
#include "platform/ui/pointing.h"
#include "platform/ui/uiButton.h"
#include "weapons/attachments/weaponAttachmentSystem.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

static ref<sceneObject> copyTemplateAs(const ref<sceneObject>& original, const ref<sceneObject>& parent, const std::string& name) {
    const ref<sceneObject> copy = copyTemplate(original, parent);
    if (copy) copy->name = name;
    return copy;
}

// The place's own flag is not enough: `enableOrDisableAllAttachmentPlaces` can switch on a place
// for which there is nothing yet.
static bool isOffered(const attachmentPlace& place) {
    const auto& all = place.attachmentPlaceInfoList;
    return place.attachmentPlaceEnabled
            && std::any_of(all.begin(), all.end(), [](const auto& option) { return option->attachmentEnabled; });
}

void weaponAttachmentSystem::instantiateAttachmentIcons() {
    // Made at the first opening and reused afterwards; the loop below brings them up to date each
    // time. If the templates were missing, the next opening tries again.
    if (!currentWeaponAttachmentsMenu) makePanels();
    for (const auto& place : attachmentInfoList) {
        // Without templates there is no panel. With one, each option has its button too, as
        // `makePanels` creates them together.
        if (!place->attachmentIconManager) continue;
        attachmentIcon& panel = *place->attachmentIconManager;
        panel.iconRectTransform->object().setActive(isOffered(*place));
        if (!place->noAttachmentText.empty()) writeText(panel.notAttachmentButton->attachmentNameText, place->noAttachmentText);
        for (const auto& option : place->attachmentPlaceInfoList)
            option->attachmentSlotManager->slotButton->object().setActive(option->attachmentEnabled);
        updateSelectedIcons(*place);
    }
}

void weaponAttachmentSystem::makePanels() {
    if (!weaponAttachmentsMenu || !attachmentInfoSceneObject || !attachmentSlotSceneObject) return;
    currentWeaponAttachmentsMenu = copyTemplateAs(weaponAttachmentsMenu, weaponAttachmentsMenu->parent(),
            "Weapon Attachments Menu (" + weaponSystem->getWeaponSystemName() + ")");
    // Disabled places get a panel as well, so that a later find can show it and the numbers keep
    // to the order of the list.
    for (const auto& place : attachmentInfoList) {
        const ref<sceneObject> panelObject =
                copyTemplateAs(attachmentInfoSceneObject, currentWeaponAttachmentsMenu, "Attachment Info (" + place->Name + ")");
        attachmentIconSceneObjectList.push_back(panelObject);
        place->attachmentIconManager = panelObject->get<attachmentIconInfo>()->attachmentIconManager;
        const attachmentIcon& panel = *place->attachmentIconManager;
        writeText(panel.attachmentNameText, place->Name);
        // The panel has just been added, so the first one reads 1, which matches the key that
        // `handleNumberKeys` assigns to it.
        writeText(panel.attachmentNumberText, std::to_string(attachmentIconSceneObjectList.size()));
        const ref<sceneObject> slotParent = &panel.attachmentContent->object();
        for (const auto& option : place->attachmentPlaceInfoList) {
            option->attachmentSlotManager = copyTemplateAs(attachmentSlotSceneObject, slotParent, "Attachment Slot (" + option->Name + ")")
                                                    ->get<attachmentSlotInfo>()
                                                    ->attachmentSlotManager;
            writeText(option->attachmentSlotManager->attachmentNameText, upperCase(option->Name));
        }
    }
    // Stays 0 until the panels exist. This keeps the number keys from reaching for buttons that
    // have not been made.
    currentAmountAttachments = static_cast<int>(attachmentInfoList.size());
    // Hidden until `activateAttachmentUIPanels` has positions for them.
    currentWeaponAttachmentsMenu->setActive(false);
}

void weaponAttachmentSystem::hidePanels() {
    setActiveIfPresent(currentWeaponAttachmentsMenu, false);
    // Also forgets the current option, so that pointing at the same one after reopening shows its
    // text again.
    showHoverInfo(nullptr);
}

bool weaponAttachmentSystem::isEditedInFirstPerson() const { return currentlyOnFirstPerson || setFirstPersonForAttachmentEditor; }

void weaponAttachmentSystem::activateAttachmentUIPanels() {
    if (!currentWeaponAttachmentsMenu) return;
    currentWeaponAttachmentsMenu->setActive(true);
    const ref<canvas> menuCanvas = currentWeaponAttachmentsMenu->getAbove<canvas>();
    // The points must be projected by the camera through which the weapon is seen: in first person
    // the weapons camera if there is one, otherwise the main one.
    const ref<camera> eye = isEditedInFirstPerson() && weaponsCamera ? weaponsCamera : weaponsManager->getMainCamera();
    const auto toCanvas = [&](const ref<transform>& point) {
        // A place without a point gets the canvas position zero.
        return point ? screenPoint(point->position(), eye, menuCanvas).canvasPosition : vector2();
    };
    const bool inOneHand = usingDualWeapon || IKWeaponManager->usingWeaponAsOneHandWield;
    const float scale = inOneHand ? dualWeaponOffsetScale : 1;
    for (const auto& place : attachmentInfoList) {
        if (!place->attachmentPlaceEnabled || !place->attachmentIconManager) continue;
        const attachmentIcon& panel = *place->attachmentIconManager;
        panel.iconRectTransform->object().transform.setLocalScale(vector3::one * scale);
        // A pair of weapons, or one held in one hand, has its own offset points and smaller
        // panels. Where the offset point is unset, the panel sits directly on the place and needs
        // no line.
        const auto& offsetTransform = inOneHand ? place->dualWeaponOffsetAttachmentPlaceTransform : place->offsetAttachmentPlaceTransform;
        const bool isOffset = useOffsetPanels && offsetTransform;
        for (const auto& part : {panel.attachmentPointTransform, panel.attachmentLineTransform})
            if (part) part->object().setActive(isOffset);
        const vector2 iconPosition2d = toCanvas(isOffset ? offsetTransform : place->attachmentPlaceTransform);
        panel.iconRectTransform->setAnchoredPosition(iconPosition2d);
        // The point is set inside the panel, which is itself scaled, so the distance is divided by
        // that scale. At 0.5 a distance of 100 on the canvas becomes 200 in the panel, which again
        // looks like 100.
        if (isOffset) drawLeaderLine(panel, (toCanvas(place->offsetAttachmentPointTransform) - iconPosition2d) / scale);
    }
}

/// The point counts from the panel's middle.
void weaponAttachmentSystem::drawLeaderLine(const attachmentIcon& panel, vector2 point) {
    if (!panel.attachmentPointTransform || !panel.attachmentLineTransform) return;
    panel.attachmentPointTransform->object().get<uiRect>()->setAnchoredPosition(point);
    // Measured from where the line itself sits in the panel, which need not be its middle.
    const vector2 line = point - panel.attachmentLineTransform->object().get<uiRect>()->anchoredPosition();
    // The angle counts from straight down, so the unrotated line has to point that way. A point 50
    // straight below gives no rotation and, with the default multiplier of 0.1, a length scale of
    // 5.
    panel.attachmentLineTransform->setLocalEulerAngles({0, 0, signedAngle(vector2(0, -1), line)});
    panel.attachmentLineTransform->setLocalScale({1, length(line) * UILinesScaleMultiplier, 1});
}

// Keys, and what is said about a thing under the pointer

/// Each press fits the next thing; after the last, none.
void weaponAttachmentSystem::handleNumberKeys() {
    if (weaponsManager->playerInput && weaponsManager->playerInput->playerID > 1) return;  // the keyboard is the first one's
    // There are nine digit keys from 1 on, so places after the ninth are reached by their buttons
    // alone.
    for (int i = 0; i < std::min(currentAmountAttachments, 9); ++i) {
        const attachmentPlace& place = *attachmentInfoList[i];
        if (!place.attachmentPlaceEnabled || !keyWentDown(static_cast<keyCode>(static_cast<int>(keyCode::Alpha1) + i))) continue;
        const auto& all = place.attachmentPlaceInfoList;
        // The selected index counts from 1, so used as an offset from 0 it already points behind
        // the current choice. With A chosen (1), B not there and C there, the search starts at B
        // and finds C; with C chosen (3) it starts at the end, and the button for none is pressed.
        const auto next = std::find_if(all.begin() + place.currentAttachmentSelectedIndex, all.end(),
                [](const auto& option) { return option->attachmentEnabled; });
        checkPressedAttachmentButton(next == all.end() ? place.attachmentIconManager->notAttachmentButton->slotButton
                                                       : (*next)->attachmentSlotManager->slotButton);
    }
}

shared<attachmentInfo> weaponAttachmentSystem::optionAt(vector2 pixels) const {
    static std::vector<ref<sceneObject>> hits;
    elementsAt(pixels, hits);
    // Hits that are no option's button are passed over, so something lying above a button does not
    // hide it from this search.
    for (const auto& hit : hits)
        for (const auto& place : attachmentInfoList)
            if (place->attachmentPlaceEnabled)
                for (const auto& option : place->attachmentPlaceInfoList)
                    if (option->attachmentSlotManager && hit == &option->attachmentSlotManager->slotButton->object()) return option;
    return nullptr;
}

void weaponAttachmentSystem::updateHoverInfo() {
    // If several fingers are down, the last one decides. With none in these phases the text stays
    // as it was.
    for (const touchRecord& finger : pointerTouches())
        if (finger.phase == touchPhase::Moved || finger.phase == touchPhase::Stationary) showHoverInfo(optionAt(finger.position));
}

void weaponAttachmentSystem::showHoverInfo(const shared<attachmentInfo>& option) {
    // Called each frame while a finger rests, so an unchanged option returns before anything is
    // written.
    if (option == currentHoverAttachmentInfo) return;
    currentHoverAttachmentInfo = option;
    const auto& panel = attachmentHoverInfoPanelSceneObject;
    if (!panel) return;
    // An option without a text hides the panel but is still remembered as the current one.
    const bool isDescribed = option && option->useAttachmentHoverInfo;
    panel->object().setActive(isDescribed);
    if (!isDescribed) return;
    panel->moveToLast();
    // The button exists here, because an option comes from `optionAt`, which finds it by that
    // button.
    panel->setPosition(option->attachmentSlotManager->attachmentHoverInfoPanelPosition->position());
    writeText(attachmentHoverInfoText, option->attachmentHoverInfo);
}
