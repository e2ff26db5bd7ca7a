#pragma once
#include "character/actions/actionInfo.h"

class collider;

/// One action: sitting down here, pulling that lever, a dodge. In the world it offers itself to whoever comes near; below a
/// character it is played by name. What the character does with its steps is `playerActionSystem`'s.
class actionSystem : public component {
public:
    using actionInfo = ::actionInfo;
    using eventInfo = actionInfo::eventInfo;

    std::vector<shared<actionInfo>> actionInfoList;
    int currentActionInfoIndex = 0;
    std::string categoryName;

    // Who may begin it, from where
    bool useMinDistanceToActivateAction = false;  ///< NPCs may from anywhere.
    float minDistanceToActivateAction = 0;
    bool useMinAngleToActivateAction = false;
    float minAngleToActivateAction = 0;  ///< Degrees off its forward.
    bool checkOppositeAngle = false;
    ref<transform> actionTransform;            ///< Where these are measured; its own place when empty.
    ref<collider> mainTrigger;                 ///< Its area, switched off by `disableAction`.
    std::vector<ref<sceneObject>> playerList;  ///< Who is inside.
    bool ignorePlayerList = false;             ///< Played by name: nobody is ever inside.

    // What it does to others
    bool canStopPreviousAction = false, canForceToPlayCustomAction = false;
    bool canInterruptOtherActionActive = false;
    std::vector<std::string> actionListToInterrupt;  ///< Steps that it may cut …
    bool useCategoryToCheckInterrupt = false;
    std::vector<std::string> actionCategoryListToInterrupt;  ///< … or whole categories.
    event<> eventOnInterrupOtherActionActive;
    bool useEventOnInterruptedAction = false;
    event<> eventOnInterruptedAction;
    bool useProbabilityToActivateAction = false;  ///< Not read: that of the character's list of actions counts.
    float probablityToActivateAction = 0;

    // What follows
    bool activateCustomActionAfterActionComplete = false;  ///< After a step that is removed at its end.
    std::string customActionToActiveAfterActionComplete;
    bool addActionToListStoredToPlay = false;  ///< It waits its turn.
    bool playActionAutomaticallyIfStoredAtEnd = false;

    bool animationUsedOnUpperBody = false;
    bool disableRegularActionActiveState = false;
    bool changeCameraViewToThirdPersonOnAction = false;

    bool useEventsOnPlayerInsideOutside = false;
    event<> eventOnPlayerInside, eventOnPlayerOutside;  ///< The first comes, the last goes.
    bool useEventsOnStartEndAction = false;
    event<> eventOnStartAction, eventOnEndAction;
    bool useEventAfterResumePlayer = false;
    event<> eventAfterResumePlayer;  ///< 0.1 seconds after the end.
    bool sendCurrentPlayerOnEvent = false;
    eventParameters::eventToCallWithSceneObject eventToSendCurrentPlayer;
    bool useEventsToEnableDisableActionObject = false;
    event<> eventToEnableActionObject, eventToDisableActionObject;

    void activateCustomAction(ref<sceneObject> player);
    void setPlayerActionActive(ref<sceneObject> player);
    void setPlayerActionDeactivate(ref<sceneObject> player);
    void inputPlayCurrentAnimation();  ///< For everybody inside whose action it is.
    void disableAction();
    void destroyAction();  ///< With what it has put into hands.

    void clearPlayerList() { playerList.clear(); }

    void removePlayerFromList(ref<sceneObject> player);

    void setCustomActionTransform(ref<transform> newTransform) { actionTransform = newTransform; }

    shared<actionInfo> getCurrentactionInfo() const;  ///< Empty without steps.

    void increaseCurrentActionInfoIndex() { setCurrentActionInfoIndex(currentActionInfoIndex + 1); }

    void decreaseCurrentActionInfoIndex() { setCurrentActionInfoIndex(currentActionInfoIndex - 1); }

    void setCurrentActionInfoIndex(int newIndex);

    void resetCurrentActionInfoIndex() { currentActionInfoIndex = 0; }

    int getCurrentActionInfoIndex() const { return currentActionInfoIndex; }

    void checkSendCurrentPlayerOnEvent(ref<sceneObject> player);
    void checkEventOnStartAction();
    void checkEventOnEndAction();
    void checkEventAfterResumePlayer();
    void checkEventOnEnableActionObject();
    void checkEventOnDisableActionObject();

    // For tools.
    void addNewAction();
    void addNewEvent(int actionInfoIndex);

protected:
    void switchedOff() override;  // nobody is inside, and nobody goes on with it

private:
    void notifyIfEmpty();
    void removeDestroyedPlayers();  // some never leave, they are destroyed
};
