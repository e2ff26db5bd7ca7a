#include "ui/menuPause.h"
#include "blocks/fill.h"
#include "camera/playerCamera.h"
#include "character/locomotion/playerController.h"
#include "core/gameManager.h"
#include "core/playerCharactersManager.h"
#include "input/inputManager.h"
#include "input/playerInputManager.h"
#include "input/touch/editControlPosition.h"
#include "input/touch/mouseCursorController.h"
#include "platform/audio/soundListener.h"
#include "platform/graphics/camera.h"
#include "platform/input/devices.h"
#include "platform/scene/loading.h"
#include "platform/time/clock.h"
#include "platform/ui/canvas.h"

void menuPause::setTimeScale(float scale) {
    gameTime().scale = scale;
    if (scale > 0) gameTime().fixedStep = 0.02f * scale;
}

/// The first frame of a scene, and again when the controls on the screen take over.
void menuPause::reloadStart() {
    fillFromScene(mainGameManager, input);
    pauseAllSounds(false);
    if (mainGameManager && mainGameManager->isUsingTouchControls()) {
        if (input) input->setKeyboardControls(false);
    } else showOrHideCursor(false);
    if (editControlPositionManager) editControlPositionManager->getTouchButtons();
    setTimeScale(1);
    if (pauseMenu) pauseMenu->setActive(false);
    cursorState.currentCameraEnabled = true;
}
void menuPause::switchedOff() {}
void menuPause::frame() {
    if (!gamePaused && !useTouchControls && (keyWentDown(keyCode::Mouse0) || keyWentDown(keyCode::Mouse1)) && aClickCapturesTheCursor()) showOrHideCursor(false);
}
/// The cursor is the same for all players: a click in one's menu is not the game's.
bool menuPause::aClickCapturesTheCursor() const {
    if (needsCursor() || (mainGameManager && mainGameManager->anyCharacterDead())) return false;
    if (mainGameManager && mainGameManager->charactersManager)
        for (const auto& player : mainGameManager->charactersManager->playerList) if (player->pauseManager && player->pauseManager->needsCursor()) return false;
    return currentCursorMode() == cursorMode::free || cursorIsVisible();
}
bool menuPause::needsCursor() const {
    const auto player = playerControllerManager;
    return dead || mouseButtonPressPaused || playerMenuActive || usingSubMenu || (player && player->isUsingDevice() && !player->isPlayerDriving());
}

// The pause

void menuPause::inputPauseGame() { if (!pauseGameInputPaused && !pauseCalledFromGameManager) pause(); }
void menuPause::confirmExit() { quitGame(); }
bool menuPause::isGamePaused() const { return mainGameManager && mainGameManager->isGamePaused(); }

void menuPause::setMenuPausedState(bool state) {
    if (dead || !menuPauseEnabled || (object().parent() && !object().parent()->isActive())) return;
    gamePaused = !state;
    pauseCalledFromGameManager = true;
    pause();
}
void menuPause::closeAllIngameMenus() { for (const auto& menu : std::vector(ingameMenuInfoList)) if (menu->menuOpened) menu->closeMenuEvent(); }
void menuPause::pause() {
    if (dead || !menuPauseEnabled) return;
    const bool menuWasOpen = playerMenuActive;
    closeAllIngameMenus();
    if (menuWasOpen && closeOnlySubMenuIfOpenOnEscape) return;
    gamePaused = !gamePaused;
    if (mainGameManager) {
        mainGameManager->setGamePauseState(gamePaused);
        if (!pauseCalledFromGameManager) mainGameManager->setCharactersManagerPauseState(gamePaused);
    }
    if (pauseAudioListenerOnGamePaused) pauseAllSounds(gamePaused);
    if (pauseMenu) pauseMenu->setActive(gamePaused);
    changeCameraState(!gamePaused);
    if (!useTouchControls) showOrHideCursor(gamePaused);
    if (input) input->setPauseState(gamePaused);
    if (editControlPositionManager) {
        if (!gamePaused) editControlPositionManager->disableEdit();
        editControlPositionManager->changeButtonsState(!gamePaused);
    }
    if (gamePaused) gameTime().scale = 0;      // the step stays, so that nothing jumps when the game goes on
    else setTimeScale(1);
    if (playerControllerManager) playerControllerManager->setGamePausedState(gamePaused);
    showOrHideGamepadCursor(gamePaused, true);
    if (!gamePaused) pauseCalledFromGameManager = false;
}
void menuPause::showOrHideGamepadCursor(bool state, bool pausingGame) {
    if (!mouseCursorControllerManager) return;
    if (playerInput && playerInput->isUsingGamepad()) mouseCursorControllerManager->showOrHideMouseController(playerInput, state, playerInput->getPlayerID(), pausingGame);
    else mouseCursorControllerManager->showOrHideMouseController(state, pausingGame);
}

