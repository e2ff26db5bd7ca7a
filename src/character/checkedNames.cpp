#include "platform/scene/loading.h"

/// `--check-data` reports grounds for which nobody has step sounds.
static const checkedNames grounds({"footStepManager.footSteps.Name"}, {"footStepSurfaceSystem.surfaceName"});
