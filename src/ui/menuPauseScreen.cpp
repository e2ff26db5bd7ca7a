// What lies over the game and what is shown of it; death, and other scenes.
#include "blocks/named.h"
#include "camera/playerCamera.h"
#include "character/locomotion/playerController.h"
#include "core/gameManager.h"
#include "core/playerComponentsManager.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "inventory/pickups/playerPickupIconManager.h"
#include "platform/graphics/material.h"
#include "platform/scene/eachOf.h"
#include "platform/scene/loading.h"
#include "platform/ui/canvas.h"
#include "platform/ui/uiButton.h"
#include "platform/ui/uiImage.h"
#include "platform/ui/uiLayout.h"
#include "platform/ui/uiRect.h"
#include "save/saveGameSystem.h"
#include "ui/menuPause.h"
#include "ui/targets/playerHealthBarManagementSystem.h"
#include "world/map/playerScreenObjectivesSystem.h"

// From black to the game, and back

void menuPause::setFadeOpacity(float opacity) {
    alpha.a = opacity;
    if (!blackBottomImage) return;
    blackBottomImage->setColor(alpha);
    blackBottomImage->object().setActive(opacity > 0);
}

void menuPause::updateScreenFade() {
    if (!fadeScreenActive) return;
    setFadeOpacity(fadeScreenSpeed > 0 ? alpha.a + getDeltaTime() / fadeScreenSpeed * fadeScreenDirection : fadeScreenTarget);
    if (fadeScreenTarget > 0 ? alpha.a >= 1 : alpha.a <= 0) fadeScreenActive = false;
}

void menuPause::activateFadePanelBackgroundIn() {
    setFadeOpacity(1);
    fadeScreenDirection = -1;
    fadeScreenTarget = 0;
    fadeScreenActive = true;
}

void menuPause::activateFadePanelBackgroundOut() {
    setFadeOpacity(0);
    if (blackBottomImage) blackBottomImage->object().setActive(true);
    fadeScreenDirection = fadeScreenTarget = 1;
    fadeScreenActive = true;
}

// The game out of focus, behind whatever menu is open

void menuPause::checkBlurSizeID() {
    if (blurSizeID < 0) blurSizeID = propertyKey("_Size");
}

void menuPause::changeBlurUIPanelValue(bool state, ref<transform> blurUIParent, bool useBlurUIPanel) {
    if (!blurPanelEnabled || !useBlurUIPanel || !blurUIPanel || !blurUIPanelParent) return;
    auto parent = state ? blurUIParent : blurUIPanelParent;
    while (parent && parent->object().get<uiLayout>()) parent = parent->parent();  // a layout would move it
    if (parent) {
        blurUIPanel->transform.setOutlivesParent(true);  // a menu may be gone before it is closed
        blurUIPanel->transform.setParent(parent, false);
        blurUIPanel->transform.setLocalScale(vector3::one);  // set free by a hidden menu, it has the screen's scale and place
        if (const auto rect = blurUIPanel->get<uiRect>()) rect->setAnchoredPosition({});
        blurUIPanel->transform.moveToFirst();
    }
    blurRoutine = fadeBlur(state);
}

routine menuPause::fadeBlur(bool state) {
    checkBlurSizeID();
    blurUIPanelActive = state;
    if (state) blurUIPanel->setActive(true);
    const float sizeTarget = state ? blurUIPanelValue : 0, alphaTarget = state ? blurUIPanelAlphaValue : 0;
    float size = blurUIPanelMaterial ? blurUIPanelMaterial->number(blurSizeID) : sizeTarget;
    float blurAlpha = blurUIPanelImage ? blurUIPanelImage->color().a * 255 : alphaTarget;
    const auto approach = [this](float from, float to, float speed) {
        return speed > 0 && gameTime().scale > 0 ? moveToward(from, to, getDeltaTime() * speed) : to;
    };
    while (size != sizeTarget || blurAlpha != alphaTarget) {
        size = approach(size, sizeTarget, blurUIPanelSpeed);
        blurAlpha = approach(blurAlpha, alphaTarget, blurUIPanelAlphaSpeed);
        if (blurUIPanelMaterial) blurUIPanelMaterial->setNumber(blurSizeID, size);
        if (blurUIPanelImage) blurUIPanelImage->setAlpha(blurAlpha / 255);
        co_await nextFrame();
    }
    if (!state) endBlur();
}

void menuPause::endBlur() {
    blurUIPanelActive = false;
    if (blurUIPanelMaterial) blurUIPanelMaterial->setNumber(blurSizeID, 0);
    if (blurUIPanel) blurUIPanel->setActive(false);
}

void menuPause::openPlayerMenuWithBlurPanel(ref<transform> blurUIParent) {
    if (playerControllerManager) playerControllerManager->setLastTimeMoved();
    if (useBlurUIPanelOnPlayerMenu) changeBlurUIPanelValue(playerMenuActive, blurUIParent, true);
}

