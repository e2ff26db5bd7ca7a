#include "world/tutorials/playerTutorialSystem.h"
#include "blocks/fill.h"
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

bool playerTutorialSystem::isPaused() const { return pauseManager && pauseManager->gamePaused; }
void playerTutorialSystem::getTutorialUISystem() {
    fillFromScene(mainTutorialUISystem);
    mainTutorialUISystemFound = bool(mainTutorialUISystem);
}
void playerTutorialSystem::instantiateTutorialPanelTemplate() {
    if (mainTutorialUISystem) return logInformation("Tutorial Panel is already on the scene");
    if (!tutorialPanelTemplate) return;
    const ref<sceneObject> made = world().copy(tutorialPanelTemplate, vector3::zero);
    made->name = tutorialPanelTemplate->name;
    if (const auto its = made->getBelow<tutorialUISystem>(true)) its->searchPlayerTutorialSystem();
}

// Asked for

void playerTutorialSystem::activateTutorialByName(const std::string& tutorialName) {
    if ((!tutorialsEnabled && !isPaused()) || !object().isActiveInScene()) return;
    getTutorialUISystem();
    if (!mainTutorialUISystemFound && instantiateTutorialPanelIfNotFound) {
        instantiateTutorialPanelTemplate();
        getTutorialUISystem();
    }
    if (!mainTutorialUISystem) return logInformation("WARNING: No tutorial UI system found, make sure to drop it on the scene");
    const auto& all = mainTutorialUISystem->getTutorialInfoList();
    const auto found = std::ranges::find_if(all, [&](const auto& its) { return its->Name == tutorialName; });
    if (found == all.end())
        return logInformation("WARNING: no tutorial was found with the name " + tutorialName
            + ", check if the name is properly configured in the event and in the player tutorial system inspector");
    const auto its = *found;
    if (its->playTutorialOnlyOnce && its->tutorialPlayed && !isPaused() && !activatingTutorialByNameFromEditorState) return;
    // They share one place on the screen.
    for (const auto& player : world().all<playerTutorialSystem>()) player->closeTutorial();
    tutorialsPanel = mainTutorialUISystem->getTutorialsPanel();
    videoAudioSource = mainTutorialUISystem->getVideoAudioSource();
    tutorialInfoList = all;
    currentTutorialInfo = its;
    currentTutorialIndex = static_cast<int>(found - all.begin());
    currentTutorialPanelIndex = 0;
    checkOpenOrCloseTutorial(true);
}
void playerTutorialSystem::checkOpenOrCloseTutorial(bool state) {
    openTutorialRoutine.stop();
    if (!state || isPaused()) return openOrCloseTutorial(state);
    const float delay = currentTutorialInfo->openTutorialDelay;        // first, or without a lesson his keys would rest for ever
    pauseInput(true);
    openTutorialRoutine = openLater(delay);
}
routine playerTutorialSystem::openLater(float delay) {
    if (delay > 0) co_await seconds(delay);
    openOrCloseTutorial(true);
}

// Opened and closed

