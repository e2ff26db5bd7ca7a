// The pause itself, and the game's time.
#include "ui/menuPause.h"
#include "abilities/effects/timeBullet.h"
#include "blocks/fill.h"
#include "blocks/named.h"
#include "blocks/timeScale.h"
#include "camera/playerCamera.h"
#include "character/locomotion/playerController.h"
#include "core/gameManager.h"
#include "core/playerComponentsManager.h"
#include "devices/core/moveCameraToDevice.h"
#include "devices/core/moveDeviceToCamera.h"
#include "devices/core/usingDevicesSystem.h"
#include "input/inputManager.h"
#include "input/playerInputManager.h"
#include "input/touch/editControlPosition.h"
#include "platform/audio/soundListener.h"
#include "platform/graphics/camera.h"
#include "platform/graphics/material.h"
#include "platform/graphics/screen.h"
#include "platform/input/devices.h"
#include "platform/ui/canvas.h"
#include "platform/ui/uiButton.h"
#include "platform/ui/uiImage.h"
#include "platform/ui/uiText.h"
#include "ui/menus/buttonSounds.h"
#include "weapons/manager/playerWeaponsManager.h"

constexpr std::string_view forPause = "pause";

void menuPause::start() {
    if (blurUIPanelMaterial) {
        ownBlur = makeMaterial(blurUIPanelMaterial->shader());
        ownBlur->copyFrom(*blurUIPanelMaterial);
        if (blurUIPanelImage) blurUIPanelImage->setMaterial(ownBlur);
        blurUIPanelMaterial = ownBlur;
    }
    giveButtonsSound(object(), object());
    for (const auto& info : canvasInfoList) if (info->mainCanvas && info->mainCanvas != mainCanvas) giveButtonsSound(info->mainCanvas->object(), object());
    reloadStart();
}
/// Without any player the cursor is for the scene's own menus.
void menuPause::removedFromScene() {
    asset::discard(ownBlur);
    if (world().first<menuPause>()) return;
    setCursorMode(cursorMode::free);
    setCursorVisible(true);
    setPointerApart(false);
}

/// The first frame of a scene, and again when the controls on the screen take over.
void menuPause::reloadStart() {
    fillFromScene(mainGameManager, input);
    if (playerControllerManager && !playerControllerManager->playerCameraManager) playerControllerManager->playerCameraManager = playerCameraManager;  // through which the view is held
    if (!mainCanvasScaler) mainCanvasScaler = mainCanvas;
    if (!mainCanvasRectTransform && mainCanvas) mainCanvasRectTransform = mainCanvas->rect();
    if (!isGamePaused()) pauseAllSounds(false);  // who joins comes into the pause of another
    if (mainGameManager && mainGameManager->isUsingTouchControls() && input) input->setKeyboardControls(false);
    if (editControlPositionManager) editControlPositionManager->getTouchButtons();
    if (touchPanel) touchPanel->setActive(useTouchControls);
    holdGameTime(1, forPause);
    setTimeScale(1);
    coverScreen(fadeScreenActive ? 1 : 0);
    fadeScreenDirection = -1;
    fadeScreenTarget = 0;
    if (pauseMenu) pauseMenu->setActive(false);
    disableMenuList();
    cursorState.currentCameraEnabled = true;
    checkBlurSizeID();
    if (blurUIPanelMaterial) blurUIPanelMaterial->setNumber(blurSizeID, 0);
}
static void flipHelp(bool enabled, keyCode key, const ref<sceneObject>& panel, bool& shown) {
    if (!enabled || !panel || !keyWentDown(key)) return;
    shown = !shown;
    panel->setActive(shown);
}
void menuPause::frame() {
    if (holders.dropGone()) applyAll();
    fadeScreen();
    pauseWithoutGamepad();
    const bool isClick = keyWentDown(keyCode::Mouse0) || keyWentDown(keyCode::Mouse1);
    if (isClick && !usingSubMenu && !mouseButtonPressPaused && inGameWindowOpened()) showOrHideCursor(false);
    flipHelp(inputHelpMenuEnabled, keyCode::F1, inputHelpMenuSceneObject, inputHelpMenuEnabledState);
    flipHelp(mechanicsHelpMenuEnabled, keyCode::F2, mechanicsHelpMenuSceneObject, mechanicsHelpMenuEnabledState);
}
/// Whoever goes takes along what it held, for everybody.
void menuPause::switchedOff() {
    if (world().isClosing()) {
        if (gamePaused) pauseAllSounds(false);
        return letTimeGo(this);
    }
    closeAllIngameMenus();
    for (const openMenu& menu : std::vector(openMenus)) openOrCloseIngameMenu(menu.name, false, menu.panel, menu.blurs, menu.stopsMovement);
    for (const auto& menu : std::vector(ingameMenuInfoList)) {
        if (menu->menuOpened) setIngameMenuOpenedState(menu->Name, false, true);
        if (menu->menuPanelSceneObject) menu->menuPanelSceneObject->setActive(false);  // it may have been fading
    }
    leavePause();
    if (pauseScreen) setPauseScreenWithoutPausingGameState(false);
    letTimeGo(this);
    noteGameTime();
    endBlur();
    if (playerControllerManager) playerControllerManager->letGoAll(this);
}

