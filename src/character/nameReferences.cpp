#include "platform/scene/loading.h"

/// `--check-data` reports grounds for which nobody has step sounds.
static const nameReferences stepSurfaces({"footStepManager.footSteps.Name"}, {"footStepSurfaceSystem.surfaceName"});
