#include "platform/ui/uiEvents.h"

void uiEvents::created() { object().getOrAdd<uiRect>(); }
