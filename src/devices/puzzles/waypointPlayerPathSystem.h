#pragma once
#include "platform/scene/component.h"

class lineDrawer;
class playerComponentsManager;
class screenObjectivesSystem;
class showGameInfoHud;
class soundClip;
class soundSource;

/// A course of points to be reached, in any order, in order, or one after the other, perhaps against time.
class waypointPlayerPathSystem : public component {
public:
    struct wayPointInfo {
        std::string Name;
        ref<transform> point;  ///< Its `mapObjectInformation` calls `pointReached` with it.
        bool reached = false;
        float triggerRadius = 0;  ///< For tools: the mark has its own.
    };

    std::vector<shared<wayPointInfo>> wayPoints;
    bool inOrder = false, showOneByOne = false;  ///< The latter: in order, and only the next one is marked.
    bool useTimer = false;
    float timerSpeed = 1, minutesToComplete = 0, secondsToComplete = 0, extraTimePerPoint = 0;
    ref<soundClip> pathCompleteAudioSound, pathUncompleteAudioSound, secondTimerSound, pointReachedSound;
    float secondSoundTimerLowerThan = 0;
    bool useLineRenderer = false;  ///< Through the points that are left; in order only.
    color lineRendererColor = color::yellow;
    float lineRendererWidth = 0;
    std::string mainManagerName = "Screen Objectives Manager";
    event<> eventOnPathComplete, eventOnPathIncomplete;
    float triggerRadius = 0;  ///< These four: of points that a tool adds.
    bool showOffScreenIcon = false, showMapWindowIcon = false, showDistance = false;

    bool pathActive = false;
    int pointsReached = 0, pointsNumber = 0;
    std::vector<ref<sceneObject>> points;
    float totalSecondsTimer = 0;
    ref<soundSource> audioSource;
    ref<lineDrawer> lineRenderer;
    ref<screenObjectivesSystem> screenObjectivesManager;
    ref<showGameInfoHud> gameInfoHudManager;
    ref<sceneObject> currentUser;
    ref<playerComponentsManager> mainPlayerComponentsManager;

    void setCurrentUser(ref<sceneObject> user);  ///< While it runs, only from its next beginning on.
    void resetPath();                            ///< Begins, or begins anew.
    void stopPath();                             ///< It has failed.
    void pointReached(ref<transform> point);
    std::string convertSeconds() const;
    void playAudioSourceShoot(ref<soundClip> clip);

    // For tools
    void addNewWayPoint();
    void renamePoints();

protected:
    void start() override;
    void frame() override;
    void switchedOff() override;

private:
    void endPath();  // no sound, no event
    void showMapIcon(std::size_t index);
    ref<sceneObject> nextUser;
    void drawLine();
};
