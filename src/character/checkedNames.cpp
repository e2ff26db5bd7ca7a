#include "platform/scene/loading.h"

/// `--check-data` tells a ground that nobody's steps know: they would sound like any.
static const checkedNames grounds({"footStepManager.footSteps.Name"}, {"footStepSurfaceSystem.surfaceName"});
