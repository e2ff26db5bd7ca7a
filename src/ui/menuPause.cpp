// The pause itself, and the game's time.
#include "ui/menuPause.h"
#include "abilities/effects/timeBullet.h"
#include "blocks/assignMissing.h"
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
#include "platform/scene/eachOf.h"
#include "platform/ui/canvas.h"
#include "platform/ui/uiButton.h"
#include "platform/ui/uiImage.h"
#include "platform/ui/uiText.h"
#include "ui/menus/buttonSounds.h"
#include "weapons/manager/playerWeaponsManager.h"

constexpr std::string_view pauseReason = "pause";

void menuPause::start() {
    if (blurUIPanelMaterial) {
        ownBlurMaterial = makeMaterial(blurUIPanelMaterial->shader());
        ownBlurMaterial->copyFrom(*blurUIPanelMaterial);
        if (blurUIPanelImage) blurUIPanelImage->setMaterial(ownBlurMaterial);
        blurUIPanelMaterial = ownBlurMaterial;
    }
    bindClickSounds(object(), object());
    for (const auto& info : canvasInfoList)
        if (info->mainCanvas && info->mainCanvas != mainCanvas) bindClickSounds(info->mainCanvas->object(), object());
    reloadStart();
}

/// Without any player the cursor is for the scene's own menus.
void menuPause::removedFromScene() {
    asset::discard(ownBlurMaterial);
    world().destroy(blurUIPanel);
    if (world().first<menuPause>()) return;
    setCursorMode(cursorMode::free);
    setCursorVisible(true);
    setUiIgnoresMouse(false);
}

/// The first frame of a scene, and again when the controls on the screen take over.
void menuPause::reloadStart() {
    assignMissingFromScene(mainGameManager, input);
    if (playerControllerManager && !playerControllerManager->playerCameraManager)
        playerControllerManager->playerCameraManager = playerCameraManager;  // through which the view is held
    if (!mainCanvasScaler) mainCanvasScaler = mainCanvas;
    if (!mainCanvasRectTransform && mainCanvas) mainCanvasRectTransform = mainCanvas->rect();
    if (!isGamePaused()) setAllSoundsPaused(false);  // who joins comes into the pause of another
    if (mainGameManager && mainGameManager->isUsingTouchControls() && input) input->setKeyboardControls(false);
    if (editControlPositionManager) editControlPositionManager->getTouchButtons();
    if (touchPanel) touchPanel->setActive(useTouchControls);
    requestTimeScale(1, pauseReason);
    setTimeScale(1);
    setFadeOpacity(fadeScreenActive ? 1 : 0);
    fadeScreenDirection = -1;
    fadeScreenTarget = 0;
    if (pauseMenu) pauseMenu->setActive(false);
    disableMenuList();
    cursorState.currentCameraEnabled = true;
    checkBlurSizeID();
    if (blurUIPanelMaterial) blurUIPanelMaterial->setNumber(blurSizeID, 0);
}

static void toggleHelpOnKey(bool enabled, keyCode key, const ref<sceneObject>& panel, bool& shown) {
    if (!enabled || !panel || !keyWentDown(key)) return;
    shown = !shown;
    panel->setActive(shown);
}

void menuPause::frame() {
    if (holders.removeDestroyed()) applyAllHolds();
    updateScreenFade();
    pauseOnGamepadLoss();
    const bool isClick = keyWentDown(keyCode::Mouse0) || keyWentDown(keyCode::Mouse1);
    if (isClick && !usingSubMenu && !mouseButtonPressPaused && inGameWindowOpened()) showOrHideCursor(false);
    toggleHelpOnKey(inputHelpMenuEnabled, keyCode::F1, inputHelpMenuSceneObject, inputHelpMenuEnabledState);
    toggleHelpOnKey(mechanicsHelpMenuEnabled, keyCode::F2, mechanicsHelpMenuSceneObject, mechanicsHelpMenuEnabledState);
}

