/*
 * Keeps two lists in step, the hints a player has been given and what each is about, and shows one
 * hint at a time on a panel picked by name. getNewPanelInfo records a hint and takes over its
 * settings; removeHints drops entries, then goes back to the one at the front or closes the panel
 * when none is left. While a hint shows, beforeDrawing refreshes its text, place and visibility
 * through updatePanel. Switching off hides the panels but keeps both lists, so that switching on
 * can begin again from the front.
 */
#include "ui/hud/playerInfoPanelOnScreenSystem.h"
#include "blocks/assignMissing.h"
#include "blocks/named.h"
#include "blocks/screenPoint.h"
#include "camera/playerCamera.h"
#include "input/playerInputManager.h"
#include "platform/ui/canvas.h"
#include "platform/ui/uiGroup.h"
#include "platform/ui/uiText.h"
#include "ui/hud/infoPanelOnScreenSystem.h"

void playerInfoPanelOnScreenSystem::start() {
    if (!mainCamera && mainPlayerCamera) mainCamera = mainPlayerCamera->mainCamera;
    for (const auto& panel : panelSceneObjectList) {
        if (!panel->panelSceneObject) continue;
        assignMissing(*panel->panelSceneObject, panel->panelRectTransform, panel->mainCanvasGroup);
        if (!panel->panelText) panel->panelText = panel->panelSceneObject->getBelow<uiText>(true);
    }
}

void playerInfoPanelOnScreenSystem::switchedOff() {
    for (const auto& panel : panelSceneObjectList) {
        // A fade that is stopped halfway never reaches its own last step, so the panel is hidden
        // here.
        panel->fadeCoroutine.stop();
        if (panel->panelSceneObject) panel->panelSceneObject->setActive(false);
    }
    showPanelInfoActive = false;
}

/// Shows its hint again: after a break shorter than a step no trigger does.
void playerInfoPanelOnScreenSystem::switchedOn() {
    if (!infoPanelOnScreenSystemList.empty()) getNewPanelInfo(infoPanelOnScreenSystemList.front());
}

// Hints come and go

void playerInfoPanelOnScreenSystem::getNewPanelInfo(ref<infoPanelOnScreenSystem> hint) {
    if (!panelOnScreenEnabled || !hint) return;
    objectToFollow = hint->objectToFollow ? hint->objectToFollow : &hint->object().transform;
    useSeparatedTransformForEveryView = hint->useSeparatedTransformForEveryView;
    transformForThirdPerson = hint->transformForThirdPerson;
    transformForFirstPerson = hint->transformForFirstPerson;
    // A hint given twice keeps its first place. Both lists grow together, because removeHints uses
    // one index for the two.
    if (!contains(infoPanelOnScreenSystemList, hint)) {
        panelTransformFoundList.push_back(objectToFollow);
        infoPanelOnScreenSystemList.push_back(hint);
    }
    // While switched off the hint is only recorded; switchedOn shows the front of the list later.
    if (!object().isActiveInScene()) return;
    // Has to come before currentPanel changes, or the panel used so far would stay visible with
    // nothing left to hide it.
    enableOrDisablePanel(false);
    useFixedPanelPosition = hint->useFixedPanelPosition;
    panelOffset = hint->panelOffset;

    currentPanel = lastNamed(panelSceneObjectList, hint->panelName);
    for (const auto& panel : panelSceneObjectList) panel->isActive = panel == currentPanel;
    showPanelInfoActive = bool(currentPanel);
    if (!currentPanel) {
        logWarning("WARNING: No panel with the name " + hint->panelName + " has been found, make sure to configure a panel with that name",
                this);
        return;
    }
    mainCanvas = currentPanel->panelSceneObject ? currentPanel->panelSceneObject->getAbove<canvas>() : nullptr;
    shownHint = hint;
    if (useFadePanel) fadePanel(currentPanel, false);
    updatePanel();
}

std::string playerInfoPanelOnScreenSystem::textOf(const infoPanelOnScreenSystem& hint) const {
    static constexpr std::string_view token = "-ACTION NAME-";
    std::string text = hint.panelOnScreenText;
    std::size_t at = text.find(token);
    if (at == std::string::npos) return text;
    // Without an input manager the label is empty, and the token simply vanishes from the text.
    const std::string key = playerInput ? playerInput->keyLabel(hint.includedActionNameOnText) : std::string();
    // The search goes on behind the inserted label: in "Press -ACTION NAME- now" the token at 6
    // becomes "E", and the next search starts at 7. A label that held the token itself could not
    // keep the loop running.
    for (; at != std::string::npos; at = text.find(token, at + key.size())) text.replace(at, token.size(), key);
    return text;
}

void playerInfoPanelOnScreenSystem::disablePanelInfo(ref<transform> followedObject) {
    // With null this matches nothing more than removeHints drops anyway: the entries whose object
    // or hint is gone.
    removeHints([&](std::size_t i) { return panelTransformFoundList[i] == followedObject; });
}

