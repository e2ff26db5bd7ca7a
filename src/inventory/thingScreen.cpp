/*
 * Drives a screen that shows one thing before a separate camera and lets the user choose how many
 * of it to use. prepareStage comes first, as it stores the field of view that clearStage puts
 * back. showOnStage then places a copy of the thing, and serveStage, meant to run each frame,
 * turns it, zooms and repeats a held number button. clearStage removes the copy and ends turning,
 * zooming and counting.
 */
#include "inventory/thingScreen.h"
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

ref<inventoryListManager> thingScreen::catalogue() {
    // looked is set by the first search, so the search by name runs at most once even if it finds
    // nothing.
    if (!found && !std::exchange(looked, true)) found = MVX_Utils::mainManager<inventoryListManager>(mainInventoryManagerName);
    // The substitute isn't stored in found, so it is looked up again on each call.
    return found ? found : world().first<inventoryListManager>();
}
ref<sceneObject> thingScreen::templateOf(const inventoryInfo& what) {
    const auto all = catalogue();
    const auto entry = all ? all->entryOf(what) : nullptr;
    return entry ? entry->inventoryObjectTemplate : nullptr;
}
ref<inventoryObject> thingScreen::behaviourOf(const inventoryInfo& what) {
    const auto its = templateOf(what);
    return its ? its->getBelow<inventoryObject>(true) : nullptr;
}
// The waits and repeats on this screen are measured with this clock; don't compare its values with
// now() while there is a pauseManager.
float thingScreen::clock() const { return pauseManager ? pauseManager->getTimeTime() : now(); }
float thingScreen::clockStep() const { return pauseManager ? pauseManager->getDeltaTime() : frameTime(); }

void thingScreen::openMenu(const char* itsName, const ref<sceneObject>& panel, bool state, bool blurs, bool raisesEvents) {
    // With a pauseManager the panel is handed over to it. Without one the panel is merely shown or
    // hidden, and blurs and raisesEvents have no effect.
    if (pauseManager) pauseManager->openOrCloseIngameMenu(itsName, state, panel ? ref<transform>(&panel->transform) : nullptr, blurs, true, raisesEvents);
    else show(panel, state);
    if (inventoryCamera) inventoryCamera->setEnabled(state);
}
void thingScreen::resetScroll(ref<uiScrollBar> scrollBarToReset) { if (scrollBarToReset) run(resetScrollRoutine(scrollBarToReset)); }
// Takes the reference by value because the routine goes on after its caller has returned.
routine thingScreen::resetScrollRoutine(ref<uiScrollBar> scrollBarToReset) {
    co_await endOfFrame();
    co_await endOfFrame();
    // Two frame ends have passed since the caller's test, and the bar may be gone by now.
    if (scrollBarToReset) scrollBarToReset->setValue(1);
}

// The stage

