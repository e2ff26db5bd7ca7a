// What others call already and nobody has built yet. Whoever builds a thing deletes its line here; this file only shrinks.
#include "blocks/notBuilt.h"
#include "devices/core/moveDeviceToCamera.h"
#include "devices/core/scannerSystem.h"
#include "devices/puzzles/hackTerminal.h"
#include "devices/world/objectToPlaceSystem.h"

void moveDeviceToCamera::moveCamera(bool) { notBuilt("moveDeviceToCamera.moveCamera"); }
void moveDeviceToCamera::setCurrentPlayer(ref<sceneObject>) { notBuilt("moveDeviceToCamera.setCurrentPlayer"); }

void scannerSystem::disableScanner() { notBuilt("scannerSystem.disableScanner"); }
void scannerSystem::enableOrDisableScannerZoom(bool) { notBuilt("scannerSystem.enableOrDisableScannerZoom"); }

void hackTerminal::activeHack() { usingPanel = true; }
void hackTerminal::stopHacking() { if (std::exchange(usingPanel, false)) incorrectlyHackedFunction(); }     // nobody can win yet
void hackTerminal::moveHackTerminal(bool) {}

void objectToPlaceSystem::setObjectInGrabbedState(bool) {}