// What is shown of the game. All of the HUD and its secondary part have things in common: those stay hidden until both are shown.

void menuPause::enableOrDisablePlayerHUD(bool state) {
    hudWanted = state;
    eventToEnableOrDisableAllPlayerHUD(state && !holders.isHeld(held::HUD));
    if (holders.isHeld(held::secondaryHUD)) eventToEnableOrDisableSecondaryPlayerHUD(false);
}

void menuPause::enableOrDisableSecondaryPlayerHUD(bool state) {
    secondaryHUDWanted = state;
    eventToEnableOrDisableSecondaryPlayerHUD(state && !holders.isHeld(held::secondaryHUD));
    if (holders.isHeld(held::HUD)) eventToEnableOrDisableAllPlayerHUD(false);
}

void menuPause::enableOrDisableDynamicElementsOnScreen(bool state) {
    dynamicElementsWanted = state;
    const bool shown = state && !holders.isHeld(held::HUD) && !holders.isHeld(held::dynamicElements);
    if (mainPlayerHealthBarManager) mainPlayerHealthBarManager->setHiddenByMenus(!shown);
    if (playerScreenObjectivesManager) playerScreenObjectivesManager->setHiddenByMenus(!shown);
    if (mainPlayerPickupIconManager) mainPlayerPickupIconManager->setHiddenByMenus(!shown);
    enableOrDisableDynamicUIElementsParent(shown);
    eventToEnableOrDisableDynamicElements(shown);
}

void menuPause::applyHold(held what) {
    const bool on = holders.isHeld(what);
    switch (what) {
    case held::HUD: enableOrDisablePlayerHUD(hudWanted); [[fallthrough]];
    case held::dynamicElements: enableOrDisableDynamicElementsOnScreen(dynamicElementsWanted); break;
    case held::secondaryHUD: enableOrDisableSecondaryPlayerHUD(secondaryHUDWanted); break;
    case held::touchZones: checkEnableOrDisableTouchZoneList(touchZonesWanted); break;
    case held::vehicleHUD: enableOrDisableVehicleHUD(playerControllerManager && playerControllerManager->isPlayerDriving()); break;
    case held::touchControls:
        enableOrDisableTouchControlsExternally(useTouchControls && !usingTouchControlsPreviously);
        break;  // an open menu hides them, too
    case held::pauseKey: pauseGameInputPaused = on; break;
    case held::menuCycling: changeBetweenIngameMenuPaused = on; break;
    case held::menuKeys: openOrClosePlayerOpenMenuByNamePaused = on; break;
    case held::pages: openOrClosePauseMenuExternallyPaused = on; break;
    case held::device: usingDevice = on; break;
    case held::subMenu:
        usingSubMenu = on;
        if (playerControllerManager) playerControllerManager->setUsingSubMenuState(on);
        break;
    default: break;
    }
}

void menuPause::applyIfChanged(held what) {
    const bool on = holders.isHeld(what);
    if (std::exchange(appliedHolds[static_cast<std::size_t>(what)], on) != on) applyHold(what);
}

void menuPause::applyAllHolds() {
    for (int i = 0; i < static_cast<int>(held::count); ++i) applyIfChanged(static_cast<held>(i));
}

void menuPause::hold(held what, ref<component> by) {
    holders.hold(what, by);
    applyIfChanged(what);
}

void menuPause::hold(std::initializer_list<held> list, ref<component> by, bool state) {
    for (const held what : list) state ? hold(what, by) : letGo(what, by);
}

void menuPause::letGo(held what, ref<component> by) {
    holders.letGo(what, by);
    applyIfChanged(what);
}

/// Applied even if the hold is unchanged: it also ends what data has set at the start.
void menuPause::setOwnHold(held what, bool state) {
    hold({what}, this, state);
    applyHold(what);
}

void menuPause::letGoAll(ref<component> by) {
    for (int i = 0; i < static_cast<int>(held::count); ++i) letGo(static_cast<held>(i), by);
}

void menuPause::pauseOrResumeShowHealthSliders(bool state) {
    if (mainPlayerHealthBarManager) mainPlayerHealthBarManager->pauseOrResumeShowHealthSliders(state);
}

void menuPause::pauseOrResumeShowObjectives(bool state) {
    if (playerScreenObjectivesManager) playerScreenObjectivesManager->pauseOrResumeShowObjectives(state);
}

void menuPause::pauseOrResumeShowIcons(bool state) {
    if (mainPlayerPickupIconManager) mainPlayerPickupIconManager->pauseOrResumeShowIcons(state);
}

void menuPause::enableOrDisableDynamicUIElementsParent(bool state) {
    if (dynamicUIElementsParent) dynamicUIElementsParent->setActive(state);
}

vector2 menuPause::getMainCanvasSizeDelta() const { return mainCanvas ? mainCanvas->size() : vector2(); }

