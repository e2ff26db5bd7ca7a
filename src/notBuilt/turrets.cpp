// Called by others, not built yet. Whoever builds a thing deletes its line here.
#include "devices/puzzles/hackTerminal.h"

void hackTerminal::activeHack() {}
void hackTerminal::stopHacking() {}
void hackTerminal::moveHackTerminal(bool) {}
