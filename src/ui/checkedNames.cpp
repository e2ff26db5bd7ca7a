#include "platform/scene/loading.h"

/// `--check-data` tells a menu, a message, a panel and an icon that no player has.
static const checkedNames menus({"menuPause.submeneInfoList.Name", "menuPause.playerMenuInfoList.Name", "menuPause.ingameMenuInfoList.Name"},
    {"openMenuSystem.menuToOpenName", "menuPause.defaultPlayerMenuNameToOpen", "menuPause.openPlayerOpenMenuByName()"});
static const checkedNames messages({"showMessageOnHUDSystem.messageInfoList.Name"}, {"showMessageOnHUDSystem.showMessagePanel()"});
static const checkedNames panels({"playerInfoPanelOnScreenSystem.panelSceneObjectList.Name"}, {"infoPanelOnScreenSystem.panelName"});
static const checkedNames icons({"characterStateIconSystem.characterStateInfoList.Name"}, {"characterStateIconSystem.setCharacterStateIcon()", "playerController.setCharacterStateIcon()"});