void playerInfoPanelOnScreenSystem::disableHint(ref<infoPanelOnScreenSystem> hint) {
    removeHints([&](std::size_t i) { return infoPanelOnScreenSystemList[i] == hint; });
}

template <class F>
void playerInfoPanelOnScreenSystem::removeHints(F&& shouldRemove) {
    // Runs backwards so that erasing shifts only entries already looked at: of A, B, C with B to
    // go, C is kept, B erased, then A is kept and shown.
    for (std::size_t i = panelTransformFoundList.size(); i-- > 0;) {
        if (panelTransformFoundList[i] && infoPanelOnScreenSystemList[i] && !shouldRemove(i)) continue;
        panelTransformFoundList.erase(panelTransformFoundList.begin() + i);
        infoPanelOnScreenSystemList.erase(infoPanelOnScreenSystemList.begin() + i);
    }
    if (!infoPanelOnScreenSystemList.empty()) return getNewPanelInfo(infoPanelOnScreenSystemList.front());
    // Closes once only; a further call with empty lists does not start the fade again.
    if (!std::exchange(showPanelInfoActive, false)) return;
    // The flag is already down, so beforeDrawing leaves the panel where it stood while it fades.
    if (useFadePanel) fadePanel(currentPanel, true);
    else enableOrDisablePanel(false);
}

// Where the panel stands

void playerInfoPanelOnScreenSystem::beforeDrawing() {
    if (panelOnScreenEnabled && showPanelInfoActive) updatePanel();
}

void playerInfoPanelOnScreenSystem::updatePanel() {
    // What it followed is gone: its entry is dropped, and the next hint is shown or the panel
    // closes.
    if (!objectToFollow) return disablePanelInfo(nullptr);
    // the key's label follows the device
    if (shownHint && currentPanel->panelText) currentPanel->panelText->setText(textOf(*shownHint));
    if (useFixedPanelPosition) placeFixedPanel();
    else calculatePanelPosition();
    // Comes after the placing, which works out isPointOnScreen. A fixed panel shows regardless of
    // that; a following one hides while its point is off the screen and returns with it.
    enableOrDisablePanel(useFixedPanelPosition || isPointOnScreen);
}

void playerInfoPanelOnScreenSystem::placeFixedPanel() {
    const ref<uiRect> panel = currentPanel->panelRectTransform;
    const ref<transform> fixedPosition = currentPanel->fixedPanelPosition;
    if (panel && fixedPosition) panel->setPosition(fixedPosition->position());
}

void playerInfoPanelOnScreenSystem::calculatePanelPosition() {
    if (!objectToFollow) return disablePanelInfo(nullptr);
    const screenPoint projected(followedPoint(), mainCamera, mainCanvas);
    isPointOnScreen = projected.isOnScreen;
    if (currentPanel && currentPanel->panelRectTransform) currentPanel->panelRectTransform->setAnchoredPosition(projected.canvasPosition);
}

// Without a player camera the third person's transform counts, and a missing one gives way to
// objectToFollow. The offset is added as it is, not turned with the object: (2, 0, 5) and (0, 1,
// 0) give (2, 1, 5).
vector3 playerInfoPanelOnScreenSystem::followedPoint() const {
    ref<transform> followed;
    if (useSeparatedTransformForEveryView)
        followed = mainPlayerCamera && mainPlayerCamera->firstPersonActive ? transformForFirstPerson : transformForThirdPerson;
    return (followed ? followed : objectToFollow)->position() + panelOffset;
}

void playerInfoPanelOnScreenSystem::enableOrDisablePanel(bool state) {
    if (const auto panel = currentPanel ? currentPanel->panelSceneObject : nullptr; panel && panel->isActive() != state)
        panel->setActive(state);
}

// Fading

void playerInfoPanelOnScreenSystem::fadePanel(shared<infoPanel> panel, bool fadesOut) {
    if (panel) panel->fadeCoroutine = fadePanelCoroutine(panel, fadesOut);
}

routine playerInfoPanelOnScreenSystem::fadePanelCoroutine(shared<infoPanel> panel, bool fadesOut) {
    const float target = fadesOut ? 0 : 1, speed = fadesOut ? fadeOnPanelSpeed : fadeOffPanelSpeed;
    const ref<uiGroup> group = panel->mainCanvasGroup;
    // Only a fully opaque panel starts from 0; one caught at 0.4 while closing opens on from 0.4.
    if (group && !fadesOut && group->alpha == 1) group->setAlpha(0);
    while (group && group->alpha != target) {
        // At speed 2 and frames of 0.1 seconds alpha changes by 0.2, so a whole fade takes five
        // steps. A speed of 0 or less jumps to the target, since the loop would otherwise never
        // end.
        group->setAlpha(speed > 0 ? moveToward(group->alpha, target, speed * frameTime()) : target);
        if (group->alpha != target) co_await nextFrame();
    }
    // Without a group the loop is skipped, and a closing panel disappears at once.
    if (fadesOut && panel->panelSceneObject) panel->panelSceneObject->setActive(false);
}
