#include "world/tutorials/playerTutorialSystem.h"
#include "blocks/assignMissing.h"
#include "blocks/screenParts.h"
#include "blocks/timeScale.h"
#include "character/locomotion/playerController.h"
#include "core/playerComponentsManager.h"
#include "devices/core/usingDevicesSystem.h"
#include "input/playerInputManager.h"
#include "platform/audio/soundSource.h"
#include "platform/ui/uiRawImage.h"
#include "platform/video/videoPlayer.h"
#include "ui/menuPause.h"

bool playerTutorialSystem::isGamePaused() const { return pauseManager && pauseManager->gamePaused; }

void playerTutorialSystem::getTutorialUISystem() {
    assignMissingFromScene(mainTutorialUISystem);
    mainTutorialUISystemFound = bool(mainTutorialUISystem);
}

void playerTutorialSystem::instantiateTutorialPanelTemplate() {
    if (mainTutorialUISystem) return logInformation("Tutorial Panel is already on the scene");
    if (!tutorialPanelTemplate) return;
    const ref<sceneObject> panel = world().copy(tutorialPanelTemplate, vector3::zero);
    panel->name = tutorialPanelTemplate->name;
    if (const auto uiSystem = panel->getBelow<tutorialUISystem>(true)) uiSystem->searchPlayerTutorialSystem();
}

// Asked for

void playerTutorialSystem::activateTutorialByName(const std::string& tutorialName) {
    if ((!tutorialsEnabled && !isGamePaused()) || !object().isActiveInScene()) return;
    getTutorialUISystem();
    if (!mainTutorialUISystemFound && instantiateTutorialPanelIfNotFound) {
        instantiateTutorialPanelTemplate();
        getTutorialUISystem();
    }
    if (!mainTutorialUISystem) return logInformation("WARNING: No tutorial UI system found, make sure to drop it on the scene");
    const auto& all = mainTutorialUISystem->getTutorialInfoList();
    const auto found = std::ranges::find_if(all, [&](const auto& tutorial) { return tutorial->Name == tutorialName; });
    if (found == all.end())
        return logInformation("WARNING: no tutorial was found with the name " + tutorialName
                + ", check if the name is properly configured in the event and in the player tutorial system inspector");
    const auto tutorial = *found;
    if (tutorial->playTutorialOnlyOnce && tutorial->tutorialPlayed && !isGamePaused() && !activatingTutorialByNameFromEditorState) return;
    // They share one place on the screen.
    for (const auto& tutorialSystem : world().all<playerTutorialSystem>()) tutorialSystem->closeTutorial();
    tutorialsPanel = mainTutorialUISystem->getTutorialsPanel();
    videoAudioSource = mainTutorialUISystem->getVideoAudioSource();
    tutorialInfoList = all;
    currentTutorialInfo = tutorial;
    currentTutorialIndex = static_cast<int>(found - all.begin());
    currentTutorialPanelIndex = 0;
    checkOpenOrCloseTutorial(true);
}

void playerTutorialSystem::checkOpenOrCloseTutorial(bool state) {
    openTutorialRoutine.stop();
    if (!state || isGamePaused()) return openOrCloseTutorial(state);
    const float delay = currentTutorialInfo->openTutorialDelay;  // read first: without a lesson it throws, and the keys would stay blocked
    setInputPaused(true);
    openTutorialRoutine = openLater(delay);
}

routine playerTutorialSystem::openLater(float delay) {
    if (delay > 0) co_await seconds(delay);
    openOrCloseTutorial(true);
}

// Opened and closed

void playerTutorialSystem::setInputPaused(bool state) {
    const auto inputManager = partOf(&object(), &playerComponentsManager::mainPlayerInputManager);
    if (inputManager) inputManager->hold(playerInputManager::held::inputPaused, this, state);
}

