// Called by others, not built yet. Whoever builds a thing deletes its line here.
#include "devices/puzzles/hackTerminal.h"

void hackTerminal::activeHack() { usingPanel = true; }
void hackTerminal::stopHacking() { if (std::exchange(usingPanel, false)) incorrectlyHackedFunction(); }     // nobody can win yet
void hackTerminal::moveHackTerminal(bool) {}