/// Who works at a panel with the cursor, or has a thing before his eyes, leaves it, as any window.
static bool leavesPanel(const ref<playerController>& who) {
    const auto devices = who && who->isUsingDevice() ? partOf(&who->object(), &playerComponentsManager::mainUsingDevicesSystem) : nullptr;
    if (!devices || !devices->isUsing(devices->objectToUse)) return false;
    const auto view = devices->objectToUse->get<moveCameraToDevice>();
    if (!(view && view->unlockCursor) && !devices->objectToUse->get<moveDeviceToCamera>()) return false;
    devices->letGo();
    return true;
}
bool menuPause::goesBack() {
    for (const auto& button : waysBack) if (button && button->object().isActiveInScene()) return button->click(), true;
    return false;
}
void menuPause::inputLeaveMenu() {
    if (!gamePaused && goesBack()) return;     // the pause has a key of its own for it
    if (!gamePaused && !playerMenuActive && leavesPanel(playerControllerManager)) return;
    for (const auto& menu : std::vector(ingameMenuInfoList)) if (menu->menuOpened) (menu->stepBackEvent.hasListener() ? menu->stepBackEvent : menu->closeMenuEvent)();
}
/// Only he can go on, so the others have no menu to press.
ref<menuPause> menuPause::whoPaused() {
    for (const auto& menus : world().all<menuPause>()) if (menus->hasPaused()) return menus;
    return nullptr;
}
void menuPause::sayWhoPaused() const {
    const auto page = firstNamed(submeneInfoList, "Paused By Another");
    const auto text = page && page->menuSceneObject ? page->menuSceneObject->getBelow<uiText>(true) : nullptr;
    const auto who = whoPaused();
    if (!text || !who || !who->object().parent()) return;
    const bool isHelpless = playerInput && who->lacksGamepad();
    text->setText(who->object().parent()->name + (isHelpless ? " has no gamepad any more. " + playerInput->keyToRead("Pause") + " goes on" : " has paused"));
}
bool menuPause::lacksGamepad() const { return playerInput && playerInput->lacksGamepad(); }
/// Whoever's gamepad goes away would stand there helpless.
void menuPause::pauseWithoutGamepad() {
    const bool wasLost = std::exchange(gamepadIsLost, lacksGamepad());
    if (gamepadIsLost != wasLost) for (const auto& menus : world().all<menuPause>()) menus->sayWhoPaused();
    const bool goesAway = gamepadIsLost && !wasLost, mayPause = !gamePaused && !pauseGameInputPaused && canPause();
    if (!goesAway || !mayPause || (world().all<menuPause>().size() < 2 && !playerInput->isPlayedByGamepad())) return;
    closeAllIngameMenus();
    setPaused(true);
}
/// Who paused goes on. When his gamepad is gone, another one does.
void menuPause::inputPauseGame() {
    static std::uint64_t endedIn = 0;          // a frame: the other one's menu may hear the same press
    if (endedIn == gameTime().frame) return;
    if (pauseGameInputPaused) return void(goesBack());         // from a page that somebody else has opened
    if (pauseCalledFromGameManager) {
        const auto who = whoPaused();
        if (!who || !who->lacksGamepad() || !playerInput || lacksGamepad()) return;
        if (who->subMenuActive) who->pauseGame();
        who->pauseGame();
        endedIn = gameTime().frame;
    } else if (gamePaused || playerMenuActive || !leavesPanel(playerControllerManager)) pauseGame();
}
void menuPause::pauseGame() {
    if (goesBack()) return;
    if (!subMenuActive) return pause();
    if (dead) showDeathMenu();
    else {
        subMenuActive = false;
        if (hasOnlyPauseMenu()) {
            if (pauseMenu) pauseMenu->setActive(true);
            disableMenuList();
        } else openOrClosePauseMenuByName(mainPauseMenuName, true);
    }
    endEditing();
}
void menuPause::endEditing() {
    if (editControlPositionManager) editControlPositionManager->disableEdit();
    makeRoomForFingers();
    if (input) input->cancelEditingInput();
}
/// The dead cannot pause, but whoever dies in a pause can still end it.
void menuPause::pause() {
    if (!gamePaused && !canPause()) return;
    const bool onlyLeavesMenu = playerMenuActive && closeOnlySubMenuIfOpenOnEscape;
    onlyLeavesMenu ? inputLeaveMenu() : closeAllIngameMenus();
    if (!onlyLeavesMenu) setPaused(!gamePaused);
}
void menuPause::setMenuPausedState(bool state) {
    if (gamePaused == state || (state && !canPause())) return;
    if (object().parent() && !object().parent()->isActive()) return;
    closeAllIngameMenus();
    pauseCalledFromGameManager = true;
    setPaused(state);
}
void menuPause::setPaused(bool state) {
    gamePaused = state;
    if (mainGameManager) {
        mainGameManager->setGamePauseState(state);
        if (!pauseCalledFromGameManager) mainGameManager->setCharactersManagerPauseState(state);
    }
    if (pauseAudioListenerOnGamePaused) pauseAllSounds(state);
    if (input) input->setPauseState(state);
    fillFromScene(timeManager);
    if (state && timeManager) timeManager->disableTimeBullet();
    holdGameTime(state ? 0 : 1, forPause);
    if (!state && timeManager) timeManager->reActivateTime();
    state ? showPauseMenu() : hidePauseMenu();
    showPauseScreen();
    if (!state) pauseCalledFromGameManager = false;
    checkEventOnPauseResumeGame(state);
}
/// Its own pause ends for everybody; from that of another player it only takes leave.
void menuPause::leavePause() {
    if (!gamePaused) return;
    if (!pauseCalledFromGameManager) return setPaused(false);
    gamePaused = pauseCalledFromGameManager = false;
    holdGameTime(1, forPause);
    hidePauseMenu();
    showPauseScreen();
}
/// What a pause looks like, and what the character knows of it.
void menuPause::showPauseScreen() {
    const bool state = isPauseScreenShown(), coversGame = state && !seesMenuOfAnother();
    fadeScreenActive = false;
    coverScreen(fadeScreenTarget > 0 ? 1 : coversGame ? 0.5f : 0);
    if (editControlPositionManager) editControlPositionManager->changeButtonsState(!state);
    if (useBlurUIPanelOnPause) changeBlurUIPanelValue(coversGame, pauseMenuParent, true);
    if (playerControllerManager) playerControllerManager->setGamePausedState(state);
    if (mainWeaponsManager) mainWeaponsManager->setGamePausedState(state);
    holdWhatMenusNeed();
}
void menuPause::setPauseScreenWithoutPausingGameState(bool state) {
    mouseButtonPressPaused = pauseScreen = state;
    showPauseScreen();
}
void menuPause::checkEventOnPauseResumeGame(bool state) { if (useEventsOnPauseResume) (state ? eventOnPauseGame : eventOnResumeGame)(); }
bool menuPause::isGamePaused() const { return mainGameManager && mainGameManager->isGamePaused(); }
void menuPause::setGameVolume(float newValue) { setMasterVolume(newValue); }

