/*
 * Keeps three flags for each thing that can be fitted to a weapon (it is there, it is chosen, it
 * works now) and turns them into event calls and visible models. The first frame with a weapons
 * manager settles these flags by `setAttachmentInitialState`; drawing and holstering the weapon
 * then pass through `setAttachmentsState`. Both hand the options they touched to
 * `reapplyAttachmentEvents`, which deactivates before it activates, and `updateShownParts` derives
 * the selected index that the editor and its number keys read. Saving and loading copy the first
 * two flags by position, so the order of the lists is part of the saved format.
 */
#include "weapons/attachments/weaponAttachmentSystem.h"
#include "core/MVX_Utils.h"
#include "core/playerComponentsManager.h"
#include "platform/audio/soundSource.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/firing/weaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

// The rig is stored before the check, so a rig without a weapon system is remembered, while the
// manager, the weapon and the editor's templates keep their former values.
void weaponAttachmentSystem::assignWeaponToAttachment(ref<IKWeaponSystem> rig) {
    IKWeaponManager = rig;
    if (!rig->weaponSystemManager) {
        logWarning("WARNING: there is no player weapon system component configured in the component IK Weapon System of the weapon called :"
                + rig->object().name);
        return;
    }
    weaponsManager = rig->weaponsManager;
    weaponSystem = rig->weaponSystemManager;
    // Each step of this chain may end in null. The weapon then works without an editor menu of its
    // own, because `makePanels` makes nothing while its templates are null.
    const auto components = weaponsManager ? weaponsManager->object().get<playerComponentsManager>() : nullptr;
    const auto attachmentUI = components ? components->mainWeaponsAttachmentUIManager : nullptr;
    if (!attachmentUI) return;
    attachmentInfoSceneObject = attachmentUI->attachmentInfoSceneObject;
    attachmentSlotSceneObject = attachmentUI->attachmentSlotSceneObject;
    weaponAttachmentsMenu = attachmentUI->weaponAttachmentsMenu;
    attachmentHoverInfoPanelSceneObject = attachmentUI->attachmentHoverInfoPanelSceneObject;
    attachmentHoverInfoText = attachmentUI->attachmentHoverInfoText;
    weaponsCamera = attachmentUI->weaponsCamera;
}

void weaponAttachmentSystem::removeWeaponFromAttachment() {
    IKWeaponManager = nullptr;
    weaponSystem = nullptr;
}

// Settling waits for the manager, since events are called through it and shown parts get their
// layer from it.
void weaponAttachmentSystem::frame() {
    if (!weaponsManager) return;
    if (!attachmentChecked) setAttachmentInitialState();
    updateEditor();
}

void weaponAttachmentSystem::switchedOff() { cancelWeaponAttachmentEditor(); }

// What works

void weaponAttachmentSystem::setAttachmentInitialState() {
    // Set here rather than in `frame`, so that a direct call before the first frame counts as the
    // first settling, too. Later direct calls still do the whole work.
    attachmentChecked = true;
    std::vector<shared<attachmentInfo>> affected;
    for (const auto& place : attachmentInfoList) {
        for (const auto& option : place->attachmentPlaceInfoList) {
            // Read before the flags change: something that worked and has just lost its enabled
            // flag would otherwise be missed below and keep its effect. With enabled false and
            // working true, all three flags end up false, yet it is listed and gets its deactivate
            // event.
            const bool wasActive = option->currentlyActive;
            option->attachmentEnabled = option->attachmentEnabled && place->attachmentPlaceEnabled;
            option->attachmentActive = option->attachmentActive && option->attachmentEnabled;
            // Chosen and working may differ: a chosen option that needs the weapon in the hands
            // stays chosen in the holster but does not work there.
            option->currentlyActive = option->attachmentActive && canWorkNow(*option);
            if (wasActive || option->attachmentEnabled) affected.push_back(option);
        }
        // Comes after the loop, because the options are first cut down by the place's old value. A
        // place with no enabled option, or with an empty list, is switched off here.
        place->attachmentPlaceEnabled = std::any_of(place->attachmentPlaceInfoList.begin(), place->attachmentPlaceInfoList.end(),
                [](const auto& option) { return option->attachmentEnabled; });
    }
    reapplyAttachmentEvents(affected);
    for (const auto& place : attachmentInfoList) updateShownParts(*place);
}

