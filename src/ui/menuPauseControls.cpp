// What menus hold of the game: the view, the feet, the cursor; and the controls on the screen.
#include "camera/playerCamera.h"
#include "character/locomotion/playerControllerHeld.h"
#include "core/gameManager.h"
#include "input/inputManager.h"
#include "input/playerInputManager.h"
#include "input/touch/editControlPosition.h"
#include "input/touch/mouseCursorController.h"
#include "input/touch/touchJoystick.h"
#include "platform/graphics/camera.h"
#include "platform/graphics/screen.h"
#include "platform/network/room.h"
#include "platform/scene/eachOf.h"
#include "platform/ui/canvas.h"
#include "platform/ui/pointing.h"
#include "ui/menuPause.h"

void menuPause::updateMenuHolds() {
    if (const auto controller = playerControllerManager) {
        controller->hold({playerController::held::look}, this, isAnyMenuOpen());
        controller->hold({playerController::held::useIcon}, this, isPauseScreenShown());  // its key does nothing now
        const bool timeMayGoOn = gamePaused && room::isConnected();                       // others may join while he pauses
        controller->hold({playerController::held::movement}, this,
                timeMayGoOn || showsPauseScreenUnpaused
                        || std::any_of(openMenus.begin(), openMenus.end(), [](const openedMenu& menu) { return menu.stopsMovement; }));
    }
    using inputHold = playerInputManager::held;
    if (playerInput)
        for (const inputHold what : {inputHold::avoidInputActive, inputHold::inputPausedForExternalComponents})
            playerInput->hold(what, this, showsPauseScreenUnpaused);  // nobody strikes or drives behind a page
    const int newOffset = gamePaused ? 10 : dead ? 1 : 0;  // a talk, or a friend's pockets in a view that both share, stay open behind it
    if (mainCanvas) mainCanvas->drawOrder += newOffset - std::exchange(drawOrderOffset, newOffset);
    updateScreenForMenus();
}

/// In half a screen no thumb would hit a menu. What the scene itself shows in a pause has its own place, and whoever works
/// on a thing before his eyes has no panel.
bool menuPause::needsUnsplitScreen() const {
    const bool usesTouch = useTouchControls || usingTouchControlsPreviously;
    const bool isPanelOpen =
            isOwnPause() || std::ranges::any_of(openMenus, [](const openedMenu& menu) { return menu.stopsMovement && menu.panel; });
    return isPanelOpen && usesTouch && isUsingScreenSpaceCamera();
}

/// The touch controls would cover the menus of a split screen, and none of them works now. Only who moves them needs them.
void menuPause::updateScreenForMenus() {
    const bool isUnsplit = needsUnsplitScreen();
    if (const auto viewCamera = playerCameraManager ? playerCameraManager->getMainCamera() : nullptr;
            viewCamera && std::exchange(hadUnsplitScreen, isUnsplit) != isUnsplit) {
        mainCanvasCamera->viewport = isUnsplit ? camera::viewportRect{} : viewCamera->viewport;
        mainCanvasCamera->drawOrder += isUnsplit ? 1 : -1;
        requestTimeScale(isUnsplit ? 0 : 1, "whole screen");  // the others see nothing
        eventToShowOrHideOthers(!isUnsplit);
    }
    const bool isEditing = editControlPositionManager && editControlPositionManager->enableButtonEdit;
    const bool isStopped = gamePaused || showsPauseScreenUnpaused || dead, controlsInWay = isUnsplit || (useTouchControls && isStopped);
    hold({held::touchControls, held::HUD}, this, controlsInWay && !isEditing);  // quick slots lie there
}

// The system's cursor is the same for all players: it is seen while one of them points.

/// It follows from what is open and held just now. A thing in use can't be gone through by buttons, a gamepad's own menu can.
menuPause::inputMode menuPause::currentInputMode() const {
    if (usedByAI) return inputMode::nothing;
    if (cursorState.currentVisible || holders.isHeld(held::cursor)) return inputMode::pointer;
    const bool hasMenu = isPauseScreenShown() || !openMenus.empty() || (dead && activateDeathMenuWhenPlayeDies),
               hasOwnGamepad = inputDeviceOf(object()) > 0;
    if (hasMenu && hasOwnGamepad) return inputMode::buttons;
    if (hasMenu || (useTouchControls && !hasOwnGamepad)) return inputMode::pointer;  // a mouse may stand in for a finger
    return dead ? inputMode::nothing : inputMode::world;
}