// Time

void menuPause::holdGameTime(float scale, std::string_view what) {
    if (scale == 1) letTimeGo(this, what);
    else holdTime(scale, this, what);
    noteGameTime();
}
/// The flag holds for all players, since they share the time.
void menuPause::noteGameTime() {
    const auto everybody = world().all<menuPause>();
    const bool held = std::any_of(everybody.begin(), everybody.end(), [](const auto& menus) { return holdsTime(menus); });
    for (const auto& menus : everybody) menus->regularTimeScaleActive = !held;
}
void menuPause::setTimeScale(float newValue) { holdGameTime(newValue, {}); }
float menuPause::getDeltaTime() const { return regularTimeScaleActive ? frameTime() : realFrameTime(); }
float menuPause::getTimeTime() const { return regularTimeScaleActive ? now() : static_cast<float>(gameTime().realTime); }

// Pages of the pause menu

bool menuPause::hasOnlyPauseMenu() const { return usePreviousMenuManagement || !firstNamed(submeneInfoList, mainPauseMenuName); }
/// In the view that they share lies the menu of whoever paused.
bool menuPause::seesMenuOfAnother() const {
    const auto lens = [](const menuPause& menus) { return menus.playerCameraManager ? menus.playerCameraManager->getMainCamera() : nullptr; };
    const auto who = pauseCalledFromGameManager ? whoPaused() : nullptr;
    const auto mine = lens(*this), his = who ? lens(*who) : nullptr;
    if (!mine || !his) return false;
    return who->takesWholeScreen() || (his->viewport.x == mine->viewport.x && his->viewport.y == mine->viewport.y);
}
void menuPause::showPauseMenu() {
    const auto page = std::find_if(submeneInfoList.begin(), submeneInfoList.end(), [](const auto& p) { return p->menuOpened; });
    pageBehindPause = pauseScreen && page != submeneInfoList.end() ? (*page)->Name : "";
    if (seesMenuOfAnother()) return;
    if (pauseMenu) pauseMenu->setActive(true);
    const auto waiting = pauseCalledFromGameManager ? firstNamed(submeneInfoList, "Paused By Another") : nullptr;
    if (waiting) sayWhoPaused();
    if (!hasOnlyPauseMenu()) openOrClosePauseMenuByName(waiting ? waiting->Name : mainPauseMenuName, true);
}
void menuPause::hidePauseMenu() {
    if (pauseMenu) pauseMenu->setActive(false);
    disableMenuList();
    subMenuActive = false;
    endEditing();
    if (!pauseScreen || pageBehindPause.empty()) return;
    if (pauseMenu) pauseMenu->setActive(true);
    openOrClosePauseMenuByName(pageBehindPause, true);
}
static void closePage(menuPauseSettings::submenuInfo& page) {
    if (page.menuSceneObject) page.menuSceneObject->setActive(false);
    if (std::exchange(page.menuOpened, false) && page.useEventOnClose) page.eventOnClose();
}
void menuPause::disableMenuList() { for (const auto& page : std::vector(submeneInfoList)) closePage(*page); }
void menuPause::openPauseMenuByName(const std::string& menuName) {
    if (openOrClosePauseMenuExternallyPaused) return;
    if (dead && !isPauseScreenShown()) return showDeathMenu();     // he was asked, and stays
    openOrClosePauseMenuByName(menuName, true);
}
void menuPause::closePauseMenuByName(const std::string& menuName) { if (!openOrClosePauseMenuExternallyPaused) openOrClosePauseMenuByName(menuName, false); }
void menuPause::openOrClosePauseMenuByName(const std::string& menuName, bool state) {
    const auto chosen = firstNamed(submeneInfoList, menuName);
    if (!chosen) return;
    if (state)
        for (const auto& page : std::vector(submeneInfoList)) {
            if (page == chosen) continue;
            if (page->menuOpened && page->isSubMenu) subMenuActive = false;
            closePage(*page);
        }
    if (chosen->menuSceneObject) chosen->menuSceneObject->setActive(state);
    chosen->menuOpened = state;
    if (chosen->isSubMenu) subMenuActive = state;
    if (state ? chosen->useEventOnOpen : chosen->useEventOnClose) (state ? chosen->eventOnOpen : chosen->eventOnClose)();
    makeRoomForFingers();
}
