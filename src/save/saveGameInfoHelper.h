#pragma once
#include "platform/scene/component.h"

class saveGameSystem;

/// Tells the home menu whether there is a game to go on with.
class saveGameInfoHelper : public component {
public:
    ref<saveGameSystem> mainSaveGameSystem;
    event<> eventOnHomeMenuOpened, eventOnGameSavesLocated, eventOnGameSavesNotLocated;

    void checkIfGameCanContinue();

protected:
    void start() override { checkIfGameCanContinue(); }
};