void menuPause::setPauseScreenWithoutPausingGameState(bool state) {
    mouseButtonPressPaused = state;
    changeCameraState(!state);
    if (!useTouchControls) showOrHideCursor(state);
    if (playerControllerManager) playerControllerManager->setGamePausedState(state);
    showOrHideGamepadCursor(state, true);
}

// The player's own menus, while the game runs

void menuPause::openOrClosePlayerMenu(bool state, ref<transform>, bool) {
    playerMenuActive = state;
    if (!playerControllerManager) return;
    playerControllerManager->setPlayerMenuActiveState(state);
    playerControllerManager->setLastTimeMoved();
}
void menuPause::setIngameMenuOpenedState(const std::string& ingameMenuName, bool state, bool activateEvents) {
    for (const auto& menu : std::vector(ingameMenuInfoList)) {
        if (menu->Name != ingameMenuName) continue;
        menu->menuOpened = state;
        if (activateEvents && menu->useEventOnOpenClose) (state ? menu->eventOnOpen : menu->eventOnClose)();
    }
}
void menuPause::usingSubMenuState(bool state) {
    usingSubMenu = state;
    if (playerControllerManager) playerControllerManager->setUsingSubMenuState(state);
}
void menuPause::enableOrDisablePlayerMenu(bool state, bool pausePlayerMovement) {
    checkLockCursorBetweenMenus = !state;
    showOrHideCursor(state);
    changeCameraState(!state);
    if (pausePlayerMovement && playerControllerManager && !playerControllerManager->isPlayerDriving()) {
        const bool acts = playerControllerManager->isActionActive();
        playerControllerManager->setChangeScriptStateAfterFinishActionState(acts && state);
        if (!acts) {
            playerControllerManager->setCanMoveState(!state);
            playerControllerManager->resetPlayerControllerInput();
            playerControllerManager->resetOtherInputFields();
        }
    }
    usingSubMenuState(state);
    if (!playerInput) return;
    playerInput->enableOrDisableScreenActionParent(!state);
    playerInput->setUsingPlayerMenuState(state);
}

/// Of two menus, the inner one closes without taking the cursor from the outer one. A menu that was open for a while
/// leaves the cursor free for a click outside the window; the next click in the game captures it.
void menuPause::showOrHideCursor(bool value) {
    constexpr float hasty = 0.1f;
    auto& cursor = cursorState;
    if (cursor.currentVisible && (cursor.previousVisible || useTouchControls)) {
        cursor.previousVisible = false;
        return;
    }
    const double real = gameTime().realTime;
    if (value) setCursorMode(cursorMode::free);
    else if (!checkLockCursorBetweenMenus || real - lastTimeCursorDisabled < hasty) setCursorMode(cursorMode::locked);
    checkLockCursorBetweenMenus = false;
    lastTimeCursorDisabled = real;
    cursor.previousVisible = cursorIsVisible();
    setCursorVisible(value);
    cursor.currentVisible = value;
}
void menuPause::changeCameraState(bool state) {
    if (!playerCameraManager) return;
    auto& view = cursorState;
    const bool changes = view.currentCameraEnabled || view.previousCameraEnabled;
    view.previousCameraEnabled = !changes || playerCameraManager->cameraCanBeUsed;
    if (!changes) return;
    playerCameraManager->pauseOrPlayCamera(state);
    view.currentCameraEnabled = playerCameraManager->cameraCanBeUsed;
}

// What is drawn for this player

void menuPause::addNewCanvasToList(ref<canvas> newCanvas) {
    if (newCanvas) canvasInfoList.push_back(std::make_shared<canvasInfo>(canvasInfo{newCanvas->object().name, newCanvas, newCanvas}));
}
void menuPause::setCanvasInfo(bool fromEditor) {
    if (mainCanvas && playerCameraManager) playerCameraManager->setCanvasInfo(mainCanvas->size(), mainCanvas->isDrawnByCamera(), fromEditor);
}
void menuPause::updateTouchButtonsComponents() { if (editControlPositionManager) editControlPositionManager->getTouchButtonsComponents(); }
