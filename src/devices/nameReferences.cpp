#include "platform/scene/loading.h"

/// `--check-data` reports a key that its piano lacks.
static const nameReferences keys({"pianoSystem.keyInfoList.keyName"}, {"pianoSystem.checkPressedKey()"});
