#include "tests/support/assets.h"
#include "platform/platform.h"

void cook::created() { neighbours = static_cast<int>(world().all<cook>().size()); }
