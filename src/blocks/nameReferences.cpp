#include "platform/scene/loading.h"

/// `--check-data` reports an event that leads out of no state, and a state that isn't there.
static const nameReferences events({"eventMachine.states.ways.event", "eventMachine.fromAnywhere.event"}, {"eventMachine.sendEvent()"});
static const nameReferences states({"eventMachine.states.Name"}, {"eventMachine.states.ways.to", "eventMachine.fromAnywhere.to"});
