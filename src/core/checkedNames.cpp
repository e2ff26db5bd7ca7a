#include "platform/scene/loading.h"

/// `--check-data` tells an event that no character has.
static const checkedNames remoteEvents({"remoteEventSystem.eventInfoList.Name"}, {"remoteEventActivator.remoteEventToCall"});
