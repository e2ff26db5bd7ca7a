// What others call already and nobody has built yet. Whoever builds a thing deletes its line here; this file only shrinks.
#include "blocks/notBuilt.h"
#include "world/missions/eventObjectFoundOnCaptureSystem.h"

void eventObjectFoundOnCaptureSystem::callEventOnCapture() { notBuilt("eventObjectFoundOnCaptureSystem.callEventOnCapture"); }
