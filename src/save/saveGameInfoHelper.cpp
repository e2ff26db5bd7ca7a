#include "save/saveGameInfoHelper.h"
#include "save/saveGameSystem.h"

void saveGameInfoHelper::checkIfGameCanContinue() {
    eventOnHomeMenuOpened();
    if (!mainSaveGameSystem) return;
    mainSaveGameSystem->startGameSystem();
    (mainSaveGameSystem->loadFile().empty() ? eventOnGameSavesNotLocated : eventOnGameSavesLocated)();
}