/// Whoever goes takes along what it held, for everybody.
void menuPause::switchedOff() {
    if (world().isClearing()) {
        if (gamePaused) setAllSoundsPaused(false);
        return letGoTimeScale(this);
    }
    closeAllIngameMenus();
    for (const openedMenu& menu : std::vector(openMenus))
        openOrCloseIngameMenu(menu.name, false, menu.panel, menu.blurs, menu.stopsMovement);
    for (const auto& menu : std::vector(ingameMenuInfoList)) {
        if (menu->menuOpened) setIngameMenuOpenedState(menu->Name, false, true);
        if (menu->menuPanelSceneObject) menu->menuPanelSceneObject->setActive(false);  // it may have been fading
    }
    leavePause();
    if (showsPauseScreenUnpaused) setPauseScreenWithoutPausingGameState(false);
    letGoTimeScale(this);
    updateRegularTimeScaleFlags();
    endBlur();
    if (playerControllerManager) playerControllerManager->letGoAll(this);
}

/// Who works at a panel with the cursor, or has a thing before his eyes, leaves it, as any window.
static bool tryLeavePanel(const ref<playerController>& controller) {
    const auto devicesSystem = controller && controller->isUsingDevice()
            ? partOf(&controller->object(), &playerComponentsManager::mainUsingDevicesSystem)
            : nullptr;
    if (!devicesSystem || !devicesSystem->isUsing(devicesSystem->objectToUse)) return false;
    const auto cameraMover = devicesSystem->objectToUse->get<moveCameraToDevice>();
    if (!(cameraMover && cameraMover->unlockCursor) && !devicesSystem->objectToUse->get<moveDeviceToCamera>()) return false;
    devicesSystem->letGo();
    return true;
}

bool menuPause::tryGoBack() {
    for (const auto& button : waysBack)
        if (button && button->object().isActiveInScene()) return button->click(), true;
    return false;
}

void menuPause::inputLeaveMenu() {
    if (!gamePaused && tryGoBack()) return;  // the pause has a key of its own for it
    if (!gamePaused && !playerMenuActive && tryLeavePanel(playerControllerManager)) return;
    for (const auto& menu : std::vector(ingameMenuInfoList))
        if (menu->menuOpened) (menu->stepBackEvent.hasListener() ? menu->stepBackEvent : menu->closeMenuEvent)();
}

/// Of the player who paused: only he can go on.
ref<menuPause> menuPause::findPauseOwner() {
    for (const auto& menus : world().all<menuPause>())
        if (menus->isOwnPause()) return menus;
    return nullptr;
}

void menuPause::showPauseOwner() const {
    const auto page = firstNamed(submeneInfoList, "Paused By Another");
    const auto text = page && page->menuSceneObject ? page->menuSceneObject->getBelow<uiText>(true) : nullptr;
    const auto pauseOwner = findPauseOwner();
    if (!text || !pauseOwner || !pauseOwner->object().parent()) return;
    const bool lostGamepad = playerInput && pauseOwner->lacksGamepad();
    text->setText(pauseOwner->object().parent()->name
            + (lostGamepad ? " has no gamepad any more. " + playerInput->keyLabel("Pause") + " goes on" : " has paused"));
}

bool menuPause::lacksGamepad() const { return playerInput && playerInput->lacksGamepad(); }

/// Whoever's gamepad goes away would stand there helpless.
void menuPause::pauseOnGamepadLoss() {
    const bool wasMissing = std::exchange(gamepadIsMissing, lacksGamepad());
    if (gamepadIsMissing != wasMissing)
        for (const auto& menus : world().all<menuPause>()) menus->showPauseOwner();
    const bool wasJustLost = gamepadIsMissing && !wasMissing, canPauseNow = !gamePaused && !pauseGameInputPaused && canPause();
    if (!wasJustLost || !canPauseNow) return;
    const bool hasPartner = anyOf<menuPause>([this](const menuPause& menus) { return &menus != this && !menus.usedByAI; });
    if (!hasPartner && !playerInput->showsGamepadButtons()) return;
    closeAllIngameMenus();
    setPaused(true);
}

