#include "platform/ui/uiGraphic.h"
#include "platform/ui/uiGroup.h"

void uiGraphic::created() { rect_ = object().getOrAdd<uiRect>(); }
void uiGraphic::switchedOn() { changed(); }
void uiGraphic::switchedOff() { changed(); }
void uiGraphic::changed() {}
void uiGraphic::setColor(::color c) { color.change(c); changed(); }
void uiGraphic::setAlpha(float a) { setColor(color().withAlpha(a)); }
void uiGraphic::setTakesPointer(bool state) { takesPointer.change(state); }

void uiGroup::created() { object().getOrAdd<uiRect>(); }
void uiGroup::switchedOn() {}
void uiGroup::switchedOff() {}
void uiGroup::setAlpha(float a) { alpha.change(a); }
void uiGroup::setInteractable(bool state) { interactable.change(state); }
void uiGroup::setTakesPointer(bool state) { takesPointer.change(state); }
