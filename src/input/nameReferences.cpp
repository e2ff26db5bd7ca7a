#include "platform/scene/loading.h"

/// `--check-data` reports names that nobody has.
static const nameReferences actionScreens({"inputPanelUISystem.screenActionInfoList.screenActionName"},
        {"playerInputManager.enableSingleActionScreen()", "playerInputManager.enableActionScreen()",
                "playerInputManager.disableActionScreen()", "IKDrivingSystem.actionScreenName"});
static const nameReferences actions({"inputManager.multiAxesList.axes.Name"},
        {"playerInputManager.multiAxesList.axes.Name", "inputActionManager.multiAxesList.axes.Name",
                "overrideInputManager.multiAxesList.axes.Name"});
static const nameReferences actionGroups({"inputManager.multiAxesList.axesName"},
        {"playerInputManager.multiAxesList.axesName", "inputActionManager.multiAxesList.axesName",
                "overrideInputManager.multiAxesList.axesName", "changePlayerStateOnTriggerSystem.multiAxesInputName",
                "playerInputPauseSystem.inputCategoryInfoList.inputInfoList.inputName", "playerInputManager.enablePlayerInputMultiAxes()",
                "playerInputManager.disablePlayerInputMultiAxes()"});
static const nameReferences touchPanels({"playerInputPanelSystem.touchPanelsInfoList.Name"},
        {"inputManager.multiAxesList.axes.touchButtonPanel", "playerInputManager.enableTouchPanelByName()",
                "playerInputManager.disableTouchPanelByName()", "playerInputPanelSystem.enableTouchPanelByName()",
                "playerInputPanelSystem.disableTouchPanelByName()"});
static const nameReferences touchSchemes({"playerInputPanelSystem.touchPanelsSchemesInfoList.Name"},
        {"playerInputManager.enableTouchPanelSchemeByName()", "playerInputPanelSystem.enableTouchPanelSchemeByName()"});