void playerTutorialSystem::pauseInput(bool state) {
    const auto keys = partOf(&object(), &playerComponentsManager::mainPlayerInputManager);
    if (keys) keys->hold(playerInputManager::held::inputPaused, this, state);
}
void playerTutorialSystem::takePlayer() {
    const bool drives = playerControllerManager && playerControllerManager->isPlayerDriving();
    whole.know(&object());
    if (!drives) whole.take({.stands = true, .cursor = currentTutorialInfo->unlockCursorOnTutorialActive, .isMenu = true}, this);
}
/// Or none, -1.
static void showPage(const tutorialInfo& its, int place) {
    for (int i = 0; i < static_cast<int>(its.tutorialPanelList.size()); ++i) show(its.tutorialPanelList[i]->panelSceneObject, i == place);
}
void playerTutorialSystem::openOrCloseTutorial(bool opened) {
    if (opened == tutorialOpened || !currentTutorialInfo) return;
    const auto its = currentTutorialInfo;
    tutorialOpened = opened;
    if (opened) {
        lastTimeKeyPressed = 0, keyCounts = false;
        lastTimeTutorialOpened = gameTime().realTime;
        openedInPause = isPaused();
        getValidKeyCodes();
        show(its->panelSceneObject, true);
        showPage(*its, 0);
        its->currentVideoIndex = 0;
        if (its->containsVideo) playTutorialVideo(its);
        if (!openedInPause) takePlayer();
        resumeRoutine.stop();
        pauseInput(true);
    } else {
        letTimeGo(this);                       // first, or the keys wait for ever
        whole.giveBack();
        resumePlayerInput();
        if (isPaused()) pauseManager->resetPauseMenuBlurPanel();
    }
    if (pauseManager) pauseManager->changeBlurUIPanelValue(opened, tutorialsPanel, true);
    if (!opened) return;
    const bool isLookedUp = std::exchange(activatingTutorialByNameFromEditorState, false);
    if (openedInPause) return;
    if (!isLookedUp) its->tutorialPlayed = true;
    if (its->useSoundOnTutorialOpen && mainAudioSource && its->soundOnTutorialOpen) mainAudioSource->playOnce(its->soundOnTutorialOpen);
    if (its->setCustomTimeScale) holdTime(its->customTimeScale, this);
}
/// A moment later, so that the key which closed it does nothing else.
void playerTutorialSystem::resumePlayerInput() {
    resumeRoutine.stop();
    if (gameTime().scale == 0 || !object().isActiveInScene()) pauseInput(false);
    else resumeRoutine = resumeLater();
}
routine playerTutorialSystem::resumeLater() {
    co_await seconds(0.5);
    pauseInput(tutorialOpened || openTutorialRoutine.running());
}
void playerTutorialSystem::closeTutorial() {
    const bool wasComing = openTutorialRoutine.running();
    openTutorialRoutine.stop();
    if (!tutorialOpened) {
        if (wasComing) resumePlayerInput();
        return;
    }
    const auto its = currentTutorialInfo;
    if (its->containsVideo) stopTutorialVideoRoutine();
    its->currentVideoIndex = 0;
    showPage(*its, -1);
    show(its->panelSceneObject, false);
    openOrCloseTutorial(false);
}
void playerTutorialSystem::switchedOff() {
    closeTutorial();
    if (!resumeRoutine.running()) return;
    resumeRoutine.stop();                      // one had just closed it
    pauseInput(false);
}
void playerTutorialSystem::setUsedByAIState(bool state) {
    if (state) return closeTutorial();
    getTutorialUISystem();
    if (mainTutorialUISystem) mainTutorialUISystem->mainPlayerTutorialSystem = this;   // their menu opens them for him
}
void playerTutorialSystem::resetAllTutorials() {
    for (const auto& its : tutorialInfoList) {
        show(its->panelSceneObject, false);
        showPage(*its, 0);
    }
}

// Pages

void playerTutorialSystem::getValidKeyCodes() { if (!std::exchange(validKeyCodesStored, true)) validKeyCodes = allKeys(); }
/// Of two players one has the keyboard, and each other one his gamepad.
bool playerTutorialSystem::isHis(keyCode key) const {
    if (world().all<playerTutorialSystem>().size() < 2 || !whole.keys) return true;
    if (key < keyCode::Joystick1Button0) return !whole.keys->isPlayedByGamepad();
    return !whole.keys->useOnlyKeyboard && key >= gamepadButton(whole.keys->getPlayerID(), 0) && key < gamepadButton(whole.keys->getPlayerID() + 1, 0);
}
/// Also a page that nothing else turns: nobody is kept for good.
bool playerTutorialSystem::anyKeyTurns() const {
    const tutorialInfo& its = *currentTutorialInfo;
    const bool byFilm = its.containsVideo && its.setNextPanelWhenVideoEnds && its.currentVideoIndex < static_cast<int>(its.videoInfoList.size());
    const bool byCursor = its.unlockCursorOnTutorialActive && whole.isTaken();
    const bool byKey = its.useActionButtonToMoveThroughTutorial && !isTouchPlatform(), goesOnOtherwise = byFilm || byCursor || byKey;
    return its.pressAnyButtonToNextTutorial || isPaused() || !goesOnOtherwise;
}
bool playerTutorialSystem::pressesAnyKey() const {
    return std::ranges::any_of(touches(), [](const touchRecord& touch) { return touch.phase == touchPhase::Began; }) ||
           std::ranges::any_of(validKeyCodes, [&](keyCode key) { return keyWentDown(key) && isHis(key); });
}
/// His keys rest meanwhile, so this one is asked for here.
bool playerTutorialSystem::pressesUse() const {
    const auto hands = partOf(&object(), &playerComponentsManager::mainUsingDevicesSystem);
    const auto& keys = whole.keys;
    if (!hands || !keys || !keys->input) return false;
    for (const auto& group : keys->multiAxesList) for (const auto& asked : group->axes)
        if (asked->Name == hands->useDevicesActionName && keys->input->checkPlayerInputButtonFromMultiAxesList(group->multiAxesStringIndex,
            asked->axesStringIndex, inputManager::buttonType::getKeyDown, keys->playerID, true, keys->useOnlyKeyboard))
            return true;
    return false;
}
void playerTutorialSystem::updateTutorialOpenedState() {
    const auto its = currentTutorialInfo;
    const double real = gameTime().realTime;
    const bool byAny = anyKeyTurns();
    if (!byAny && !its->useActionButtonToMoveThroughTutorial) return;
    if (real <= lastTimeTutorialOpened) return;            // the key that has opened it
    if (!isPaused() && !its->setCustomTimeScale && real - lastTimeTutorialOpened <= its->timeToEnableKeys) return;
    if (real - lastTimeKeyPressed < minTimeToPressKey) return;
    const bool isPressed = !keyCounts && (byAny ? pressesAnyKey() : pressesUse());
    if (!std::exchange(keyCounts, isPressed)) return;      // a frame later: what a gamepad's pointer clicks then is this page, not a button below it
    lastTimeKeyPressed = real;
    setNextPanelOnTutorial();
}
void playerTutorialSystem::setNextPanelOnTutorial() {
    if (!tutorialOpened) return;
    const auto its = currentTutorialInfo;
    if (currentTutorialPanelIndex + 1 >= static_cast<int>(its->tutorialPanelList.size())) return closeTutorial();
    showPage(*its, ++currentTutorialPanelIndex);
    if (!its->containsVideo) return;
    its->currentVideoIndex = currentTutorialPanelIndex;    // he may have turned back
    playTutorialVideo(its);
}
void playerTutorialSystem::setPreviousPanelOnTutorial() {
    if (!tutorialOpened) return;
    currentTutorialPanelIndex = std::max(currentTutorialPanelIndex - 1, 0);
    showPage(*currentTutorialInfo, currentTutorialPanelIndex);
}

