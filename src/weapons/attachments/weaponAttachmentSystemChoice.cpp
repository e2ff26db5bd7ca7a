// One thing for each place: chosen by a button of the editor, or found.
#include "blocks/named.h"
#include "platform/ui/uiButton.h"
#include "platform/ui/uiRect.h"
#include "weapons/attachments/weaponAttachmentSystem.h"

/// Marks the button of a choice, if it has one.
static void setSlotSelected(const shared<attachmentSlot>& slot, bool state) {
    if (slot && slot->attachmentSelectedIcon) slot->attachmentSelectedIcon->setActive(state);
}

// Goes by what is chosen, not by what works, so a choice that rests in the holster still fills its
// place. A place without options counts as empty.
static bool isPlaceEmpty(const attachmentPlace& place) {
    return std::none_of(place.attachmentPlaceInfoList.begin(), place.attachmentPlaceInfoList.end(),
            [](const auto& option) { return option->attachmentActive; });
}

void weaponAttachmentSystem::setAttachmentState(bool state, int attachmentInfoListIndex, int attachmentPlaceListIndex,
        const std::string& attachmentName) {
    // Throws if there is no such place, before anything has been changed.
    attachmentPlace& place = *attachmentInfoList.at(attachmentInfoListIndex);
    bool isFound = false;
    for (const auto& option : place.attachmentPlaceInfoList) {
        if (!option->attachmentEnabled) continue;
        const bool matches = option->Name == attachmentName;
        // One pass both sets the new choice and clears the old one, which keeps a single choice
        // for each place as long as names differ within it. With `state` false the enabled options
        // are all cleared, whatever the name.
        option->attachmentActive = option->currentlyActive = state && matches;
        isFound = isFound || matches;
    }
    updateShownParts(place);  // events may switch on what belongs to a model
    // The whole place is passed on, so the option that was just replaced gets its deactivate event
    // before the new one is activated.
    reapplyAttachmentEvents(onlyWhere(place.attachmentPlaceInfoList, &attachmentInfo::attachmentEnabled));
    // The index serves the sound alone; the choice above was made by name.
    playSound(isFound ? place.attachmentPlaceInfoList.at(attachmentPlaceListIndex)->selectAttachmentSound : removeAttachmentSound);
}

// Also the way of the number keys, which pass the button that stands for the next option. The
// button is looked up among the places, and the first match ends the search.
void weaponAttachmentSystem::checkPressedAttachmentButton(ref<uiButton> pressedButton) {
    for (std::size_t i = 0; i < attachmentInfoList.size(); ++i) {
        attachmentPlace& place = *attachmentInfoList[i];
        if (!place.attachmentPlaceEnabled) continue;
        const bool removesAttachment =
                place.attachmentIconManager && place.attachmentIconManager->notAttachmentButton->slotButton == pressedButton;
        for (std::size_t k = 0; k < place.attachmentPlaceInfoList.size(); ++k) {
            const attachmentInfo& option = *place.attachmentPlaceInfoList[k];
            const bool isOwnButton = option.attachmentSlotManager && option.attachmentSlotManager->slotButton == pressedButton;
            // For a removal the first enabled option stands in for its place, as the button
            // belongs to none of them. With two enabled options and the second chosen, the loop
            // acts at the first, and `setAttachmentState` clears both.
            if (!option.attachmentEnabled || !(removesAttachment || isOwnButton)) continue;
            // Pressing what is already in force ends here, without repeating events or the sound.
            if (removesAttachment ? isPlaceEmpty(place) : option.currentlyActive) {
                if (showDebugPrint) logInformation("attachment already active, cancel setup");
                return;
            }
            setAttachmentState(!removesAttachment, static_cast<int>(i), static_cast<int>(k), removesAttachment ? "" : option.Name);
            updateSelectedIcons(place);
            return;
        }
    }
}

// Must follow each change of the chosen flags. It may be called before the panels exist, as
// missing buttons are passed over.
void weaponAttachmentSystem::updateSelectedIcons(const attachmentPlace& place) {
    if (place.attachmentIconManager) setSlotSelected(place.attachmentIconManager->notAttachmentButton, isPlaceEmpty(place));
    for (const auto& option : place.attachmentPlaceInfoList) setSlotSelected(option->attachmentSlotManager, option->attachmentActive);
}

bool weaponAttachmentSystem::pickupAttachment(const std::string& attachmentName) {
    for (std::size_t i = 0; i < attachmentInfoList.size(); ++i) {
        attachmentPlace& place = *attachmentInfoList[i];
        for (std::size_t k = 0; k < place.attachmentPlaceInfoList.size(); ++k) {
            attachmentInfo& option = *place.attachmentPlaceInfoList[k];
            // One that is already there is skipped and the search goes on, so a second option of
            // the same name can be picked up by a second call.
            if (option.attachmentEnabled || option.Name != attachmentName) continue;
            option.attachmentEnabled = place.attachmentPlaceEnabled = true;
            // The option fills an empty place, but does not by itself push out another choice;
            // that is left to `setAttachmentState` below.
            option.attachmentActive = isPlaceEmpty(place);
            attachmentsActiveInWeapon = true;
            // Panels are kept once they are made, and their visible buttons are otherwise
            // refreshed on opening. This lets a find appear while the editor is open.
            if (option.attachmentSlotManager) option.attachmentSlotManager->slotButton->object().setActive(true);
            if (place.attachmentIconManager) place.attachmentIconManager->iconRectTransform->object().setActive(true);
            if (setPickedAttachments) setAttachmentState(true, static_cast<int>(i), static_cast<int>(k), attachmentName);
            updateSelectedIcons(place);
            return true;
        }
    }
    return false;
}

bool weaponAttachmentSystem::hasAttachment(const std::string& attachmentName) const {
    bool has = false;
    forEachEnabled([&](const attachmentInfo& option) { has |= option.Name == attachmentName; });
    return has;
}

// If `setPickedAttachments` is set, each find replaces the one before it: from A, B and C, all new
// at one place, C ends up fitted. Those already there are refused and change nothing.
void weaponAttachmentSystem::enableAllAttachments() {
    for (const auto& place : attachmentInfoList)
        for (const auto& option : place->attachmentPlaceInfoList) pickupAttachment(option->Name);
}
