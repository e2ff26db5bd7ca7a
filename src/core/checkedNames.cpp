#include "platform/scene/loading.h"

/// `--check-data` tells an event that no character has.
static const checkedNames remoteEvents({"remoteEventSystem.eventInfoList.Name"},
    {"remoteEventActivator.remoteEventToCall", "remoteEventActivator.removeEventInfoList.remoteEventToCall", "eventTriggerSystem.eventList.remoteEventNameList",
     "eventTriggerSystem.enterEventList.remoteEventNameList", "eventTriggerSystem.exitEventList.remoteEventNameList", "damageHitReactionSystem.hitReactionInfoList.remoteEventNameList",
     "IKDrivingSystem.remoteEventNameListGetOn", "IKDrivingSystem.remoteEventNameListGetOff", "vehicleHUDManager.remoteEventNameList",
     "remoteEventSystem.callRemoteEvent()", "remoteEventSystem.setEnabledEventState()", "remoteEventSystem.setDisabledEventState()", "changePlayerStateOnTriggerSystem.removeEventNameList"});
static const checkedNames modes({"playerStatesManager.playersMode.nameMode"}, {"playerStatesManager.setPlayerModeByName()", "changePlayerStateOnTriggerSystem.playerModeName"});
static const checkedNames actions({"playerActionSystem.customActionStateInfoList.Name", "playerActionSystem.customActionStateCategoryInfoList.actionStateInfoList.Name"},
    {"playerActionSystem.activateCustomAction()", "playerActionSystem.forceActivateCustomAction()", "playerActionSystem.stopCustomAction()", "playerController.activateCustomAction()",
     "playerController.stopCustomAction()", "damageHitReactionSystem.hitReactionInfoList.hitActionName", "grabPhysicalObjectMeleeAttackSystem.attackInfoList.customActionName",
     "magicSpellActionSystem.magicSpellActionInfoList.customActionName"});
static const checkedNames movements({"layers.states.name"}, {"actionSystem.actionInfoList.actionName"});
static const checkedNames menus({"menuPause.submeneInfoList.Name"}, {"menuPause.openPauseMenuByName()"});
static const checkedNames states({"playerStateSystem.playerStateInfoList.Name"}, {"playerStateSystem.stateToActivateOnStart", "playerStateSystem.setPlayerState()"});
static const checkedNames places({"moveObjectSmoothlySystem.objectPositionStateInfoList.Name"}, {"moveObjectSmoothlySystem.moveObjectToPosition()"});
