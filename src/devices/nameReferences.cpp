#include "platform/scene/loading.h"

/// `--check-data` reports a key that its piano lacks.
static const nameReferences pianoKeys({"pianoSystem.keyInfoList.keyName"}, {"pianoSystem.checkPressedKey()"});
