// What others call already and nobody has built yet. Whoever builds a thing deletes its line here; this file only shrinks.
#include "blocks/notBuilt.h"
#include "devices/core/moveDeviceToCamera.h"
#include "devices/core/scannerSystem.h"
#include "devices/lasers/laserPlayer.h"
#include "devices/puzzles/hackTerminal.h"
#include "devices/world/hologramDoor.h"
#include "devices/world/objectToPlaceSystem.h"
#include "devices/world/railMechanism.h"

void moveDeviceToCamera::moveCamera(bool) { notBuilt("moveDeviceToCamera.moveCamera"); }
void moveDeviceToCamera::setCurrentPlayer(ref<sceneObject>) { notBuilt("moveDeviceToCamera.setCurrentPlayer"); }

void scannerSystem::disableScanner() { notBuilt("scannerSystem.disableScanner"); }
void scannerSystem::enableOrDisableScannerZoom(bool) { notBuilt("scannerSystem.enableOrDisableScannerZoom"); }

void laserPlayer::setLaserInfo(laserType, ref<sceneObject>, vector3) { notBuilt("laserPlayer.setLaserInfo"); }
void laserPlayer::removeLaserInfo() {}

void hackTerminal::activeHack() { usingPanel = true; }
void hackTerminal::stopHacking() { if (std::exchange(usingPanel, false)) incorrectlyHackedFunction(); }     // nobody can win yet
void hackTerminal::moveHackTerminal(bool) {}

void hologramDoor::openHologramDoorByExternalInput() { notBuilt("hologramDoor.openHologramDoorByExternalInput"); }
void hologramDoor::lockHologram() { notBuilt("hologramDoor.lockHologram"); }
void hologramDoor::unlockHologram() { notBuilt("hologramDoor.unlockHologram"); }

void objectToPlaceSystem::setObjectInGrabbedState(bool) {}

void railMechanism::setUsingRailState(bool) {}
