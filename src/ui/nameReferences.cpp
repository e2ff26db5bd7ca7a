#include "platform/scene/loading.h"

/// `--check-data` reports menus, messages, panels and icons that no player has.
static const nameReferences menus({"menuPause.submeneInfoList.Name", "menuPause.playerMenuInfoList.Name",
                                          "menuPause.ingameMenuInfoList.Name"},
        {"openMenuSystem.menuToOpenName", "menuPause.defaultPlayerMenuNameToOpen", "menuPause.openPlayerOpenMenuByName()"});
static const nameReferences messages({"showMessageOnHUDSystem.messageInfoList.Name"}, {"showMessageOnHUDSystem.showMessagePanel()"});
static const nameReferences panels({"playerInfoPanelOnScreenSystem.panelSceneObjectList.Name"}, {"infoPanelOnScreenSystem.panelName"});
static const nameReferences icons({"characterStateIconSystem.characterStateInfoList.Name"},
        {"characterStateIconSystem.setCharacterStateIcon()", "playerController.setCharacterStateIcon()"});
