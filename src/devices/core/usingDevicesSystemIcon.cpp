#include "blocks/screenPoint.h"
#include "character/locomotion/playerControllerHeld.h"
#include "devices/core/usingDevicesSystem.h"
#include "input/playerInputManager.h"
#include "inventory/pickups/pickUpObject.h"
#include "platform/graphics/camera.h"
#include "platform/ui/canvas.h"
#include "platform/ui/uiText.h"

// The icon over the thing that the key will use: the key, what it does, and the thing's name. Marks over the others.

void usingDevicesSystem::beforeDrawing() {
    if (usedByAI) return;
    updateIcon();
    placeDeviceMarks();
}

void usingDevicesSystem::updateIcon() {
    if (!showUseDeviceIconEnabled) return;
    const bool isBlocked = playerControllerManager
            && (playerControllerManager->isHeld(playerController::held::useIcon) || !isUseKeyEnabled());  // also while time stands still
    const bool isWanted = currentDeviceInfo && !isBlocked && (secondaryDeviceFound || wantsIcon(*currentDeviceInfo));
    const bool isVisible = isWanted && tryPlaceIcon();
    if (isVisible) checkDeviceName();  // a door may have closed by itself, the player may have taken up a gamepad
    enableOrDisableIconButton(isVisible);
}

bool usingDevicesSystem::tryPlaceIcon() {
    if (!iconButtonRectTransform) return false;
    deviceInfo& d = *currentDeviceInfo;
    const bool ignoresDevicePosition = useFixedDeviceIconPosition && !deviceOnScreenIfUseFixedIconPosition;
    screenPoint projected;
    if (!ignoresDevicePosition) {
        if (d.useSeparatedTransformForEveryView) updateFromLabel(d);
        if (!d.positionToIcon) return false;
        projected = screenPoint(iconPoint(d), mainCamera, mainCanvas);
        if (!projected.isOnScreen) return false;
        // Higher than his own head it hides nobody, and hangs right over the thing: beside it there may be somebody else.
        const screenPoint aboveHead(object().transform.pointToWorld({0, 1.9f, 0}), mainCamera, mainCanvas);
        if (aboveHead.depth > 0 && projected.canvasPosition.y > aboveHead.canvasPosition.y)
            projected.canvasPosition.x -= iconButtonRectTransform->width() * (0.5f - iconButtonRectTransform->pivot().x);
        projected.clampForLabel(*iconButtonRectTransform, playerInput && playerInput->isUsingTouchControls());
    }
    const auto style = useIconButtonInfoList ? currentIconButtonInfo : nullptr;
    if (!useFixedDeviceIconPosition && !d.useFixedDeviceIconPosition)
        iconButtonRectTransform->setAnchoredPosition(projected.canvasPosition);
    else if (!ignoresDevicePosition && style && style->useFixedPosition && style->fixedPositionTransform)
        iconButtonRectTransform->setPosition(style->fixedPositionTransform->position());
    else iconButtonRectTransform->setAnchoredPosition(originalDeviceIconPosition);
    return true;
}

vector3 usingDevicesSystem::iconPoint(const deviceInfo& d) const {
    const vector3 position = d.positionToIcon->position();
    return d.useTransformForStringAction ? position : position + d.actionOffset * (d.useLocalOffset ? d.positionToIcon->up() : vector3::up);
}

void usingDevicesSystem::placeDeviceMarks() {
    if (!showDetectedDevicesIconOnScreen || !detectedDevicesIconParent) return;
    const ref<canvas> markCanvas = detectedDevicesIconParent->object().getAbove<canvas>();
    for (const auto& d : deviceList) {
        if (!d->deviceIcon || !d->deviceSceneObject) continue;
        const bool isMarked = d->deviceSceneObject != objectToUse && !driving && !examiningObject;
        const auto& point = d->positionToIcon ? d->positionToIcon : d->deviceTransform;
        (isMarked ? screenPoint(point->position(), mainCamera, markCanvas) : screenPoint()).placeOrHideIcon(d->deviceIconRectTransform);
    }
}

// Shown or not

void usingDevicesSystem::setIconButtonState(bool state) {
    iconButtonActive = state;
    updateCurrentIconButtonInfo(state);
    if (iconButton) iconButton->setActive(state);
    if (!state)
        for (const auto& d : deviceList)
            if (d->deviceIcon) d->deviceIcon->setActive(false);
}

void usingDevicesSystem::enableOrDisableIconButton(bool state) {
    if (iconButtonActive != state) setIconButtonState(state);
}

void usingDevicesSystem::updateCurrentIconButtonInfo(bool state) {
    if (currentIconButtonInfo && currentIconButtonInfo->iconButtonPanel) currentIconButtonInfo->iconButtonPanel->setActive(state);
}

void usingDevicesSystem::enableOrDisableTouchButton(bool state) {
    if (touchButton) touchButton->setActive(state);
}

