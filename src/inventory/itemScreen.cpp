/*
 * Runs what item screens have in common: a preview of the chosen item that can be turned and
 * zoomed, and a counter for how many are meant. A derived screen supplies the preview image and
 * may narrow the amounts. preparePreview comes first, since it records the normal field of view
 * that clearPreview restores; showPreview and clearPreview then follow the selection.
 * updatePreviewAndAmount, meant for each frame, turns held buttons and input into steps, rotation
 * and zoom. Timing goes through menuTime and menuDeltaTime, so that it follows the pause manager's
 * clock where there is one.
 */
#include "inventory/itemScreen.h"
#include "blocks/lookInput.h"
#include "blocks/screenParts.h"
#include "core/MVX_Utils.h"
#include "input/playerInputManager.h"
#include "inventory/inventoryListManager.h"
#include "inventory/inventoryObject.h"
#include "platform/graphics/camera.h"
#include "platform/graphics/screen.h"
#include "platform/ui/uiRawImage.h"
#include "platform/ui/uiScrollView.h"
#include "ui/menuPause.h"

ref<inventoryListManager> itemScreen::findOrCreateCatalogue() {
    // The exchange marks the search as done, so a catalogue is looked for or created by name once
    // at most. If that leaves nothing, later calls fall back on the first one in the world.
    if (!foundCatalogue && !std::exchange(hasSearchedCatalogue, true))
        foundCatalogue = MVX_Utils::findOrCreateManager<inventoryListManager>(mainInventoryManagerName);
    return foundCatalogue ? foundCatalogue : world().first<inventoryListManager>();
}

ref<sceneObject> itemScreen::worldTemplateOf(const inventoryInfo& item) {
    const auto catalogue = findOrCreateCatalogue();
    const auto entry = catalogue ? catalogue->entryOf(item) : nullptr;
    return entry ? entry->inventoryObjectTemplate : nullptr;
}

ref<inventoryObject> itemScreen::inventoryObjectOf(const inventoryInfo& item) {
    const auto itemTemplate = worldTemplateOf(item);
    return itemTemplate ? itemTemplate->getBelow<inventoryObject>(true) : nullptr;
}

float itemScreen::menuTime() const { return pauseManager ? pauseManager->getTimeTime() : now(); }

float itemScreen::menuDeltaTime() const { return pauseManager ? pauseManager->getDeltaTime() : frameTime(); }

void itemScreen::openOrCloseMenu(const char* menuName, const ref<sceneObject>& panel, bool state, bool blurs, bool raisesEvents) {
    if (pauseManager)
        pauseManager->openOrCloseIngameMenu(menuName, state, panel ? ref<transform>(&panel->transform) : nullptr, blurs, true,
                raisesEvents);
    else setActiveIfPresent(panel, state);
    // The camera follows the menu on both paths, with or without a pause manager, so it does not
    // draw while the screen is closed.
    if (inventoryCamera) inventoryCamera->setEnabled(state);
}

void itemScreen::resetScroll(ref<uiScrollBar> scrollBarToReset) {
    if (scrollBarToReset) run(resetScrollRoutine(scrollBarToReset));
}

routine itemScreen::resetScrollRoutine(ref<uiScrollBar> scrollBarToReset) {
    co_await endOfFrame();
    co_await endOfFrame();
    // The bar is tested again because it may have been destroyed during the two frames of waiting.
    if (scrollBarToReset) scrollBarToReset->setValue(1);
}

// The preview

void itemScreen::preparePreview() {
    if (!inventoryCamera) return;
    originalFov = inventoryCamera->fieldOfView;
    inventoryCamera->setEnabled(false);
    // A target set in the data is kept. previewTexture is filled only when the texture is made
    // here, so removedFromScene does not discard one that came from elsewhere.
    if (!inventoryCamera->target) {
        previewTexture = asset::make<texture>("preview");
        previewTexture->makeRenderTarget(680, 500);
        inventoryCamera->target = previewTexture;
    }
    if (const auto image = previewImage(); image && !image->texture()) image->setTexture(inventoryCamera->target);
}

void itemScreen::removedFromScene() { asset::discard(previewTexture); }

float itemScreen::itemFov() const {
    // An item with a zoom range of its own starts at its initialZoom; others use the view recorded
    // by preparePreview.
    return currentInventoryObjectManager && currentInventoryObjectManager->useZoomRange ? currentInventoryObjectManager->initialZoom
                                                                                        : originalFov;
}