/// At the screen's edge, and beside the window, nobody tells whether it moves.
static bool mayBeUsingMouse() {
    const vector2 at = mousePosition(), toFarEdge = screenSize() - at;
    return keyWentDown(keyCode::Mouse0) || keyWentDown(keyCode::Mouse1) || std::min({at.x, at.y, toFarEdge.x, toFarEdge.y}) < 4
            || axisValue("Mouse X") != 0 || axisValue("Mouse Y") != 0;
}

/// Once for all, when every menu has opened and closed. The last one may leave the cursor free, for a click outside the window,
/// until the mouse is used. A gamepad clicks nowhere else: captured, its pointer begins the next menu in the middle.
void menuPause::beforeDrawing() {
    static std::uint64_t lastFrame = 0;
    if (std::exchange(lastFrame, gameTime().frame) == gameTime().frame) return;
    ref<menuPause> pointingMenus;
    bool anyLooksByMouse = false, isCursorLeftFree = false;
    eachOf<menuPause>([&](menuPause& menus) {
        const inputMode mode = menus.currentInputMode();
        const bool points = mode == inputMode::pointer;
        if (points) pointingMenus = &menus, menus.checkLockCursorBetweenMenus = false;
        isCursorLeftFree |= menus.checkLockCursorBetweenMenus;
        anyLooksByMouse |= mode == inputMode::world && menus.playerInput && menus.playerInput->useOnlyKeyboard;
        if (std::exchange(menus.wasInPointerMode, points) == points) return;
        menus.showOrHideMouseCursorController(menus.playerInput, points, menus.isPauseScreenShown());
        if (!points) menus.focus.clearLastChosen();
    });
    if (pointingMenus) setCursorMode(cursorMode::free);
    else if (!isCursorLeftFree || isGamepadPointing() || mayBeUsingMouse()) setCursorMode(cursorMode::locked);
    setCursorVisible(!!pointingMenus);
    const bool wasMouseIgnored = uiIgnoresMouse();
    setUiIgnoresMouse(pointingMenus && anyLooksByMouse);
    if (uiIgnoresMouse() && !wasMouseIgnored) pointingMenus->centerCursorInView();
    eachOf<menuPause>([](menuPause& menus) { menus.updateFocus(); });
}

/// Another one's mouse may have moved the cursor: it is where he had chosen, or in the middle of what he sees.
void menuPause::centerCursorInView() {
    if (const auto viewCamera = playerCameraManager ? playerCameraManager->getMainCamera() : nullptr) {
        const camera::viewportRect viewport = viewCamera->viewport;
        setCursorPositionYDown({(viewport.x + viewport.width / 2) * screenSize().x,
                (1 - viewport.y - viewport.height / 2) * screenSize().y});
    }
    focus.selectLastChosen();
}

/// Of two who ask for it, the inner one lets go without taking it from the outer one.
void menuPause::showOrHideCursor(bool value) {
    auto& cursor = cursorState;
    if (cursor.currentVisible && std::exchange(cursor.previousVisible, false)) return;
    cursor.previousVisible = std::exchange(cursor.currentVisible, value);
}

bool menuPause::inGameWindowOpened() const {
    const auto player = playerControllerManager;
    const bool drives = player && player->isPlayerDriving() && !playerMenuActive;
    const bool usesThing = usingDevice || (player && player->isUsingDevice());
    if (isAnyMenuOpen() || usingPointAndClick || (usesThing && !drives)) return false;
    return std::none_of(ingameMenuInfoList.begin(), ingameMenuInfoList.end(), [](const auto& menu) { return menu->menuOpened; });
}

void menuPause::changeCameraState(bool state) {
    if (!playerCameraManager) return;
    auto& cursor = cursorState;
    const bool wasEnabled = cursor.currentCameraEnabled || cursor.previousCameraEnabled;
    cursor.previousCameraEnabled = !wasEnabled || playerCameraManager->canBeUsedUnlessHeld();
    if (!wasEnabled) return;
    playerCameraManager->pauseOrPlayCamera(state);
    cursor.currentCameraEnabled = state;
}

void menuPause::changeCursorState(bool state) {
    if (!playerCameraManager) return;
    auto& cursor = cursorState;
    const bool wasEnabled = cursor.currentCameraEnabled || cursor.previousCameraEnabled;
    cursor.previousCameraEnabled = !wasEnabled || state;
    if (wasEnabled) cursor.currentCameraEnabled = !state;
}