// The weapon is asked just for options that depend on being carried; the others work in the
// holster as well.
bool weaponAttachmentSystem::canWorkNow(const attachmentInfo& option) const {
    return !option.onlyEnabledWhileCarrying || weaponSystem->carryingWeapon();
}

/// Switching one off restores values that one at another place may have set, so all active ones are told again.
void weaponAttachmentSystem::reapplyAttachmentEvents(const std::vector<shared<attachmentInfo>>& affected) {
    const auto callEvents = [this](const attachmentInfo& option, bool state) {
        // Named again before each event, so that a setter of the manager called by the event
        // reaches this weapon, whichever was named there before.
        weaponsManager->currentWeaponSystemWithAttachment = weaponSystem;
        (state ? option.activateEvent : option.deactivateEvent)();
        if (option.useEventHandPosition) (state ? option.activateEventHandPosition : option.deactivateEventHandPosition)();
    };
    // The second test matters after `setAttachmentState`, which marks a choice as working without
    // asking whether the weapon is carried. In the holster such an option is told to deactivate.
    const auto isActive = [this](const attachmentInfo& option) { return option.currentlyActive && canWorkNow(option); };
    for (const auto& option : affected)
        if (!isActive(*option)) callEvents(*option, false);
    // Runs over the enabled options of the whole weapon, not just the affected ones. If a sight
    // and a grip set the same value and the grip goes, its deactivate event restores the default
    // first, and this pass lets the sight set its value again. Activate events must therefore bear
    // being repeated.
    forEachEnabled([&](attachmentInfo& option) {
        if (isActive(option)) callEvents(option, true);
    });
}

void weaponAttachmentSystem::updateShownParts(attachmentPlace& place) {
    const auto setPartShown = [this](const ref<sceneObject>& part, bool state) {
        if (!part) return;
        part->setActive(state);
        if (state) weaponsManager->setWeaponPartLayer(part);
    };
    // Worked out anew from the chosen flags: with the third option chosen the index becomes 3,
    // with none it stays 0. If several were chosen, the last would win.
    place.currentAttachmentSelectedIndex = 0;
    for (std::size_t i = 0; i < place.attachmentPlaceInfoList.size(); ++i) {
        const attachmentInfo& option = *place.attachmentPlaceInfoList[i];
        setPartShown(option.attachmentSceneObject, option.attachmentActive);
        if (option.attachmentActive) place.currentAttachmentSelectedIndex = static_cast<int>(i) + 1;
    }
    // The standard parts of the place are visible exactly while nothing is chosen there.
    for (const auto& part : place.objectToReplace) setPartShown(part, place.currentAttachmentSelectedIndex == 0);
    // Looks at all places, since clearing this one says nothing about the others. `canBeOpened`
    // relies on the result.
    attachmentsActiveInWeapon = std::any_of(attachmentInfoList.begin(), attachmentInfoList.end(),
            [](const auto& each) { return each->currentAttachmentSelectedIndex > 0; });
}

// In the hands and out of them

void weaponAttachmentSystem::setAttachmentsState(bool state, bool changeCurrentState) {
    // With `changeCurrentState` false the choice survives: holstering turns a chosen option's
    // working flag off, and drawing finds it still chosen and turns it on again. With true the
    // choice itself is overwritten, so the models have to be updated as well.
    std::vector<shared<attachmentInfo>> affected;
    for (const auto& place : attachmentInfoList) {
        if (!place->attachmentPlaceEnabled) continue;
        for (const auto& option : place->attachmentPlaceInfoList) {
            if (!option->attachmentEnabled || !option->onlyEnabledWhileCarrying) continue;
            if (changeCurrentState) option->attachmentActive = state;
            if (option->attachmentActive) option->currentlyActive = state;
            // Options that are not chosen did not change if the choice is kept, so they are left
            // out and get no needless deactivate event.
            if (option->attachmentActive || changeCurrentState) affected.push_back(option);
        }
        if (changeCurrentState) updateShownParts(*place);
    }
    if (!affected.empty()) reapplyAttachmentEvents(affected);
    bool hasMountedWeapon = false;
    forEachEnabled([&](attachmentInfo& option) {
        // The leading `::` is needed: inside this class the plain name means the member
        // `weaponSystem`, not the type.
        const auto mounted = option.currentlyActive && option.attachmentUseHUD && option.attachmentSceneObject
                ? option.attachmentSceneObject->get<::weaponSystem>()
                : nullptr;
        if (!mounted) return;
        mounted->setUsingWeaponState(true);
        hasMountedWeapon = true;
    });
    // This can only close the panel. `checkAttachmentsHUD` is the one that sets it either way.
    if (!hasMountedWeapon) weaponsManager->setAttachmentPanelState(false);
}

