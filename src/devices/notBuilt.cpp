// What others call already and nobody has built yet. Whoever builds a thing deletes its line here; this file only shrinks.
#include "blocks/notBuilt.h"
#include "devices/puzzles/hackTerminal.h"
#include "devices/world/objectToPlaceSystem.h"

void hackTerminal::activeHack() { usingPanel = true; }
void hackTerminal::stopHacking() { if (std::exchange(usingPanel, false)) incorrectlyHackedFunction(); }     // nobody can win yet
void hackTerminal::moveHackTerminal(bool) {}

void objectToPlaceSystem::setObjectInGrabbedState(bool) {}
