#include "platform/scene/loading.h"

/// `--check-data` tells a key that its piano lacks.
static const nameReferences keys({"pianoSystem.keyInfoList.keyName"}, {"pianoSystem.checkPressedKey()"});