void thingScreen::prepareStage() {
    if (!inventoryCamera) return;
    // Must be read before any zooming, or a zoomed value would become the one to return to.
    originalFov = inventoryCamera->fieldOfView;
    inventoryCamera->setEnabled(false);
    // A target that the camera already has is kept. Only the texture made here goes into
    // ownPicture, which removedFromScene discards.
    if (!inventoryCamera->target) {
        ownPicture = asset::make<texture>("preview");
        ownPicture->makeTarget(680, 500);
        inventoryCamera->target = ownPicture;
    }
    if (const auto image = previewImage(); image && !image->texture()) image->setTexture(inventoryCamera->target);
}
void thingScreen::removedFromScene() { asset::discard(ownPicture); }
// A thing with its own zoom range rests at its initialZoom, all others at the stored value of the
// camera.
float thingScreen::restingFov() const { return currentInventoryObjectManager && currentInventoryObjectManager->useZoomRange ? currentInventoryObjectManager->initialZoom : originalFov; }
void thingScreen::destroyObjectInCamera() {
    // The member is emptied first, so a second call finds nothing to destroy.
    const auto thing = std::exchange(objectInCamera, nullptr);
    if (!thing) return;
    thing->setActive(false);                   // or this frame still shows it beside the next one
    world().destroy(thing);
}
void thingScreen::showOnStage(const inventoryInfo& what) {
    currentInventoryObjectManager = behaviourOf(what);
    if (const auto image = previewImage()) image->object().setActive(true);
    destroyObjectInCamera();
    // The previous copy is gone by now, so a thing without a scene object leaves the stage empty.
    if (!what.inventorySceneObject || !lookObjectsPosition) return;
    objectInCamera = world().copy(what.inventorySceneObject, lookObjectsPosition->position(), {}, &lookObjectsPosition->object());
    objectInCamera->setLayerBelow(lookObjectsPosition->object().layer());
    objectInCamera->setActive(true);
}
void thingScreen::clearStage() {
    // Stopped before the field of view is put back below, or the routine would go on moving it to
    // its old target.
    resetCameraFov.stop();
    disableObjectRotation();
    zoomingIn = zoomingOut = false;
    stopToAddObjectToUse();                    // a button that is hidden hears no release
    stopToRemoveObjectToUse();
    destroyObjectInCamera();
    currentInventoryObjectManager = nullptr;
    if (const auto image = previewImage()) image->object().setActive(false);
    if (inventoryCamera && originalFov > 0) inventoryCamera->fieldOfView = originalFov;
}
void thingScreen::checkResetCameraFov(float targetValue) { if (inventoryCamera && inventoryCamera->fieldOfView != targetValue) resetCameraFov = resetCameraFovRoutine(targetValue); }
routine thingScreen::resetCameraFovRoutine(float targetValue) {
    // The loop ends on exact equality, so it relies on moveToward landing on the target itself. A
    // zoomSpeed of 0 or less would never get there, hence the jump. From 60 to 40 at a speed of 20
    // takes one second.
    while (inventoryCamera && inventoryCamera->fieldOfView != targetValue) {
        inventoryCamera->fieldOfView = zoomSpeed > 0 ? moveToward(inventoryCamera->fieldOfView, targetValue, clockStep() * zoomSpeed) : targetValue;
        co_await nextFrame();
    }
}
void thingScreen::enableObjectRotation() {
    enableRotation = bool(objectInCamera);
    // The last touch in the list becomes the finger that turns the thing, and its position is
    // where the first motion is measured from.
    turning = touches().empty() ? touchRecord() : touches().back();
}
vector2 thingScreen::fingerMotion() {
    // Found by its id, since its place in the list may change when other fingers come or go.
    const auto finger = std::find_if(touches().begin(), touches().end(), [this](const touchRecord& t) { return t.fingerId == turning.fingerId; });
    if (finger == touches().end()) return {};
    const vector2 before = std::exchange(turning, *finger).position;
    // Both axes are scaled by the height, so the same share of the screen gives the same turn at
    // any resolution. On a screen 1000 high, 20 pixels give 1.
    return (finger->position - before) * (50 / screenSize().y);
}
vector2 thingScreen::turningHand(bool turnsByWalking) {
    if (enableRotation && isTouchPlatform()) return fingerMotion();        // the zone one looks around with is away
    if (playerInput && enableRotation) return lookInput(playerInput->getPlayerMouseAxis(), playerInput->getPlayerMouseMotion(), clockStep());
    // The factor is 1 at a step of 0.02 and 0.5 at 0.01, so turning by walking keeps its speed at
    // other frame rates.
    return playerInput && turnsByWalking ? playerInput->getRealMovementAxisInputAnyType() * (clockStep() / 0.02f) : vector2();
}
void thingScreen::serveStage(bool turnsByWalking) {
    // Comes before the test of the camera, so held number buttons repeat even without one.
    stepNumber();
    if (!inventoryCamera) return;
    const vector2 turn = axisValues = turningHand(turnsByWalking);
    if (objectInCamera && (turn.x != 0 || turn.y != 0)) {
        const transform& eye = inventoryCamera->object().transform;
        const float degrees = rotationSpeed * degreesToRadians;
        // Turns about the axes of the eye, not those of the thing, so a sideways motion looks
        // sideways however the thing already lies. This needs the new rotation on the left of the
        // product.
        const rotation turned = rotation::about(eye.right(), turn.y * degrees) * rotation::about(eye.up(), -turn.x * degrees);
        objectInCamera->transform.setRotation(turned * objectInCamera->transform.rotation());
    }
    const auto& its = currentInventoryObjectManager;
    const bool isOwn = its && its->useZoomRange;
    currentMaxZoomValue = isOwn ? its->maxZoom : maxZoomValue;
    currentMinZoomValue = isOwn ? its->minZoom : minZoomValue;
    if (!zoomingIn && !zoomingOut) return;
    // The way back to the resting value would write the same field of view, so zooming by hand
    // ends it.
    resetCameraFov.stop();
    // If both flags are set, zooming in wins.
    inventoryCamera->fieldOfView = moveToward(inventoryCamera->fieldOfView, zoomingIn ? currentMaxZoomValue : currentMinZoomValue, zoomSpeed * clockStep());
}

