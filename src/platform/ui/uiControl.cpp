#include "platform/ui/uiControl.h"
#include "platform/ui/pointing.h"

void uiControl::created() {
    object().getOrAdd<uiRect>();
    if (!shaded) shaded = object().get<uiGraphic>();
}
void uiControl::switchedOn() {}
void uiControl::switchedOff() { pressedBy_ = -1; hovering_ = 0; }
void uiControl::setInteractable(bool state) { interactable.change(state); }
bool uiControl::canBeUsed() const { return interactable && isEnabled() && object().isActiveInScene(); }
void uiControl::select() { selectElement(&object()); }
void uiControl::pointerEntered(const pointerInfo&) { ++hovering_; }
void uiControl::pointerLeft(const pointerInfo&) { hovering_ = std::max(hovering_ - 1, 0); }
void uiControl::pointerDown(const pointerInfo& p) { pressedBy_ = p.finger; }
void uiControl::pointerUp(const pointerInfo&) { pressedBy_ = -1; }
