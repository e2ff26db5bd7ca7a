/*
 * Gives an element below a canvas its rect when it is created, and tells for each kind of pointer
 * event whether the matching event has a listener.
 */
#include "platform/ui/uiEvents.h"
#include "platform/ui/canvas.h"

void uiEvents::created() {
    // An object below no canvas gets no rect from this.
    if (object().getAbove<canvas>()) object().getOrAdd<uiRect>();
}

bool uiEvents::isBound(callbackKind which) const {
    switch (which) {
    case callbackKind::pointerDown: return onDown.hasListener();
    case callbackKind::pointerUp: return onUp.hasListener();
    case callbackKind::pointerClicked: return onClick.hasListener();
    case callbackKind::pointerEntered: return onEnter.hasListener();
    case callbackKind::pointerLeft: return onExit.hasListener();
    case callbackKind::dragBegan: return onBeginDrag.hasListener();
    case callbackKind::dragged: return onDrag.hasListener();
    case callbackKind::dragEnded: return onEndDrag.hasListener();
    default: return false;
    }
}