// How many

int thingScreen::most() const { return currentInventoryObject ? currentInventoryObject->amount : 0; }
void thingScreen::addObjectToUse() {
    if (!currentInventoryObject) return;
    // The lower bound is applied last and so wins over the amount: with an amount of 0 and a
    // least() of 1 the number is 1.
    numberOfObjectsToUse = std::max(std::min(numberOfObjectsToUse + 1, most()), least());
    setNumberOfObjectsToUseText(numberOfObjectsToUse);
}
void thingScreen::removeObjectToUse() {
    if (!currentInventoryObject) return;
    numberOfObjectsToUse = std::max(numberOfObjectsToUse - 1, least());
    setNumberOfObjectsToUseText(numberOfObjectsToUse);
}
void thingScreen::setNumberOfObjectsToUseText(int amount) { write(numberOfObjectsToUseText, toText(amount)); }
void thingScreen::resetNumberOfObjectsToUse() {
    numberOfObjectsToUse = 1;
    setNumberOfObjectsToUseText(1);
}
void thingScreen::startToAddObjectToUse() {
    addingObjectToUse = true;
    // Marks the beginning of the hold, from which the wait for the faster rate is counted.
    lastTimeConfigureNumberOfObjects = clock();
}
void thingScreen::stopToAddObjectToUse() {
    addingObjectToUse = useFasterNumberObjectsToUseRateActive = false;
    // Zero stands for no step yet, so the next press counts at once instead of waiting for the
    // rate.
    lastTimeAddObjectToUse = 0;
}
void thingScreen::startToRemoveObjectToUse() {
    removinvObjectToUse = true;
    lastTimeConfigureNumberOfObjects = clock();
}
void thingScreen::stopToRemoveObjectToUse() {
    removinvObjectToUse = useFasterNumberObjectsToUseRateActive = false;
    lastTimeRemoveObjectToUse = 0;
}
/// Auto-repeat, as of a key that is held: slow at first, then faster.
void thingScreen::stepNumber() {
    if (!addingObjectToUse && !removinvObjectToUse) return;
    const float time = clock();
    if (time > lastTimeConfigureNumberOfObjects + waitTimeToUseFasterNumberObjectsToUseRate) useFasterNumberObjectsToUseRateActive = true;
    // A reference, so the time is written back to the member of the held direction. Adding goes
    // first if both are held.
    float& last = addingObjectToUse ? lastTimeAddObjectToUse : lastTimeRemoveObjectToUse;
    // With a wait of 1 and rates of 0.4 and 0.1, steps come at about 0, 0.4 and 0.8, then just
    // after 1 and every 0.1 from there on.
    if (last != 0 && time <= last + (useFasterNumberObjectsToUseRateActive ? fasterNumberObjectsToUseRate : configureNumberObjectsToUseRate)) return;
    last = time;
    addingObjectToUse ? addObjectToUse() : removeObjectToUse();
}