void weaponAttachmentSystem::checkAttachmentsHUD() {
    bool needsHUD = false;
    forEachEnabled([&](attachmentInfo& option) { needsHUD = needsHUD || (option.currentlyActive && option.attachmentUseHUD); });
    weaponsManager->setAttachmentPanelState(needsHUD);
}

void weaponAttachmentSystem::useEventOnPress() {
    forEachEnabled([](attachmentInfo& option) {
        if (option.currentlyActive && option.useEventOnPress) option.eventOnPress();
    });
}

void weaponAttachmentSystem::useEventOnPressDown() {
    forEachEnabled([](attachmentInfo& option) {
        if (option.currentlyActive && option.useEventOnPressDown) option.eventOnPressDown();
    });
}

void weaponAttachmentSystem::useEventOnPressUp() {
    forEachEnabled([](attachmentInfo& option) {
        if (option.currentlyActive && option.useEventOnPressUp) option.eventOnPressUp();
    });
}

// A missing source or clip means silence, so callers may pass an unset sound.
void weaponAttachmentSystem::playSound(const ref<soundClip>& clip) {
    if (!mainAudioSource || !clip) return;
    MVX_Utils::checkAudioSourcePitch(mainAudioSource);
    mainAudioSource->playOnce(clip);
}

// Kept and handed over

std::vector<shared<persistanceWeaponAttachmentPlaceInfo>> weaponAttachmentSystem::getPersistanceAttachmentWeaponInfoList() const {
    std::vector<shared<persistanceWeaponAttachmentPlaceInfo>> saved;
    for (const auto& place : attachmentInfoList) {
        // Disabled places get an entry, too; leaving one out would shift the later ones to the
        // wrong place on loading. The reference is used before the next `emplace_back`, which may
        // move the elements.
        const auto& entry = saved.emplace_back(std::make_shared<persistanceWeaponAttachmentPlaceInfo>());
        entry->attachmentPlaceEnabled = place->attachmentPlaceEnabled;
        for (const auto& option : place->attachmentPlaceInfoList)
            entry->attachmentList.push_back(std::make_shared<persistanceAttachmentInfo>(persistanceAttachmentInfo{
                    // Whether it works now is not kept, as `setAttachmentInitialState` derives it
                    // from these two and the state of the weapon.
                    option->attachmentEnabled, option->attachmentActive}));
    }
    return saved;
}

/// The weapon may have got more of them since.
void weaponAttachmentSystem::initializeAttachmentValues(const std::vector<shared<persistanceWeaponAttachmentPlaceInfo>>& saved) {
    // The shorter list sets the limit: with two saved places and three on the weapon, the third
    // keeps its own flags. Names are not compared. Only flags are written here; models and events
    // follow with `setAttachmentInitialState`, which the first frame runs by itself but which has
    // to be called after a later load.
    for (std::size_t i = 0; i < std::min(saved.size(), attachmentInfoList.size()); ++i) {
        attachmentPlace& place = *attachmentInfoList[i];
        place.attachmentPlaceEnabled = saved[i]->attachmentPlaceEnabled;
        for (std::size_t k = 0; k < std::min(saved[i]->attachmentList.size(), place.attachmentPlaceInfoList.size()); ++k) {
            place.attachmentPlaceInfoList[k]->attachmentEnabled = saved[i]->attachmentList[k]->attachmentEnabled;
            place.attachmentPlaceInfoList[k]->attachmentActive = saved[i]->attachmentList[k]->attachmentActive;
        }
    }
}

void weaponAttachmentSystem::enableOrDisableAllAttachmentPlaces(bool value) {
    for (const auto& place : attachmentInfoList) place->attachmentPlaceEnabled = value;
}

void weaponAttachmentSystem::enableOrDisableAllAttachment(bool value, int attachmentPlaceIndex) {
    // An index outside the list throws. Enabling options is not enough at a disabled place,
    // because `setAttachmentInitialState` combines both flags.
    for (const auto& option : attachmentInfoList.at(attachmentPlaceIndex)->attachmentPlaceInfoList) option->attachmentEnabled = value;
}
