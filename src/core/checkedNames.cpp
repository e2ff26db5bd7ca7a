#include "platform/scene/loading.h"

/// `--check-data` tells an event that no character has.
static const checkedNames remoteEvents({"remoteEventSystem.eventInfoList.Name"},
    {"remoteEventActivator.remoteEventToCall", "eventTriggerSystem.eventList.remoteEventNameList", "remoteEventSystem.callRemoteEvent()"});
static const checkedNames modes({"playerStatesManager.playersMode.nameMode"}, {"playerStatesManager.setPlayerModeByName()"});
static const checkedNames actions({"playerActionSystem.customActionStateInfoList.Name", "playerActionSystem.customActionStateCategoryInfoList.actionStateInfoList.Name"},
    {"playerActionSystem.activateCustomAction()", "playerActionSystem.forceActivateCustomAction()"});
static const checkedNames menus({"menuPause.submeneInfoList.Name"}, {"menuPause.openPauseMenuByName()"});
static const checkedNames states({"playerStateSystem.playerStateInfoList.Name"}, {"playerStateSystem.stateToActivateOnStart", "playerStateSystem.setPlayerState()"});
