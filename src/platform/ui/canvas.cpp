#include "platform/ui/canvas.h"

void canvas::created() { rect_ = object().getOrAdd<uiRect>(); }
void canvas::switchedOn() {}
void canvas::switchedOff() {}
void canvas::setKind(kinds k) { kind.change(k); }
void canvas::setDrawnBy(ref<::camera> c) { drawnBy.change(c); }
void canvas::setReferenceResolution(vector2 v) { referenceResolution.change(v); }
vector2 canvas::size() const { return referenceResolution; }
float canvas::scale() const { return 1; }
void canvas::rebuildNow() {}