bool usingDevicesSystem::wantsIcon(const deviceInfo& d) const {
    if (!d.label || !d.label->showIcon) return false;
    return searchingDevicesWithRaycast || (d.label->iconEnabled && !d.label->getDeviceAction().empty());
}

/// A label may want its icon only later, when a lock opens, say. Who forbids the icon during a use is not overruled.
void usingDevicesSystem::allowIconIfRequested(const deviceInfo& chosen) {
    if (!usingDevicePreviously && wantsIcon(chosen) && !std::exchange(labelAskedForIcon, true)) iconButtonCanBeShown = true;
}

void usingDevicesSystem::setCurrentDeviceStringManagerInfo(shared<deviceInfo> deviceToCheck) {
    updateFromLabel(*deviceToCheck);
    const auto label = deviceStringManager = deviceToCheck->label;
    secondaryDeviceFound = false;
    iconButtonCanBeShown = labelAskedForIcon = wantsIcon(*deviceToCheck);
    enableOrDisableTouchButton(label && label->showTouchIconButton);
    if (useIconButtonInfoList) {
        const std::string& name = label && label->useCustomIconButtonInfo ? label->customIconButtonInfoName : defaultIconButtonName;
        currentIconButtonInfo = nullptr;
        for (const auto& style : iconButtonInfoList) {
            if (style->Name == name) currentIconButtonInfo = style;
            if (style->iconButtonPanel) style->iconButtonPanel->setActive(false);
        }
        updateCurrentIconButtonInfo(iconButtonActive);
    }
    currentDeviceActionText = currenDeviceActionName = "";
    if (label) checkDeviceName();
    else setInteractionButtonName();
}

// What it says

void usingDevicesSystem::checkDeviceName() {
    const auto device = interactionTarget();
    const auto label = device ? device->get<deviceStringAction>() : nullptr;
    if (!label) return;
    setKeyText(true);
    currentDeviceActionText = label->getDeviceAction();
    currenDeviceActionName = label->getDeviceName();
    currentDeviceNameTextFontSize = label->getTextFontSize();
    setInteractionButtonName();
}

void usingDevicesSystem::reloadDeviceStringActionOnPlayer(ref<sceneObject> objectToCheck) {
    if (objectToCheck && objectToCheck == objectToUse) checkDeviceName();
}

void usingDevicesSystem::setKeyText(bool state) {
    const auto text = iconPart(&iconButtonInfo::keyText, keyText);
    if (!text) return;
    const bool byTouch = playerInput && playerInput->isUsingTouchControls(), hasOwnStyle = useIconButtonInfoList && currentIconButtonInfo;
    if (const auto touchIcon = iconPart(&iconButtonInfo::touchButtonIcon, touchButtonIcon)) touchIcon->setActive(byTouch);
    text->object().setActive(!byTouch);
    if (byTouch) return;
    const std::string& prefix = hasOwnStyle ? currentIconButtonInfo->extraTextStartActionKey : extraTextStartActionKey;
    const std::string& suffix = hasOwnStyle ? currentIconButtonInfo->extraTextEndActionKey : extraTextEndActionKey;
    text->setText(state && playerInput ? prefix + playerInput->keyLabel(useDevicesActionName) + suffix : "");
}

/// An empty line is hidden, and leaves the middle to the other one.
static void writeOrHide(const ref<uiText>& line, const std::string& text) {
    if (!line) return;
    line->setText(text);
    line->object().setActive(!text.empty());
}

void usingDevicesSystem::setActionAndNameText(const std::string& newActionText, const std::string& newObjectNameText) {
    writeOrHide(iconPart(&iconButtonInfo::actionText, actionText), newActionText);
    writeOrHide(iconPart(&iconButtonInfo::objectNameText, objectNameText), newObjectNameText);
}

void usingDevicesSystem::setInteractionButtonName() {
    if (!objectToUse) return;
    setActionAndNameText(currentDeviceActionText, currenDeviceActionName);
    updatePickupState();
    if (currentDeviceNameTextFontSize <= 0) currentDeviceNameTextFontSize = defaultDeviceNameFontSize;
    if (const auto text = iconPart(&iconButtonInfo::objectNameText, objectNameText); text && currentDeviceNameTextFontSize > 0)
        text->setFontSize(static_cast<float>(currentDeviceNameTextFontSize));
}

void usingDevicesSystem::updatePickupState() {
    const auto pickup = objectToUse->getAbove<pickUpObject>();
    currentDeviceIsPickup = bool(pickup);
    if (!currentDeviceAmountTextPanel) return;
    const bool isShown = pickup && showCurrentDeviceAmount && pickup->amount >= (usePickUpAmountIfEqualToOne ? 1 : 2);
    currentDeviceAmountTextPanel->setActive(isShown);
    if (isShown && currentDeviceAmountText) currentDeviceAmountText->setText("x " + toText(pickup->amount));
}
