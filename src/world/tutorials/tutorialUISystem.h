#pragma once
#include "platform/scene/component.h"

class playerTutorialSystem;
class soundClip;
class soundSource;
class uiRawImage;
class video;

struct panelInfo {
    std::string Name;
    ref<sceneObject> panelSceneObject;  ///< A page.
};

struct videoInfo {
    std::string Name = "New Video";
    ref<uiRawImage> videoRawImage;  ///< Shows it.
    ref<video> videoFile;
    bool useVideoAudio = true;
    float videoAudioVolume = 1;
    bool loopVideo = true;
};

/// A lesson: pages, perhaps with films.
struct tutorialInfo {
    std::string Name;
    ref<sceneObject> panelSceneObject;  ///< All of it.
    std::vector<shared<panelInfo>> tutorialPanelList;
    bool unlockCursorOnTutorialActive = false;
    bool useActionButtonToMoveThroughTutorial = false;  ///< That button turns the page …
    bool pressAnyButtonToNextTutorial = false;          ///< … or any key, …
    float timeToEnableKeys = 1;                         ///< … after so many real seconds.
    float openTutorialDelay = 0;
    bool setCustomTimeScale = false;
    float customTimeScale = 0;
    bool useSoundOnTutorialOpen = false;
    ref<soundClip> soundOnTutorialOpen;
    bool playTutorialOnlyOnce = false, tutorialPlayed = false;
    bool containsVideo = false;
    std::vector<shared<videoInfo>> videoInfoList;  ///< One for each page.
    bool setNextPanelWhenVideoEnds = false;
    int currentVideoIndex = 0;
};

/// The lessons of a scene. All players share them, and what has been shown.
class tutorialUISystem : public component {
public:
    std::vector<shared<tutorialInfo>> tutorialInfoList;
    ref<transform> tutorialsPanel;
    ref<soundSource> videoAudioSource;
    ref<transform> mainVideoPlayerPanel;  ///< Carries what plays the films.
    ref<playerTutorialSystem> mainPlayerTutorialSystem;

    ref<transform> getTutorialsPanel() const { return tutorialsPanel; }

    ref<soundSource> getVideoAudioSource() const { return videoAudioSource; }

    ref<transform> getMainVideoPlayerPanel() const { return mainVideoPlayerPanel; }

    const std::vector<shared<tutorialInfo>>& getTutorialInfoList() const { return tutorialInfoList; }

    void activateTutorialByName(const std::string& tutorialName);  ///< From a menu: also one that was seen.
    void searchPlayerTutorialSystem();
};

/// Opens a lesson for whoever comes.
class tutorialActivatorSystem : public component {
public:
    bool tutorialEnabled = true;
    std::string tutorialName, extraString = "Controls";  ///< "Map" opens "Map Controls"; with an empty one, "Map".
    ref<sceneObject> currentPlayer;

    void activateTutorial(ref<sceneObject> newPlayer);

    void setTutorialEnabledState(bool state) { tutorialEnabled = state; }
};
