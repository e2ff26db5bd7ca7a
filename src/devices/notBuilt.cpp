// What others call already and nobody has built yet. Whoever builds a thing deletes its line here; this file only shrinks.
#include "blocks/notBuilt.h"
#include "devices/puzzles/hackTerminal.h"
#include "devices/world/hologramDoor.h"
#include "devices/world/objectToPlaceSystem.h"
#include "devices/world/railMechanism.h"

void hackTerminal::activeHack() { usingPanel = true; }
void hackTerminal::stopHacking() { if (std::exchange(usingPanel, false)) incorrectlyHackedFunction(); }     // nobody can win yet
void hackTerminal::moveHackTerminal(bool) {}

void hologramDoor::openHologramDoorByExternalInput() { notBuilt("hologramDoor.openHologramDoorByExternalInput"); }
void hologramDoor::lockHologram() { notBuilt("hologramDoor.lockHologram"); }
void hologramDoor::unlockHologram() { notBuilt("hologramDoor.unlockHologram"); }

void objectToPlaceSystem::setObjectInGrabbedState(bool) {}

void railMechanism::setUsingRailState(bool) {}
