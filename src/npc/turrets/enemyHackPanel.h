#pragma once
#include "platform/scene/component.h"

class hackTerminal;

/// The panel at a turret by which it can be hacked.
class enemyHackPanel : public component {
public:
    ref<sceneObject> hackPanel;  ///< With the terminal.
    event<> startHackFunction, correctHackedlyFunction, incorrectlyHackedFunction;
    bool usingDevice = false;

    void activateHackPanel(bool state);

    void setCorrectlyHackedState() { setHackResult(true); }

    void setIncorrectlyHackedState() { setHackResult(false); }

    void setHackResult(bool succeeded);
    void disablePanelHack();

protected:
    void start() override;

private:
    routine startHackWhenFree();
    routine closeTerminalLater();
    routineSlot pendingHack, closing;
    bool isHacked = false;  // for good
    ref<hackTerminal> hackTerinalManager;
};