// Keys alone will do, too

ref<sceneObject> menuPause::menuInFront() const {
    if (gamePaused || dead) {
        for (const auto& page : submeneInfoList)
            if (page->menuOpened) return page->menuSceneObject;
        return gamePaused ? pauseMenu : dieMenu;
    }
    return openMenus.empty() || !openMenus.back().panel ? nullptr : &openMenus.back().panel->object();
}

/// Whoever opened it by mouse or finger needs nothing lit.
void menuPause::updateFocus() {
    using enum menuFocus::autoSelect;
    const auto menu = isAnyMenuOpen() ? menuInFront() : nullptr;
    const bool isClick = !isGamepadPointing() && (keyIsDown(uiClickKey()) || keyWentUp(uiClickKey()));
    const bool byPointer = useTouchControls || (isClick && menu != dieMenu);  // who dies has clicked to strike
    const auto selectWhen = currentInputMode() == inputMode::buttons && !pauseCalledFromGameManager ? always
            : (gamePaused || dead) && !byPointer                                                    ? onOpen
                                                                                                    : onKey;
    focus.updateForPage(menu && menu->isActiveInScene() ? menu : nullptr, selectWhen, inputDeviceOf(object()));
}

// A gamepad's pointer

void menuPause::showOrHideMouseCursorController(ref<playerInputManager> newInput, bool state, bool pausingGame) {
    if (mouseCursorControllerManager)
        mouseCursorControllerManager->showOrHideMouseController(newInput, state, playerInput ? playerInput->getPlayerID() : 0, pausingGame);
}

void menuPause::showOrHideMouseCursorController(bool state) {
    if (mouseCursorControllerManager) mouseCursorControllerManager->showOrHideMouseController(state, false);
}

void menuPause::setMouseCursorControllerSpeedOnGameValue(float newValue) {
    if (mouseCursorControllerManager) mouseCursorControllerManager->setMouseCursorControllerSpeedOnGameValue(newValue);
}

void menuPause::setSelectedUIElement(ref<sceneObject> newSceneObject) {
    focus.choose(input && input->isUsingGamepad() ? newSceneObject : nullptr, inputDeviceOf(object()));
}

// Controls on the screen

void menuPause::enableOrDisableTouchControls(bool state) {
    if (input) input->setKeyboardControls(!state);
}

void menuPause::enableOrDisableTouchControlsExternally(bool state) {
    if (playerInput) playerInput->enableOrDisableTouchControls(state && !holders.isHeld(held::touchControls));
}

void menuPause::checkTouchControls(bool state) {
    if (!state) {
        if (useTouchControls) usingTouchControlsPreviously = true;
        if (useTouchControls) enableOrDisableTouchControls(false);
    } else if (std::exchange(usingTouchControlsPreviously, false)) enableOrDisableTouchControls(true);
}

void menuPause::checkTouchControlsWithoutDisableThem(bool state) {
    if (!state) {
        if (useTouchControls) usingTouchControlsPreviously = true;
        if (useTouchControls && playerInput) playerInput->changeControlsType(false);
    } else if (std::exchange(usingTouchControlsPreviously, false)) {
        if (playerInput) playerInput->changeControlsType(true);
        if (holders.isHeld(held::touchControls)) enableOrDisableTouchControlsExternally(false);
    }
}

void menuPause::checkEnableOrDisableTouchZoneList(bool state) {
    touchZonesWanted = state;
    const bool shown = state && !holders.isHeld(held::touchZones);
    if (!shown && ignoreDisableTouchZoneList) return;
    for (const auto& zone : std::vector(touchZoneList)) {
        if (const auto pad = zone ? zone->get<touchJoystick>() : nullptr) pad->setEnabled(shown);  // the buttons on it stay
        else if (zone) zone->setActive(shown);
    }
}

void menuPause::switchControls() {
    const bool state = useTouchControls = !useTouchControls;
    enableOrDisableTouchControls(state);
    if (gamePaused) pause();
    if (mainGameManager) mainGameManager->setUseTouchControlsState(state);
    if (input) input->setUseTouchControlsState(state);
}

void menuPause::updateTouchButtonsComponents() {
    if (editControlPositionManager) editControlPositionManager->getTouchButtonsComponents();
}

void menuPause::setHeadBobPausedState(bool state) {
    if (playerControllerManager) playerControllerManager->setHeadBobPausedState(state);
}