void itemScreen::destroyObjectInCamera() {
    const auto previous = std::exchange(objectInCamera, nullptr);
    if (!previous) return;
    previous->setActive(false);  // or this frame still shows it beside the next one
    world().destroy(previous);
}

void itemScreen::showPreview(const inventoryInfo& item) {
    currentInventoryObjectManager = inventoryObjectOf(item);
    if (const auto image = previewImage()) image->object().setActive(true);
    // The former model goes before the checks below, so an item without a model leaves an empty
    // preview and not the previous item.
    destroyObjectInCamera();
    if (!item.inventorySceneObject || !lookObjectsPosition) return;
    // The copy hangs under lookObjectsPosition and takes over its layer, all the way down, so that
    // it is drawn like whatever else is placed there.
    objectInCamera = world().copy(item.inventorySceneObject, lookObjectsPosition->position(), {}, &lookObjectsPosition->object());
    objectInCamera->setLayerBelow(lookObjectsPosition->object().layer());
    objectInCamera->setActive(true);
}

void itemScreen::clearPreview() {
    // A reset still under way would go on pulling the view towards the former item's value after
    // the last line has restored it.
    resetCameraFov.stop();
    disableObjectRotation();
    zoomingIn = zoomingOut = false;
    stopToAddObjectToUse();  // a button that is hidden hears no release
    stopToRemoveObjectToUse();
    destroyObjectInCamera();
    currentInventoryObjectManager = nullptr;
    if (const auto image = previewImage()) image->object().setActive(false);
    // originalFov is 0 until preparePreview has run, and a view of 0 degrees must not reach the
    // camera.
    if (inventoryCamera && originalFov > 0) inventoryCamera->fieldOfView = originalFov;
}

void itemScreen::checkResetCameraFov(float targetValue) {
    if (inventoryCamera && inventoryCamera->fieldOfView != targetValue) resetCameraFov = resetCameraFovRoutine(targetValue);
}

routine itemScreen::resetCameraFovRoutine(float targetValue) {
    // The exact comparison relies on moveToward stopping at the target without passing it. From 60
    // to 40 degrees at a zoomSpeed of 20 takes one second. A speed of 0 would never arrive, so the
    // value is then set at once.
    while (inventoryCamera && inventoryCamera->fieldOfView != targetValue) {
        inventoryCamera->fieldOfView =
                zoomSpeed > 0 ? moveToward(inventoryCamera->fieldOfView, targetValue, menuDeltaTime() * zoomSpeed) : targetValue;
        co_await nextFrame();
    }
}

void itemScreen::enableObjectRotation() {
    enableRotation = bool(objectInCamera);
    // The last touch in the list is taken as the one that turns the model, and its fingerId is
    // what touchRotationInput follows from then on.
    rotatingTouch = touches().empty() ? touchRecord() : touches().back();
}

vector2 itemScreen::touchRotationInput() {
    const auto finger =
            std::find_if(touches().begin(), touches().end(), [this](const touchRecord& t) { return t.fingerId == rotatingTouch.fingerId; });
    if (finger == touches().end()) return {};
    // The exchange stores the finger's present state and hands back the former one, so each call
    // measures the way since the call before.
    const vector2 previousPosition = std::exchange(rotatingTouch, *finger).position;
    // Dividing by the screen height makes the turn independent of resolution: a drag of 108 pixels
    // on a height of 1080 gives 5.
    return (finger->position - previousPosition) * (50 / screenSize().y);
}

vector2 itemScreen::rotationInput(bool rotatesByMovementInput) {
    if (enableRotation && isTouchPlatform()) return touchRotationInput();  // the touch area for looking around is hidden
    if (playerInput && enableRotation)
        return lookDeltaFor(playerInput->getPlayerMouseAxis(), playerInput->getPlayerMouseMotion(), menuDeltaTime());
    // Movement input is a rate and not a distance, so it is scaled by time: a frame of 0.02
    // seconds counts as 1, one of 0.01 as 0.5, and the model turns equally fast at either frame
    // rate.
    return playerInput && rotatesByMovementInput ? playerInput->getRealMovementAxisInputAnyType() * (menuDeltaTime() / 0.02f) : vector2();
}