/// Who paused goes on. When his gamepad is gone, another one does.
void menuPause::inputPauseGame() {
    static std::uint64_t pauseEndFrame = 0;  // a frame: the other one's menu may hear the same press
    if (pauseEndFrame == gameTime().frame) return;
    if (pauseGameInputPaused) return void(tryGoBack());  // from a page that somebody else has opened
    if (pauseCalledFromGameManager) {
        const auto pauseOwner = findPauseOwner();
        if (!pauseOwner || !pauseOwner->lacksGamepad() || !playerInput || lacksGamepad()) return;
        if (pauseOwner->subMenuActive) pauseOwner->pauseGame();
        pauseOwner->pauseGame();
        pauseEndFrame = gameTime().frame;
    } else if (gamePaused || playerMenuActive || !tryLeavePanel(playerControllerManager)) pauseGame();
}

void menuPause::pauseGame() {
    if (tryGoBack()) return;
    if (!subMenuActive) return pause();
    if (dead) updateDeathMenu();
    else {
        subMenuActive = false;
        if (lacksMainPage()) {
            if (pauseMenu) pauseMenu->setActive(true);
            disableMenuList();
        } else openOrClosePauseMenuByName(mainPauseMenuName, true);
    }
    endControlsEditing();
}

void menuPause::endControlsEditing() {
    if (editControlPositionManager) editControlPositionManager->disableEdit();
    updateScreenForMenus();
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
    if (pauseAudioListenerOnGamePaused) setAllSoundsPaused(state);
    if (input) input->setPauseState(state);
    assignMissingFromScene(timeManager);
    if (state && timeManager) timeManager->disableTimeBullet();
    requestTimeScale(state ? 0 : 1, pauseReason);
    if (!state && timeManager) timeManager->reActivateTime();
    state ? showPauseMenu() : hidePauseMenu();
    updatePauseScreen();
    if (!state) pauseCalledFromGameManager = false;
    checkEventOnPauseResumeGame(state);
}

/// Its own pause ends for everybody; from that of another player it only takes leave.
void menuPause::leavePause() {
    if (!gamePaused) return;
    if (!pauseCalledFromGameManager) return setPaused(false);
    gamePaused = pauseCalledFromGameManager = false;
    requestTimeScale(1, pauseReason);
    hidePauseMenu();
    updatePauseScreen();
}

/// What a pause looks like, and what the character knows of it.
void menuPause::updatePauseScreen() {
    const bool state = isPauseScreenShown(), coversGame = state && !sharesPausingView();
    fadeScreenActive = false;
    setFadeOpacity(fadeScreenTarget > 0 ? 1 : coversGame ? 0.5f : 0);
    if (editControlPositionManager) editControlPositionManager->changeButtonsState(!state);
    if (holders.isHeld(held::touchZones)) applyHold(held::touchZones);  // the thing that he works on lies behind them
    if (useBlurUIPanelOnPause) changeBlurUIPanelValue(coversGame, pauseMenuParent, true);
    if (playerControllerManager) playerControllerManager->setGamePausedState(state);
    if (mainWeaponsManager) mainWeaponsManager->setGamePausedState(state);
    updateMenuHolds();
}

void menuPause::setPauseScreenWithoutPausingGameState(bool state) {
    mouseButtonPressPaused = showsPauseScreenUnpaused = state;
    updatePauseScreen();
}

void menuPause::checkEventOnPauseResumeGame(bool state) {
    if (useEventsOnPauseResume) (state ? eventOnPauseGame : eventOnResumeGame)();
}

bool menuPause::isGamePaused() const { return mainGameManager && mainGameManager->isGamePaused(); }

void menuPause::setGameVolume(float newValue) { setMasterVolume(newValue); }

