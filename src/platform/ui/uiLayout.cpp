#include "platform/ui/uiGridLayout.h"
#include "platform/ui/uiListLayout.h"

void uiLayout::created() { object().getOrAdd<uiRect>(); }
void uiLayout::switchedOn() {}
void uiLayout::switchedOff() {}
void uiLayout::rebuildNow() {}
vector2 uiListLayout::arrange(const std::vector<uiRect*>&, vector2) const { return {}; }
vector2 uiGridLayout::arrange(const std::vector<uiRect*>&, vector2) const { return {}; }
