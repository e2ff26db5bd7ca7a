#pragma once
#include "blocks/occupants.h"
#include "platform/scene/component.h"

class MVXConditionSystem;

/// Something a level asks of a player: carry a weapon, own an object, have the money. Each kind overrides
/// `checkIfConditionComplete`; this base learns which player is meant, from a trigger or by looking, and raises the answer.
class MVXConditionInfo : public component {
public:
    bool conditionCheckEnabled = false;  ///< Heed the trigger.
    bool searchPlayerOnSceneIfNotAssigned = false;
    layerMask layermaskToCheck = layerMask::all;  ///< Who counts as a player at the trigger.
    bool checkConditionCompleteOnTriggerEnterEnabled = true;
    event<> eventOnConditionComplete;
    event<> eventOnConditionNotComplete;
    bool showDebugPrint = false;
    bool checkConditionPaused = false;
    ref<sceneObject> currentPlayer;
    bool playerAssignedProperly = false;

    virtual void setCurrentPlayer(ref<sceneObject> newPlayer);

    virtual void checkIfConditionComplete() {}

    /// For the requester's player if he is inside; else for the current one.
    void checkIfConditionCompleteFor(ref<MVXConditionSystem> requester);

    bool checkIfPlayerAssigned();  ///< Without a player there is no answer at all.
    void setConditionResult(bool state);
    void findPlayerOnScene();

    void setCheckConditionPausedState(bool state) { checkConditionPaused = state; }

    void checkTriggerInfo(ref<collider> col, bool isEnter);

protected:
    void triggerEntered(ref<collider> c) override { checkTriggerInfo(c, true); }

    void triggerLeft(ref<collider> c) override { checkTriggerInfo(c, false); }

    void switchedOff() override { zoneOccupants.clear(); }

private:
    void chooseLatestOccupant();
    occupants zoneOccupants;
    bool playerCameByTrigger = false;  // the current player did, and counts only while he is inside
};
