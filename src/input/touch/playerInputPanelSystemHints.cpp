/*
 * Shows, hides and exchanges the hints for keyboard and gamepad. A lookup by name first makes sure
 * that the scene's hint system has been found or created and its list taken over. Choosing a
 * screen also records it as the current one and its forerunner as the previous one, so that the
 * player can be led back. Apart from that, a screen can carry the mark of the game's main one: it
 * gives way to a situation's screen and returns by that mark.
 */
#include "blocks/named.h"
#include "blocks/screenParts.h"
#include "input/playerInputManager.h"
#include "input/touch/inputPanelUISystem.h"
#include "input/touch/playerInputPanelSystem.h"
#include "platform/ui/canvas.h"
#include "ui/menuPause.h"

// The secondary panels are not among these parts and stay as they are.
static void hide(const screenActionInfo& screen) {
    for (const auto& part : {screen.screenActionsSceneObject, screen.mainScreenActionSceneObject, screen.screenActionsGamepadSceneObject})
        setActiveIfPresent(part, false);
}

// The scene's hints

void playerInputPanelSystem::setInputPanelUISystem(ref<inputPanelUISystem> newInputPanelUISystem) {
    // Given null, the former list and parent stay, but the cleared flag makes the next lookup
    // search the scene again.
    mainInputPanelUISystem = newInputPanelUISystem;
    mainInputPanelUISystemFound = static_cast<bool>(mainInputPanelUISystem);
    if (!mainInputPanelUISystemFound) return;
    screenActionInfoList = mainInputPanelUISystem->screenActionInfoList;
    if (mainInputPanelUISystem->screenActionParent) screenActionParent = mainInputPanelUISystem->screenActionParent;
}

bool playerInputPanelSystem::findInputPanelUISystem() {
    // A reference that was set from outside is not enough: while the flag is false, its list has
    // not been taken over. The next line does that, and searches the scene only if there is no
    // reference.
    if (mainInputPanelUISystemFound && mainInputPanelUISystem) return true;
    setInputPanelUISystem(mainInputPanelUISystem ? mainInputPanelUISystem : world().first<inputPanelUISystem>());
    return mainInputPanelUISystemFound;
}

bool playerInputPanelSystem::checkInputPanelUISystem() {
    if (findInputPanelUISystem()) return true;
    if (instantiateInputPanelUIIfNotFound) createInputPanelUISystem();
    // Asked again because the copy may have failed, or its list may still have to be taken over.
    if (findInputPanelUISystem()) return true;
    logInformation("WARNING: No Input Panel UI system found, make sure to drop it on the scene", this);
    return false;
}

void playerInputPanelSystem::createInputPanelUISystem() {
    if (!inputPanelTemplate) return logInformation("Player Input Panel is already on the scene", this);
    const auto copy = world().copy(inputPanelTemplate, vector3::zero);
    if (!copy) return;
    copy->name = inputPanelTemplate->name;
    if (const auto hints = copy->getBelow<inputPanelUISystem>(true)) hints->searchPlayerInputPanelSystem(this);
    if (const auto hintsCanvas = copy->getBelow<canvas>(true); hintsCanvas && pauseManager) pauseManager->addNewCanvasToList(hintsCanvas);
}

void playerInputPanelSystem::setInputPanelSceneObjectActiveState(bool state) {
    if (mainInputPanelUISystemFound && mainInputPanelUISystem) mainInputPanelUISystem->setInputPanelSceneObjectActiveState(state);
}

bool playerInputPanelSystem::showsGamepadButtons() const { return playerInput && playerInput->showsGamepadButtons(); }

bool playerInputPanelSystem::usesTouch() const { return playerInput && playerInput->isUsingTouchControlsOnGameManager(); }

// Without a `playerInput`, touch counts as not in use and the two switches alone decide.
bool playerInputPanelSystem::canUseActionPanel() const {
    return screenActionPanelsEnabled && screenActionPanelsActive && !(playerInput && playerInput->isUsingTouchControls());
}

// One screen

shared<screenActionInfo> playerInputPanelSystem::findActionScreen(const std::string& name) {
    // The switches and touch are asked first, so a game played with fingers does not create a hint
    // system just to look up a name. Null tells the callers to change nothing.
    return canUseActionPanel() && checkInputPanelUISystem() ? firstNamed(screenActionInfoList, name, &screenActionInfo::screenActionName)
                                                            : nullptr;
}

