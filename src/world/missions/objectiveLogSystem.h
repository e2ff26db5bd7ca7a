/*
 * Declares the log that missions report to and that the player opens as a menu. Calls that take a
 * mission come from the mission side and change its entry; the calls of the same name without one
 * act on the entry selected on the screen. `initializeMissionValues` does its work once, whether
 * loading or the start calls it first. Menu state and mission state are separate, so closing the
 * menu stops no mission.
 */
#pragma once
#include "world/missions/missionList.h"

/// A player's list of missions, on a screen of its own: what they ask for, which one runs, which are done. Saves keep it.
class objectiveLogSystem : public missionList {
public:
    bool objectiveMenuActive = true;  ///< There is a log.
    bool objectiveMenuOpened = false;
    // Worked out from all entries whenever a mission is reported as begun, cancelled or complete,
    // so it shouldn't be set by hand.
    bool objectiveInProcess = false;  ///< Some mission of this scene runs.
    bool checkMinLevelOnMissions = false;
    bool saveCurrentPlayerMissionsToSaveFile = false;
    std::string mainMissionManagerName = "Mission Manager";
    bool useEventIfSystemDisabled = false;
    event<> eventIfSystemDisabled;
    ref<sceneObject> objectiveMenuSceneObject;
    ref<uiImage> activeObjectiveButtonImage, cancelObjectiveButtonImage;
    // Stays set after that mission has ended; ask the mission itself whether it still runs.
    ref<objectiveEventSystem> currentObjectiveEventManager;  ///< The one that was begun last.

    void initializeMissionValues();

    void checkEventOnSystemDisabled() {
        if (useEventIfSystemDisabled) eventIfSystemDisabled();
    }

    // Told by missions
    void addObjective(const missionTexts&, ref<objectiveEventSystem>);
    void activeObjective(ref<objectiveEventSystem> currentObjectiveEventSystem);
    void cancelObjective(ref<objectiveEventSystem> currentObjectiveEventSystem);
    void objectiveComplete(ref<objectiveEventSystem> currentObjectiveEventSystem);
    void updateObjectiveCompleteSlotInfo(int objectiveSlotIndex);
    // Stops one running mission at most, even if several run.
    void cancelPreviousObjective();
    void setSubObjectiveCompleteState(int missionID, int missionScene, int subObjectiveIndex, bool state);
    void setObtainedRewardState(int missionID, int missionScene, bool state);

    // Its screen
    void showObjectiveInformation(ref<sceneObject> objectiveSlot) { selectSlot(objectiveSlot); }

    // For the button: starts the selected mission unless it runs or is complete. The mission then
    // reports back through the overload that takes a reference.
    void activeObjective();
    void cancelObjective();
    void setButtonsColor(bool canActivate, bool canCancel);
    void openOrCloseObjectiveMenu(bool state);
    void inputOpenOrCloseObjectiveMenu();
    void checkOpenOrCloseObjectiveMenuFromTouch();

    // Turns the present state round; `openOrCloseObjectiveMenu` may still refuse to open.
    void openOrCLoseObjectiveMenuFromTouch() { openOrCloseObjectiveMenu(!objectiveMenuOpened); }

    ref<objectiveEventSystem> getCurrentObjectiveEventSystem() const { return currentObjectiveEventManager; }

    bool isObjectiveInProcess() const { return objectiveInProcess; }

    // Changes the flag only. It neither closes an open menu nor repeats the setup.
    void setObjectiveMenuActiveState(bool state) { objectiveMenuActive = state; }

protected:
    void start() override;

    // Closes the menu through the usual way, so that the pause manager is told of it too.
    void switchedOff() override {
        if (objectiveMenuOpened) openOrCloseObjectiveMenu(false);
    }

    void updateButtons() override;

private:
    void markMissionInProcess(const ref<objectiveEventSystem>& mission, bool inProcess);
    bool isInitialized = false;
};