void playerTutorialSystem::borrowUnlessDriving() {
    const bool drives = playerControllerManager && playerControllerManager->isPlayerDriving();
    borrowed.setPlayer(&object());
    if (!drives)
        borrowed.borrow({.freezesPlayer = true, .showsCursor = currentTutorialInfo->unlockCursorOnTutorialActive, .countsAsMenu = true},
                this);
}

/// -1: none.
static void showPage(const tutorialInfo& tutorial, int index) {
    for (int i = 0; i < static_cast<int>(tutorial.tutorialPanelList.size()); ++i)
        setActiveIfPresent(tutorial.tutorialPanelList[i]->panelSceneObject, i == index);
}

void playerTutorialSystem::openOrCloseTutorial(bool opened) {
    if (opened == tutorialOpened || !currentTutorialInfo) return;
    const auto tutorial = currentTutorialInfo;
    tutorialOpened = opened;
    if (opened) {
        lastTimeKeyPressed = 0, isPageTurnPending = false;
        lastTimeTutorialOpened = gameTime().realTime;
        openedInPause = isGamePaused();
        getValidKeyCodes();
        setActiveIfPresent(tutorial->panelSceneObject, true);
        showPage(*tutorial, 0);
        tutorial->currentVideoIndex = 0;
        if (tutorial->containsVideo) playTutorialVideo(tutorial);
        if (!openedInPause) borrowUnlessDriving();
        resumeRoutine.stop();
        setInputPaused(true);
    } else {
        letGoTimeScale(this);  // first, or the keys wait for ever
        borrowed.release();
        resumePlayerInput();
        if (isGamePaused()) pauseManager->resetPauseMenuBlurPanel();
    }
    if (pauseManager) pauseManager->changeBlurUIPanelValue(opened, tutorialsPanel, true);
    if (!opened) return;
    const bool isFromMenu = std::exchange(activatingTutorialByNameFromEditorState, false);
    if (openedInPause) return;
    if (!isFromMenu) tutorial->tutorialPlayed = true;
    if (tutorial->useSoundOnTutorialOpen && mainAudioSource && tutorial->soundOnTutorialOpen)
        mainAudioSource->playOnce(tutorial->soundOnTutorialOpen);
    if (tutorial->setCustomTimeScale) holdTimeScale(tutorial->customTimeScale, this);
}

/// A moment later, so that the key which closed it does nothing else.
void playerTutorialSystem::resumePlayerInput() {
    resumeRoutine.stop();
    if (gameTime().scale == 0 || !object().isActiveInScene()) setInputPaused(false);
    else resumeRoutine = resumeInputLater();
}

routine playerTutorialSystem::resumeInputLater() {
    co_await seconds(0.5);
    setInputPaused(tutorialOpened || openTutorialRoutine.running());
}

void playerTutorialSystem::closeTutorial() {
    const bool wasPending = openTutorialRoutine.running();
    openTutorialRoutine.stop();
    if (!tutorialOpened) {
        if (wasPending) resumePlayerInput();
        return;
    }
    const auto tutorial = currentTutorialInfo;
    if (tutorial->containsVideo) stopTutorialVideoRoutine();
    tutorial->currentVideoIndex = 0;
    showPage(*tutorial, -1);
    setActiveIfPresent(tutorial->panelSceneObject, false);
    openOrCloseTutorial(false);
}

void playerTutorialSystem::switchedOff() {
    closeTutorial();
    if (!resumeRoutine.running()) return;
    resumeRoutine.stop();  // his keys still rest
    setInputPaused(false);
}

void playerTutorialSystem::setUsedByAIState(bool state) {
    if (state) return closeTutorial();
    getTutorialUISystem();
    if (mainTutorialUISystem) mainTutorialUISystem->mainPlayerTutorialSystem = this;  // its menu shows him lessons
}

void playerTutorialSystem::resetAllTutorials() {
    for (const auto& tutorial : tutorialInfoList) {
        setActiveIfPresent(tutorial->panelSceneObject, false);
        showPage(*tutorial, 0);
    }
}

// Pages