shared<screenActionInfo> playerInputPanelSystem::selectActionScreen(const std::string& name) {
    const auto screen = findActionScreen(name);
    // A name that is not found leaves both as they are. Choosing the same screen twice makes both
    // equal, which `enablePreviousActionScreen` takes as nothing to go back to.
    if (screen) previousScreenActionInfo = std::exchange(currentScreenActionInfo, screen);
    return screen;
}

/// With the names of the keys or of the gamepad's buttons, as the player needs them.
void playerInputPanelSystem::setButtonHintsActive(const screenActionInfo& screen, bool state) const {
    // At most one of the two is shown: with a gamepad and `state` true its buttons appear and the
    // keys go; with `state` false both go.
    const bool usesGamepad = showsGamepadButtons();
    setActiveIfPresent(screen.screenActionsGamepadSceneObject, usesGamepad && state);
    setActiveIfPresent(screen.mainScreenActionSceneObject, !usesGamepad && state);
}

void playerInputPanelSystem::toggleActionScreen(const screenActionInfo& screen) const {
    // The screen and its button hints each flip from their own state, and the hints are judged by
    // the variant for the device in use.
    const auto& buttonHints = showsGamepadButtons() ? screen.screenActionsGamepadSceneObject : screen.mainScreenActionSceneObject;
    setActiveIfPresent(screen.screenActionsSceneObject, !(screen.screenActionsSceneObject && screen.screenActionsSceneObject->isActive()));
    setButtonHintsActive(screen, !(buttonHints && buttonHints->isActive()));
}

void playerInputPanelSystem::enableOrDisableActionScreen(const std::string& actionScreenName) {
    if (const auto screen = selectActionScreen(actionScreenName)) toggleActionScreen(*screen);
}

void playerInputPanelSystem::enableOrDisableActionScreenTemporally(const std::string& actionScreenName) {
    if (const auto screen = findActionScreen(actionScreenName)) toggleActionScreen(*screen);
}

void playerInputPanelSystem::enableOrDisableActionScreen(const std::string& actionScreenName, bool state) {
    const auto screen = selectActionScreen(actionScreenName);
    if (!screen) return;
    setActiveIfPresent(screen->screenActionsSceneObject, state);
    setButtonHintsActive(*screen, state);
    // Hiding one screen leaves the parent alone, since others may still be visible below it.
    if (state) setActiveIfPresent(screenActionParent, true);
    if (screen == currentMainScreen()) return;  // the main one itself
    // With walking as the main screen, showing the one for driving hides walking but keeps its
    // mark. Hiding the one for driving finds that mark, shows walking alone and makes it current
    // again.
    if (state) checkDisableMainGameScreenActionPanel();
    else checkEnableMainGameScreenActionPanel();
}

void playerInputPanelSystem::enableActionScreen(const std::string& actionScreenName) {
    const auto screen = selectActionScreen(actionScreenName);
    if (!screen) return;
    setActiveIfPresent(screen->screenActionsSceneObject, true);
    setButtonHintsActive(*screen, true);
}

void playerInputPanelSystem::disableActionScreen(const std::string& actionScreenName) {
    const auto screen = selectActionScreen(actionScreenName);
    if (!screen) return;
    hide(*screen);
    // Without the mark, the end of a situation no longer brings this screen back.
    if (screen->isMainGameScreenActionPanel) screen->mainGameScreenActionPanelActive = false;
}

void playerInputPanelSystem::enableSingleActionScreen(const std::string& actionScreenName) {
    const auto screen = selectActionScreen(actionScreenName);
    if (!screen) return;
    for (const auto& other : screenActionInfoList)
        if (other != screen) hide(*other);
    setActiveIfPresent(screen->screenActionsSceneObject, true);
    setButtonHintsActive(*screen, true);
    // Only another main screen moves the mark, and then exactly one holds it. A situation's screen
    // leaves it where it was, so the main one can return.
    if (screen->isMainGameScreenActionPanel)
        for (const auto& other : screenActionInfoList) other->mainGameScreenActionPanelActive = other == screen;
}