// Time

void menuPause::requestTimeScale(float scale, std::string_view reason) {
    if (scale == 1) letGoTimeScale(this, reason);
    else holdTimeScale(scale, this, reason);
    updateRegularTimeScaleFlags();
}

/// The flag holds for all players, since they share the time.
void menuPause::updateRegularTimeScaleFlags() {
    const auto everybody = world().all<menuPause>();
    const bool isTimeHeld = std::any_of(everybody.begin(), everybody.end(), [](const auto& menus) { return holdsTimeScale(menus); });
    for (const auto& menus : everybody) menus->regularTimeScaleActive = !isTimeHeld;
}

void menuPause::setTimeScale(float newValue) { requestTimeScale(newValue, {}); }

float menuPause::getDeltaTime() const { return regularTimeScaleActive ? frameTime() : realFrameTime(); }

float menuPause::getTimeTime() const { return regularTimeScaleActive ? now() : static_cast<float>(gameTime().realTime); }

// Pages of the pause menu

bool menuPause::lacksMainPage() const { return usePreviousMenuManagement || !firstNamed(submeneInfoList, mainPauseMenuName); }

/// In the view that they share lies the menu of whoever paused.
bool menuPause::sharesPausingView() const {
    const auto cameraOf = [](const menuPause& menus) {
        return menus.playerCameraManager ? menus.playerCameraManager->getMainCamera() : nullptr;
    };
    const auto pauseOwner = pauseCalledFromGameManager ? findPauseOwner() : nullptr;
    const auto ownCamera = cameraOf(*this), pausingCamera = pauseOwner ? cameraOf(*pauseOwner) : nullptr;
    if (!ownCamera || !pausingCamera) return false;
    return pauseOwner->needsUnsplitScreen()
            || (pausingCamera->viewport.x == ownCamera->viewport.x && pausingCamera->viewport.y == ownCamera->viewport.y);
}

void menuPause::showPauseMenu() {
    const auto page = std::find_if(submeneInfoList.begin(), submeneInfoList.end(), [](const auto& p) { return p->menuOpened; });
    pageBehindPause = showsPauseScreenUnpaused && page != submeneInfoList.end() ? (*page)->Name : "";
    if (sharesPausingView()) return;
    if (pauseMenu) pauseMenu->setActive(true);
    const auto waitingPage = pauseCalledFromGameManager ? firstNamed(submeneInfoList, "Paused By Another") : nullptr;
    if (waitingPage) showPauseOwner();
    if (!lacksMainPage()) openOrClosePauseMenuByName(waitingPage ? waitingPage->Name : mainPauseMenuName, true);
}

void menuPause::hidePauseMenu() {
    if (pauseMenu) pauseMenu->setActive(false);
    disableMenuList();
    subMenuActive = false;
    endControlsEditing();
    if (!showsPauseScreenUnpaused || pageBehindPause.empty()) return;
    if (pauseMenu) pauseMenu->setActive(true);
    openOrClosePauseMenuByName(pageBehindPause, true);
}

static void closePage(menuPauseSettings::submenuInfo& page) {
    if (page.menuSceneObject) page.menuSceneObject->setActive(false);
    if (std::exchange(page.menuOpened, false) && page.useEventOnClose) page.eventOnClose();
}

void menuPause::disableMenuList() {
    for (const auto& page : std::vector(submeneInfoList)) closePage(*page);
}

void menuPause::openPauseMenuByName(const std::string& menuName) {
    if (openOrClosePauseMenuExternallyPaused) return;
    if (dead && !isPauseScreenShown()) return updateDeathMenu();  // he has answered no to leaving
    openOrClosePauseMenuByName(menuName, true);
}

void menuPause::closePauseMenuByName(const std::string& menuName) {
    if (!openOrClosePauseMenuExternallyPaused) openOrClosePauseMenuByName(menuName, false);
}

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
    updateScreenForMenus();
}
