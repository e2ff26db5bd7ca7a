#include "platform/scene/loading.h"

/// `--check-data` reports names that nobody has.
static const nameReferences remoteEvents({"remoteEventSystem.eventInfoList.Name"},
        {"remoteEventActivator.remoteEventToCall", "remoteEventActivator.removeEventInfoList.remoteEventToCall",
                "eventTriggerSystem.eventList.remoteEventNameList", "eventTriggerSystem.enterEventList.remoteEventNameList",
                "eventTriggerSystem.exitEventList.remoteEventNameList", "damageHitReactionSystem.hitReactionInfoList.remoteEventNameList",
                "IKDrivingSystem.remoteEventNameListGetOn", "IKDrivingSystem.remoteEventNameListGetOff",
                "vehicleHUDManager.remoteEventNameList", "remoteEventSystem.callRemoteEvent()", "remoteEventSystem.setEnabledEventState()",
                "remoteEventSystem.setDisabledEventState()", "changePlayerStateOnTriggerSystem.removeEventNameList"});
static const nameReferences playerModes({"playerStatesManager.playersMode.nameMode"},
        {"playerStatesManager.setPlayerModeByName()", "changePlayerStateOnTriggerSystem.playerModeName"});
static const nameReferences actions({"playerActionSystem.customActionStateInfoList.Name",
                                            "playerActionSystem.customActionStateCategoryInfoList.actionStateInfoList.Name"},
        {"playerActionSystem.activateCustomAction()", "playerActionSystem.forceActivateCustomAction()",
                "playerActionSystem.stopCustomAction()", "playerController.activateCustomAction()", "playerController.stopCustomAction()",
                "damageHitReactionSystem.hitReactionInfoList.hitActionName",
                "grabPhysicalObjectMeleeAttackSystem.attackInfoList.customActionName",
                "magicSpellActionSystem.magicSpellActionInfoList.customActionName"});
static const nameReferences animationStates({"layers.states.name"}, {"actionSystem.actionInfoList.actionName"});
static const nameReferences menus({"menuPause.submeneInfoList.Name"}, {"menuPause.openPauseMenuByName()"});
static const nameReferences playerStates({"playerStateSystem.playerStateInfoList.Name"},
        {"playerStateSystem.stateToActivateOnStart", "playerStateSystem.setPlayerState()"});
static const nameReferences objectPositions({"moveObjectSmoothlySystem.objectPositionStateInfoList.Name"},
        {"moveObjectSmoothlySystem.moveObjectToPosition()"});
static const nameReferences operations({},
        {"calls.operation", "layers.states.entered.operation", "layers.states.left.operation", "eventTriggerSystem.sameFunctionList",
                "eventTriggerSystem.eventList.functionNameList", "eventTriggerSystem.enterEventList.functionNameList",
                "eventTriggerSystem.exitEventList.functionNameList", "eventTriggerSystem.eventList.broadcastMessageStringList",
                "eventTriggerSystem.enterEventList.broadcastMessageStringList",
                "eventTriggerSystem.exitEventList.broadcastMessageStringList", "eventTriggerSystem.eventList.sendObjectDetectedFunction",
                "eventTriggerSystem.enterEventList.sendObjectDetectedFunction",
                "eventTriggerSystem.exitEventList.sendObjectDetectedFunction"});