void playerInputPanelSystem::enablePreviousActionScreen() {
    // Copies, because both calls below choose a screen and so overwrite the members. After A and
    // then B, this shows A and leaves B as the previous one, so a second call returns to B.
    const auto current = currentScreenActionInfo, previous = previousScreenActionInfo;
    if (current && previous) {
        if (current != previous) enableSingleActionScreen(previous->screenActionName);
        return;
    }
    // With no previous screen the current one just closes. Disabling chooses it once more and so
    // fills the previous one, which is why both are cleared afterwards.
    if (current) disableActionScreen(current->screenActionName);
    currentScreenActionInfo = previousScreenActionInfo = nullptr;
}

void playerInputPanelSystem::enableOrDisableSecondaryActionPanel(const std::string& actionScreenName, bool state) {
    // Looks the name up directly: neither the switches nor touch controls prevent it, and the
    // screen does not become the current one.
    const auto screen =
            checkInputPanelUISystem() ? firstNamed(screenActionInfoList, actionScreenName, &screenActionInfo::screenActionName) : nullptr;
    if (!screen) return;
    setActiveIfPresent(screen->secondaryActionPanelGamepadSceneObject, showsGamepadButtons() && state);
    setActiveIfPresent(screen->secondaryActionPanelSceneObject, !showsGamepadButtons() && state);
}

// The main one

shared<screenActionInfo> playerInputPanelSystem::currentMainScreen() const {
    // The mark counts, not visibility, so a main screen that is hidden for a situation is found,
    // too.
    for (const auto& screen : screenActionInfoList)
        if (screen->isMainGameScreenActionPanel && screen->mainGameScreenActionPanelActive) return screen;
    return nullptr;
}

void playerInputPanelSystem::checkEnableMainGameScreenActionPanel() {
    if (!screenActionPanelsEnabled || !checkInputPanelUISystem()) return;
    // This goes through the lookup, so the main screen returns only while hints may be seen and
    // touch is not in use; hiding it below has no such condition.
    if (const auto screen = currentMainScreen()) enableSingleActionScreen(screen->screenActionName);
}

void playerInputPanelSystem::checkDisableMainGameScreenActionPanel() {
    if (!screenActionPanelsEnabled || !checkInputPanelUISystem()) return;
    if (const auto screen = currentMainScreen()) hide(*screen);
}

// All of them

void playerInputPanelSystem::checkPanelsActiveOnGamepadOrKeyboard(bool checkKeyboard) {
    if (!screenActionPanelsEnabled || !findInputPanelUISystem()) return;  // a scene without hints has none to exchange
    for (const auto& screen : std::vector(screenActionInfoList)) {
        // Hidden screens can wait: they get the right variant when they are next shown, because
        // `setButtonHintsActive` asks for the device each time.
        if (!screen->screenActionsSceneObject || !screen->screenActionsSceneObject->isActive()) continue;
        setActiveIfPresent(screen->mainScreenActionSceneObject, checkKeyboard);
        setActiveIfPresent(screen->screenActionsGamepadSceneObject, !checkKeyboard);
        setActiveIfPresent(screen->secondaryActionPanelSceneObject, checkKeyboard && screen->hasSecondaryActionPanel);
        setActiveIfPresent(screen->secondaryActionPanelGamepadSceneObject, !checkKeyboard && screen->hasSecondaryActionPanel);
    }
}

void playerInputPanelSystem::enableOrDisableScreenActionParent(bool state) {
    findInputPanelUISystem();
    // A request to show is dropped while touch is in use; a request to hide passes.
    if (!screenActionPanelsActive) panelParentActivePreviously = state;  // for when they may be seen again
    else if (!(state && usesTouch())) setActiveIfPresent(screenActionParent, state);
}

void playerInputPanelSystem::setScreenActionPanelsActiveState(bool state) {
    findInputPanelUISystem();
    // Noted only while the hints are still active. If they are switched off twice, the second call
    // does not overwrite a remembered true with the parent's present hidden state.
    if (screenActionPanelsActive) panelParentActivePreviously = screenActionParent && screenActionParent->isActive();
    screenActionPanelsActive = state;
    // Switching on restores rather than shows: a parent that was hidden before stays hidden.
    if (!state || (panelParentActivePreviously && !usesTouch())) setActiveIfPresent(screenActionParent, state);
}