bool menuPause::isUsingScreenSpaceCamera() const { return mainCanvas && mainCanvas->isDrawnByCamera(); }

void menuPause::addNewCanvasToList(ref<canvas> newCanvas) {
    if (newCanvas) canvasInfoList.push_back(std::make_shared<canvasInfo>(canvasInfo{newCanvas->object().name, newCanvas, newCanvas}));
}

void menuPause::setCanvasInfo(bool creatingCharactersOnEditor) {
    if (mainCanvas && playerCameraManager)
        playerCameraManager->setCanvasInfo(mainCanvas->size(), isUsingScreenSpaceCamera(), creatingCharactersOnEditor);
}

// Death, and other scenes

void menuPause::death() {
    dead = true;
    updateDeathMenu();
    updateMenuHolds();
}

void menuPause::getUp() {
    if (!std::exchange(dead, false)) return;
    updateDeathMenu();
    updateMenuHolds();
    if (mainGameManager && findPauseOwner()) mainGameManager->setCharactersManagerPauseState(true);  // it left out the dead
}

/// Shown to the dead, hidden from the living. A question that the pause menu still asks is closed.
void menuPause::updateDeathMenu() {
    if (!isPauseScreenShown()) hidePauseMenu();
    if (dieMenu) dieMenu->setActive(dead && activateDeathMenuWhenPlayeDies && !usedByAI);
}

void menuPause::leaveAfterDeath(const std::string& menuName) {
    const auto page = firstNamed(submeneInfoList, menuName);
    const auto yesButton = page && page->menuSceneObject ? page->menuSceneObject->transform.find("entries/yes") : ref<transform>();
    if (!yesButton) return;
    const bool endsOthersGame = anyOf<menuPause>([](const menuPause& menus) {
        return !menus.usedByAI && menus.playerControllerManager && !menus.playerControllerManager->checkIfPlayerDeadFromHealthComponent();
    });
    if (!endsOthersGame) return yesButton->object().get<uiButton>()->click();
    if (dieMenu) dieMenu->setActive(false);
    if (pauseMenu) pauseMenu->setActive(true);
    openOrClosePauseMenuByName(menuName, true);
}

/// A dead character that the game leads asks nothing; its menu is there again for the player who comes back to it.
void menuPause::setUsedByAIState(bool state) {
    if (state) {
        closeAllIngameMenus();
        leavePause();
    }
    usedByAI = state;
    if (mainGameManager) useTouchControls = mainGameManager->isUsingTouchControls();
    // or they cover those of his present character
    for (const auto& info : canvasInfoList)
        if (info->mainCanvas) info->mainCanvas->setEnabled(!usedByAI);
    updateDeathMenu();
    updateMenuHolds();
}

/// A scene that began from a saved game does so again.
void menuPause::restart() {
    if (gamePaused) pause();
    if (mainGameManager) mainGameManager->handOffPlayerCount();
    const auto saves =
            playerControllerManager ? partOf(&playerControllerManager->object(), &playerComponentsManager::mainSaveGameSystem) : nullptr;
    if (!saves || !saves->loadSceneAgain()) loadScene(currentSceneIndex());
}

/// First revives the dead and gets everybody up, since nobody is saved lying down. False: saving failed, and a message says why;
/// whoever tries again while it is shown leaves anyway.
static bool prepareToLeave(const menuPause& menu) {
    if (!menu.saveGameAutomaticallyOnReturnToHome || !menu.mainGameManager) return true;
    for (const auto& menus : world().all<menuPause>()) {
        const auto ragdoll = menus->playerControllerManager
                ? partOf(&menus->playerControllerManager->object(), &playerComponentsManager::mainRagdollActivator)
                : nullptr;
        if (!ragdoll) continue;
        if (ragdoll->playerState == ragdollActivator::healthState::dead) menus->goOn();
        ragdoll->quickGetUp();
    }
    const auto isMessageShown = [] {
        return anyOf<saveGameSystem>([](const saveGameSystem& saves) {
            return saves.messagePanel && saves.messagePanel->isActiveInScene();
        });
    };
    const bool wasMessageShown = isMessageShown();
    menu.mainGameManager->saveGameWhenReturningHomeMenu();
    return wasMessageShown || !isMessageShown();
}

void menuPause::confirmGoToHomeMenu() {
    if (prepareToLeave(*this)) loadScene(sceneNumberForHomeMenu);
}

void menuPause::confirmExit() {
    if (prepareToLeave(*this)) quitGame();
}

int menuPause::getCurrentActiveScene() const { return currentSceneIndex(); }

bool menuPause::isLoadGameEnabled() const { return mainGameManager && mainGameManager->isLoadGameEnabled(); }

void menuPause::saveGameInfoFromEditor(const std::string& saveInfoName) {
    if (mainGameManager) mainGameManager->saveGameInfoFromEditor(saveInfoName);
}
