// What others call already and nobody has built yet. Whoever builds a thing deletes its line here; this file only shrinks.
#include "blocks/notBuilt.h"
#include "devices/world/hologramDoor.h"
#include "devices/world/railMechanism.h"

void hologramDoor::openHologramDoorByExternalInput() { notBuilt("hologramDoor.openHologramDoorByExternalInput"); }
void hologramDoor::lockHologram() { notBuilt("hologramDoor.lockHologram"); }
void hologramDoor::unlockHologram() { notBuilt("hologramDoor.unlockHologram"); }

void railMechanism::setUsingRailState(bool) {}