void playerTutorialSystem::getValidKeyCodes() {
    if (!std::exchange(validKeyCodesStored, true)) validKeyCodes = allKeys();
}

/// Of two players one has the keyboard, and each other one his gamepad.
bool playerTutorialSystem::isOwnKey(keyCode key) const {
    if (world().all<playerTutorialSystem>().size() < 2 || !borrowed.input) return true;
    if (key < keyCode::Joystick1Button0) return !borrowed.input->showsGamepadButtons();
    return !borrowed.input->useOnlyKeyboard && key >= gamepadButton(borrowed.input->getPlayerID(), 0)
            && key < gamepadButton(borrowed.input->getPlayerID() + 1, 0);
}

/// Also if nothing else turns the page: nobody gets stuck.
bool playerTutorialSystem::acceptsAnyKey() const {
    const tutorialInfo& tutorial = *currentTutorialInfo;
    const bool videoTurnsPage = tutorial.containsVideo && tutorial.setNextPanelWhenVideoEnds
            && tutorial.currentVideoIndex < static_cast<int>(tutorial.videoInfoList.size());
    const bool cursorTurnsPage = tutorial.unlockCursorOnTutorialActive && borrowed.isBorrowed();
    const bool keyTurnsPage = tutorial.useActionButtonToMoveThroughTutorial && !isTouchPlatform(),
               hasOtherWay = videoTurnsPage || cursorTurnsPage || keyTurnsPage;
    return tutorial.pressAnyButtonToNextTutorial || isGamePaused() || !hasOtherWay;
}

bool playerTutorialSystem::isAnyKeyPressed() const {
    return std::ranges::any_of(touches(), [](const touchRecord& touch) { return touch.phase == touchPhase::Began; })
            || std::ranges::any_of(validKeyCodes, [&](keyCode key) { return keyWentDown(key) && isOwnKey(key); });
}

/// His keys rest meanwhile, so this one is asked for here.
bool playerTutorialSystem::isUseKeyPressed() const {
    const auto devicesSystem = partOf(&object(), &playerComponentsManager::mainUsingDevicesSystem);
    const auto& playerInput = borrowed.input;
    if (!devicesSystem || !playerInput || !playerInput->input) return false;
    for (const auto& group : playerInput->multiAxesList)
        for (const auto& action : group->axes)
            if (action->Name == devicesSystem->useDevicesActionName
                    && playerInput->input->checkPlayerInputButtonFromMultiAxesList(group->multiAxesStringIndex, action->axesStringIndex,
                            inputManager::buttonType::getKeyDown, playerInput->playerID, true, playerInput->useOnlyKeyboard))
                return true;
    return false;
}

void playerTutorialSystem::updateTutorialOpenedState() {
    const auto tutorial = currentTutorialInfo;
    const double realTime = gameTime().realTime;
    const bool anyKeyTurnsPage = acceptsAnyKey();
    if (!anyKeyTurnsPage && !tutorial->useActionButtonToMoveThroughTutorial) return;
    if (realTime <= lastTimeTutorialOpened) return;  // the key that has opened it
    if (!isGamePaused() && !tutorial->setCustomTimeScale && realTime - lastTimeTutorialOpened <= tutorial->timeToEnableKeys) return;
    if (realTime - lastTimeKeyPressed < minTimeToPressKey) return;
    const bool isPressed = !isPageTurnPending && (anyKeyTurnsPage ? isAnyKeyPressed() : isUseKeyPressed());
    // a frame later: what a gamepad's pointer clicks then is this page, not a button below it
    if (!std::exchange(isPageTurnPending, isPressed)) return;
    lastTimeKeyPressed = realTime;
    setNextPanelOnTutorial();
}

void playerTutorialSystem::setNextPanelOnTutorial() {
    if (!tutorialOpened) return;
    const auto tutorial = currentTutorialInfo;
    if (currentTutorialPanelIndex + 1 >= static_cast<int>(tutorial->tutorialPanelList.size())) return closeTutorial();
    showPage(*tutorial, ++currentTutorialPanelIndex);
    if (!tutorial->containsVideo) return;
    tutorial->currentVideoIndex = currentTutorialPanelIndex;  // he may have turned back
    playTutorialVideo(tutorial);
}

