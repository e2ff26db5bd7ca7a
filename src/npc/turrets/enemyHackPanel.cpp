#include "npc/turrets/enemyHackPanel.h"
#include "blocks/on.h"
#include "devices/puzzles/hackTerminal.h"

void enemyHackPanel::start() { hackTerinalManager = on<hackTerminal>(hackPanel); }
void enemyHackPanel::activateHackPanel(bool state) {
    usingDevice = state;
    if (state && isHacked) return;             // the start would lay its device to rest, and nothing would wake it
    if (state) startHackFunction();
    if (!hackTerinalManager) return;
    state ? hackTerinalManager->activeHack() : hackTerinalManager->stopHacking();
}
void enemyHackPanel::setHackResult(bool state) {
    isHacked |= state;
    (state ? correctHackedlyFunction : incorrectlyHackedFunction)();
}
void enemyHackPanel::disablePanelHack() { closing = closeTerminal(); }
routine enemyHackPanel::closeTerminal() {
    co_await seconds(1);
    if (hackTerinalManager) hackTerinalManager->moveHackTerminal(false);
}
