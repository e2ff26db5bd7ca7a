#include "npc/turrets/enemyHackPanel.h"
#include "blocks/getFrom.h"
#include "devices/puzzles/hackTerminal.h"

void enemyHackPanel::start() { hackTerinalManager = getFrom<hackTerminal>(hackPanel); }

void enemyHackPanel::activateHackPanel(bool state) {
    usingDevice = state;
    pendingHack.stop();
    if (state && !isHacked) pendingHack = startHackWhenFree();  // a second hack would disable its device for good
    if (!state && hackTerinalManager) hackTerinalManager->stopHacking();
}

/// The terminal may still be closing since the last time.
routine enemyHackPanel::startHackWhenFree() {
    const auto isTerminalFree = [this] { return !hackTerinalManager || !hackTerinalManager->usingPanel; };
    if (!isTerminalFree()) co_await until(isTerminalFree);
    startHackFunction();
    if (hackTerinalManager) hackTerinalManager->activeHack();
}

void enemyHackPanel::setHackResult(bool succeeded) {
    isHacked |= succeeded;
    (succeeded ? correctHackedlyFunction : incorrectlyHackedFunction)();
}

void enemyHackPanel::disablePanelHack() { closing = closeTerminalLater(); }

routine enemyHackPanel::closeTerminalLater() {
    co_await seconds(1);
    if (hackTerinalManager) hackTerinalManager->moveHackTerminal(false);
}