// Films

void playerTutorialSystem::playTutorialVideo(shared<tutorialInfo> newTutorialInfo) {
    stopTutorialVideoRoutine();
    currentTutorialVideoRoutine = playVideo(newTutorialInfo);
}
static ref<videoPlayer> filmPlayer(const ref<tutorialUISystem>& from) {
    const ref<transform> panel = from ? from->getMainVideoPlayerPanel() : nullptr;
    return panel ? panel->object().get<videoPlayer>() : nullptr;
}
void playerTutorialSystem::stopTutorialVideoRoutine() {
    currentTutorialVideoRoutine.stop();
    if (const auto film = filmPlayer(mainTutorialUISystem)) film->stop();
}
routine playerTutorialSystem::playVideo(shared<tutorialInfo> its) {
    if (its->currentVideoIndex >= static_cast<int>(its->videoInfoList.size())) co_return;
    const auto film = its->videoInfoList[its->currentVideoIndex];
    const auto player = filmPlayer(mainTutorialUISystem);
    if (player) {
        player->clip = film->videoFile;
        player->sound = film->useVideoAudio ? videoAudioSource : ref<soundSource>();
        player->loop = film->loopVideo && !its->setNextPanelWhenVideoEnds;         // or the page would never turn
        if (videoAudioSource) videoAudioSource->setVolume(film->useVideoAudio ? film->videoAudioVolume : 0);
        player->play();
        while (player && player->isPlaying()) {
            if (film->videoRawImage && player->picture() && !(film->videoRawImage->texture() == player->picture())) film->videoRawImage->setTexture(player->picture());
            co_await nextFrame();
        }
    } else co_await nextFrame();
    if (its->setNextPanelWhenVideoEnds) setNextPanelOnTutorial();
}

// The lessons of a scene

void tutorialUISystem::activateTutorialByName(const std::string& tutorialName) {
    if (!mainPlayerTutorialSystem) searchPlayerTutorialSystem();
    if (!mainPlayerTutorialSystem) return;
    mainPlayerTutorialSystem->activatingTutorialByNameFromEditor();
    mainPlayerTutorialSystem->activateTutorialByName(tutorialName);
}
void tutorialUISystem::searchPlayerTutorialSystem() {
    fillFromScene(mainPlayerTutorialSystem);
    if (mainPlayerTutorialSystem) mainPlayerTutorialSystem->setTutorialUISystem(this);
}
void tutorialActivatorSystem::activateTutorial(ref<sceneObject> newPlayer) {
    const auto body = partOf(newPlayer, &playerComponentsManager::mainPlayerController);
    if (!tutorialEnabled || (body && body->isCharacterUsedByAI())) return;             // nobody would read it
    const auto his = partOf(newPlayer, &playerComponentsManager::mainPlayerTutorialSystem);
    const auto who = his ? his : world().first<playerTutorialSystem>();
    if (!who) return logInformation("WARNING: no tutorial system has been found in the scene, make sure to drop the tutorial system template into it");
    who->activateTutorialByName(extraString.empty() ? tutorialName : tutorialName + " " + extraString);
}
