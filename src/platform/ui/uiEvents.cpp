#include "platform/ui/uiEvents.h"
#include "platform/ui/canvas.h"

void uiEvents::created() { if (object().getAbove<canvas>()) object().getOrAdd<uiRect>(); }
bool uiEvents::isBound(callback which) const {
    switch (which) {
    case callback::pointerDown: return onDown.hasListener();
    case callback::pointerUp: return onUp.hasListener();
    case callback::pointerClicked: return onClick.hasListener();
    case callback::pointerEntered: return onEnter.hasListener();
    case callback::pointerLeft: return onExit.hasListener();
    case callback::dragBegan: return onBeginDrag.hasListener();
    case callback::dragged: return onDrag.hasListener();
    case callback::dragEnded: return onEndDrag.hasListener();
    default: return false;
    }
}