void playerTutorialSystem::setPreviousPanelOnTutorial() {
    if (!tutorialOpened) return;
    currentTutorialPanelIndex = std::max(currentTutorialPanelIndex - 1, 0);
    showPage(*currentTutorialInfo, currentTutorialPanelIndex);
}

// Videos

void playerTutorialSystem::playTutorialVideo(shared<tutorialInfo> newTutorialInfo) {
    stopTutorialVideoRoutine();
    currentTutorialVideoRoutine = runVideoPage(newTutorialInfo);
}

static ref<videoPlayer> findVideoPlayer(const ref<tutorialUISystem>& from) {
    const ref<transform> panel = from ? from->getMainVideoPlayerPanel() : nullptr;
    return panel ? panel->object().get<videoPlayer>() : nullptr;
}

void playerTutorialSystem::stopTutorialVideoRoutine() {
    currentTutorialVideoRoutine.stop();
    if (const auto tutorialVideo = findVideoPlayer(mainTutorialUISystem)) tutorialVideo->stop();
}

routine playerTutorialSystem::runVideoPage(shared<tutorialInfo> tutorial) {
    if (tutorial->currentVideoIndex >= static_cast<int>(tutorial->videoInfoList.size())) co_return;
    const auto info = tutorial->videoInfoList[tutorial->currentVideoIndex];
    const auto tutorialVideo = findVideoPlayer(mainTutorialUISystem);
    if (tutorialVideo) {
        tutorialVideo->clip = info->videoFile;
        tutorialVideo->sound = info->useVideoAudio ? videoAudioSource : ref<soundSource>();
        tutorialVideo->loop = info->loopVideo && !tutorial->setNextPanelWhenVideoEnds;  // or the page would never turn
        if (videoAudioSource) videoAudioSource->setVolume(info->useVideoAudio ? info->videoAudioVolume : 0);
        tutorialVideo->play();
        while (tutorialVideo && tutorialVideo->isPlaying()) {
            if (info->videoRawImage && tutorialVideo->picture() && !(info->videoRawImage->texture() == tutorialVideo->picture()))
                info->videoRawImage->setTexture(tutorialVideo->picture());
            co_await nextFrame();
        }
    } else co_await nextFrame();
    if (tutorial->setNextPanelWhenVideoEnds) setNextPanelOnTutorial();
}

// The lessons of a scene

void tutorialUISystem::activateTutorialByName(const std::string& tutorialName) {
    if (!mainPlayerTutorialSystem) searchPlayerTutorialSystem();
    if (!mainPlayerTutorialSystem) return;
    mainPlayerTutorialSystem->activatingTutorialByNameFromEditor();
    mainPlayerTutorialSystem->activateTutorialByName(tutorialName);
}

void tutorialUISystem::searchPlayerTutorialSystem() {
    assignMissingFromScene(mainPlayerTutorialSystem);
    if (mainPlayerTutorialSystem) mainPlayerTutorialSystem->setTutorialUISystem(this);
}

void tutorialActivatorSystem::activateTutorial(ref<sceneObject> newPlayer) {
    const auto controller = partOf(newPlayer, &playerComponentsManager::mainPlayerController);
    if (!tutorialEnabled || (controller && controller->isCharacterUsedByAI())) return;  // nobody would read it
    const auto ownSystem = partOf(newPlayer, &playerComponentsManager::mainPlayerTutorialSystem);
    const auto tutorialSystem = ownSystem ? ownSystem : world().first<playerTutorialSystem>();
    if (!tutorialSystem)
        return logInformation(
                "WARNING: no tutorial system has been found in the scene, make sure to drop the tutorial system template into it");
    tutorialSystem->activateTutorialByName(extraString.empty() ? tutorialName : tutorialName + " " + extraString);
}
