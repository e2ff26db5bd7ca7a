#pragma once
#include "abilities/lastingPower.h"
#include "platform/scene/component.h"

class playerStatsSystem;
class remoteEventSystem;

/// Drains stats of the character in view into its own, until nothing is left or it is stopped.
class drainStatSystem : public component, public lastingPower {
public:
    struct statsInfo {
        std::string statToIncrease;    ///< The drainer's own.
        float increaseStatAmount = 5;  ///< Added to that one by each drain.
        float drainStatAmount = 5;     ///< Added to each of the target's stats below; negative to take some away.
        std::vector<std::string> statToDrainList;
    };

    bool drainEnabled = false;
    layerMask layerToCheck;
    bool activateDrainRoutineDirectly = false;  ///< Otherwise a listener of the start event begins it, such as an animation.
    float drainStatRate = 0.3f;                 ///< Seconds between two drains.
    float maxDrainDistance = 20;
    bool moveObjectCloserToPlayer = false;  ///< Once `setMoveObjectActiveState` is called, by an animation for instance.
    float moveObjectSpeed = 5, lookObjectSpeed = 5, minDistanceToMove = 3;
    bool useSphereCastAll = false;  ///< Everybody around the point that it looks at, and behind it.
    float sphereCastAllRadius = 0;
    float startDrainDelay = 0;
    bool stopDrainDirectly = true;  ///< Otherwise a listener of the end event ends it.
    bool drainActive = false, drainActionPaused = false;
    ref<sceneObject> currentObjectDetected;
    bool moveObjectActive = false;
    std::vector<shared<statsInfo>> statsInfoList;
    bool useRemoteEventOnObjectsFound = false;
    std::vector<std::string> remoteEventNameListOnStart, remoteEventNameListOnEnd;
    event<> eventOnStartDrain, envetOnEndDrain;
    ref<transform> mainCameraTransform, playerTransform;
    ref<playerStatsSystem> mainPlayerStatsSystem, statsSystemDetected;
    std::vector<ref<playerStatsSystem>> playerStatsSystemList;
    std::vector<ref<sceneObject>> detectedSceneObjectList;
    ref<remoteEventSystem> currentRemoteEventSystem;

    void checkTargetToDrain();  ///< Begins, or ends what runs.
    void stopDrain();

    void startDrainRoutine() { drainRoutine = activateDrainStatRoutine(); }

    void stopActivateDrainStatRoutine() { drainRoutine.stop(); }

    void startMoveObjectRoutine() { moveRoutine = moveObjectRoutine(); }

    void stopMoveObjectRoutine() { moveRoutine.stop(); }

    void setMoveObjectActiveState(bool state);

    void setDrainActionPausedState(bool state) { drainActionPaused = state; }

    void checkRemoteEventOnStart();
    void checkRemoteEventOnEnd();
    void letGo() override;

protected:
    void switchedOff() override;

private:
    bool findTargets();
    std::vector<ref<sceneObject>> targets() const;  ///< Those who are still there.
    bool drainAndCheckDone();
    void pullAndTurn(sceneObject& target) const;
    bool endIfActive();
    routine activateDrainStatRoutine();
    routine moveObjectRoutine();
    routineSlot drainRoutine, moveRoutine;
};
