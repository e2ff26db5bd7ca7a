#include "platform/scene/loading.h"

/// `--check-data` tells a list of keys that no screen shows.
static const checkedNames lists({"inputPanelUISystem.screenActionInfoList.screenActionName"},
    {"playerInputManager.enableSingleActionScreen()", "playerInputManager.enableActionScreen()", "playerInputManager.disableActionScreen()", "IKDrivingSystem.actionScreenName"});
static const checkedNames actions({"inputManager.multiAxesList.axes.Name"}, {"playerInputManager.multiAxesList.axes.Name"});
static const checkedNames groups({"inputManager.multiAxesList.axesName"}, {"playerInputManager.multiAxesList.axesName"});