void itemScreen::updatePreviewAndAmount(bool rotatesByMovementInput) {
    // This stands before the camera check so that held amount buttons also work on a screen
    // without a preview camera.
    autoRepeatAmount();
    if (!inventoryCamera) return;
    const vector2 rotationDelta = axisValues = rotationInput(rotatesByMovementInput);
    if (objectInCamera && (rotationDelta.x != 0 || rotationDelta.y != 0)) {
        const transform& cameraTransform = inventoryCamera->object().transform;
        const float degrees = rotationSpeed * degreesToRadians;
        // The axes are the camera's, and the step is multiplied in front of the present rotation,
        // so a drag turns the model as seen on the screen however it already lies.
        const rotation rotationStep = rotation::about(cameraTransform.right(), rotationDelta.y * degrees)
                * rotation::about(cameraTransform.up(), -rotationDelta.x * degrees);
        objectInCamera->transform.setRotation(rotationStep * objectInCamera->transform.rotation());
    }
    const auto& shownObject = currentInventoryObjectManager;
    const bool hasOwnRange = shownObject && shownObject->useZoomRange;
    // The limits are refreshed even when nobody zooms, so they fit the current item as soon as a
    // zoom begins.
    currentMaxZoomValue = hasOwnRange ? shownObject->maxZoom : maxZoomValue;
    currentMinZoomValue = hasOwnRange ? shownObject->minZoom : minZoomValue;
    if (!zoomingIn && !zoomingOut) return;
    // Zooming by hand ends a running reset; otherwise both would change the field of view in the
    // same frame. If both directions are held, zooming in wins.
    resetCameraFov.stop();
    inventoryCamera->fieldOfView =
            moveToward(inventoryCamera->fieldOfView, zoomingIn ? currentMaxZoomValue : currentMinZoomValue, zoomSpeed * menuDeltaTime());
}

// How many

int itemScreen::maxAmountToUse() const { return currentInventoryObject ? currentInventoryObject->amount : 0; }

void itemScreen::addObjectToUse() {
    if (!currentInventoryObject) return;
    // The lower bound is applied last and so prevails: with 5 in the stack, 5 stays 5, and with an
    // empty stack the result is still minAmountToUse.
    numberOfObjectsToUse = std::max(std::min(numberOfObjectsToUse + 1, maxAmountToUse()), minAmountToUse());
    setNumberOfObjectsToUseText(numberOfObjectsToUse);
}

void itemScreen::removeObjectToUse() {
    if (!currentInventoryObject) return;
    numberOfObjectsToUse = std::max(numberOfObjectsToUse - 1, minAmountToUse());
    setNumberOfObjectsToUseText(numberOfObjectsToUse);
}

void itemScreen::setNumberOfObjectsToUseText(int amount) { writeText(numberOfObjectsToUseText, toText(amount)); }

void itemScreen::resetNumberOfObjectsToUse() {
    numberOfObjectsToUse = 1;
    setNumberOfObjectsToUseText(1);
}

void itemScreen::startToAddObjectToUse() {
    addingObjectToUse = true;
    // The moment of pressing is kept apart from that of the last step, because the change to the
    // faster rate depends on how long the button has been held.
    lastTimeConfigureNumberOfObjects = menuTime();
}

void itemScreen::stopToAddObjectToUse() {
    addingObjectToUse = useFasterNumberObjectsToUseRateActive = false;
    // A 0 here means that no step has been made yet, so the next press acts at once and does not
    // wait out an interval.
    lastTimeAddObjectToUse = 0;
}

void itemScreen::startToRemoveObjectToUse() {
    removinvObjectToUse = true;
    lastTimeConfigureNumberOfObjects = menuTime();
}

void itemScreen::stopToRemoveObjectToUse() {
    removinvObjectToUse = useFasterNumberObjectsToUseRateActive = false;
    lastTimeRemoveObjectToUse = 0;
}

/// Auto-repeat, as of a key that is held: slow at first, then faster.
void itemScreen::autoRepeatAmount() {
    if (!addingObjectToUse && !removinvObjectToUse) return;
    const float time = menuTime();
    if (time > lastTimeConfigureNumberOfObjects + waitTimeToUseFasterNumberObjectsToUseRate) useFasterNumberObjectsToUseRateActive = true;
    // A reference, so that setting last below reaches the field of the direction in use. Adding
    // takes precedence if both buttons are held.
    float& last = addingObjectToUse ? lastTimeAddObjectToUse : lastTimeRemoveObjectToUse;
    // With the default rates, a press at second 10 steps at about 10, 10.4 and 10.8, and from just
    // after 11 about every 0.1 seconds.
    if (last != 0
            && time <= last + (useFasterNumberObjectsToUseRateActive ? fasterNumberObjectsToUseRate : configureNumberObjectsToUseRate))
        return;
    last = time;
    addingObjectToUse ? addObjectToUse() : removeObjectToUse();
}
