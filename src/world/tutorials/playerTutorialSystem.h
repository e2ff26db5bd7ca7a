#pragma once
#include "core/borrowedPlayer.h"
#include "platform/input/devices.h"
#include "platform/reflection/liveFlag.h"
#include "world/tutorials/tutorialUISystem.h"

/// Shows lessons to a player: he stands still, time may too, and a key, a button or the end of a film turns the page.
class playerTutorialSystem : public component {
public:
    bool tutorialsEnabled = false;   ///< In a pause they open anyway.
    float minTimeToPressKey = 0.4f;  ///< Real seconds between two pages.
    int currentTutorialIndex = 0, currentTutorialPanelIndex = 0;
    liveFlag tutorialOpened;
    bool instantiateTutorialPanelIfNotFound = false;
    bool mainTutorialUISystemFound = false;
    ref<sceneObject> tutorialPanelTemplate;
    ref<playerController> playerControllerManager;
    ref<menuPause> pauseManager;
    ref<soundSource> mainAudioSource;
    ref<tutorialUISystem> mainTutorialUISystem;
    shared<tutorialInfo> currentTutorialInfo;
    std::vector<keyCode> validKeyCodes;
    bool activatingTutorialByNameFromEditorState = false;  ///< The next one is opened from a menu.
    ref<transform> tutorialsPanel;
    ref<soundSource> videoAudioSource;
    std::vector<shared<tutorialInfo>> tutorialInfoList;
    bool validKeyCodesStored = false;

    void activateTutorialByName(const std::string& tutorialName);

    void activatingTutorialByNameFromEditor() { activatingTutorialByNameFromEditorState = true; }

    void checkOpenOrCloseTutorial(bool state);
    void openOrCloseTutorial(bool opened);
    void setNextPanelOnTutorial();
    void setPreviousPanelOnTutorial();

    void callNextTutorialPanel() {
        if (tutorialOpened && currentTutorialInfo->useActionButtonToMoveThroughTutorial) setNextPanelOnTutorial();
    }

    void closeTutorial();               ///< Also one that is still to come.
    void setUsedByAIState(bool state);  ///< Lessons are for who is played.
    void playTutorialVideo(shared<tutorialInfo> newTutorialInfo);
    void stopTutorialVideoRoutine();
    void resumePlayerInput();
    void resetAllTutorials();

    void setTutorialsEnabledState(bool state) { tutorialsEnabled = state; }

    void setTutorialUISystem(ref<tutorialUISystem> newTutorialUISystem) { mainTutorialUISystem = newTutorialUISystem; }

    void getTutorialUISystem();
    void instantiateTutorialPanelTemplate();

    void checkTutorialOpenedState() {}  ///< Done in each frame.

    void stopCheckTutorialOpenedState() {}

    void stopCheckOpenOrCloseTutorial() {
        if (!tutorialOpened) closeTutorial();
    }

    void stopResumePlayerInputRoutine() { resumeRoutine.stop(); }

    void updateTutorialOpenedState();
    void getValidKeyCodes();

protected:
    void start() override { getTutorialUISystem(); }

    void frame() override {
        if (tutorialOpened) updateTutorialOpenedState();
    }

    void switchedOff() override;

private:
    bool isGamePaused() const;
    bool isOwnKey(keyCode) const;
    bool acceptsAnyKey() const;
    bool isAnyKeyPressed() const;
    bool isUseKeyPressed() const;
    void setInputPaused(bool state);
    void borrowUnlessDriving();
    routine openLater(float delay);
    routine resumeInputLater();
    routine runVideoPage(shared<tutorialInfo> tutorial);
    routineSlot resumeRoutine, openTutorialRoutine, currentTutorialVideoRoutine;
    borrowedPlayer borrowed;
    double lastTimeTutorialOpened = 0, lastTimeKeyPressed = 0;  // real seconds
    bool openedInPause = false, isPageTurnPending = false;
};
