#include "ui/menus/homeMenu.h"
#include "blocks/timeScale.h"
#include "platform/audio/soundListener.h"
#include "platform/scene/loading.h"
#include "platform/ui/pointing.h"

/// Players come here out of a paused game, too.
void homeMenu::start() {
    if (useInitialUIElementSelected) {
        selectElement({});
        selectElement(initialUIElementSelected);
    }
    pauseAllSounds(false);
    settleTime();
}
void homeMenu::loadScene(int sceneNumber) { ::loadScene(sceneNumber); }
void homeMenu::confirmExit() { quitGame(); }
