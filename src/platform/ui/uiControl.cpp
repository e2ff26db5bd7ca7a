/*
 * Counts the pointers that hover over and press a control, and turns these counts and its other
 * states into a shade for its graphic. The pointer callbacks only change the counts and mark the
 * canvas; the colour is chosen separately in `updateShade`. Whether it can be used is worked out
 * from the groups above at each call, not stored.
 */
#include "platform/ui/uiControl.h"
#include "platform/scene/rules.h"
#include "platform/ui/canvas.h"
#include "platform/ui/pointing.h"
#include "platform/ui/uiGroup.h"

static const faults places[] = {
        {[](const uiControl& control) { return !control.object().getAbove<canvas>(); }, "nobody sees it: it hangs below no canvas"}};

void uiControl::created() {
    object().getOrAdd<uiRect>();
    if (!shaded) shaded = object().get<uiGraphic>();
}

void uiControl::switchedOn() { markDirty(); }

void uiControl::switchedOff() {
    // A pointer that is still on it would otherwise leave it hovered or pressed when it is
    // switched on again.
    pressingPointers_ = hoveringPointers_ = 0;
    markDirty();
}

void uiControl::markDirty() {
    if (const auto r = object().get<uiRect>()) r->markRelayout();
}

void uiControl::setInteractable(bool state) {
    interactable.change(state);
    if (!state) pressingPointers_ = 0;
    markDirty();
}

bool uiControl::canBeUsed() const {
    if (!interactable || !isEnabled() || !object().isActiveInScene()) return false;
    // Begins at its own object, so a group right beside the control counts, too. Groups that are
    // switched off are passed over.
    for (auto o = ref<sceneObject>(&object()); o; o = o->parent())
        if (const auto g = o->get<uiGroup>(); g && g->isEnabled() && !g->isUsable()) return false;
    return true;
}

void uiControl::select() { selectElement(&object()); }

void uiControl::updateShade(bool allowedByGroups) {
    if (!shaded) return;
    // The first state that holds wins: a pressed control that is also selected looks pressed.
    shaded->shade_ = !allowedByGroups || !interactable ? disabledShade
            : pressingPointers_                        ? pressedShade
            : isSelected(object())                     ? selectedShade
            : hoveringPointers_                        ? hoveredShade
                                                       : normalShade;
}

void uiControl::pointerEntered(const pointerInfo&) {
    ++hoveringPointers_;
    markDirty();
}

void uiControl::pointerLeft(const pointerInfo&) {
    // Switching off clears the count while a pointer may still be there. Its leaving would then
    // give -1, and the next one to enter would only bring it back to 0.
    hoveringPointers_ = std::max(hoveringPointers_ - 1, 0);
    markDirty();
}

void uiControl::pointerDown(const pointerInfo&) {
    ++pressingPointers_;
    markDirty();
}

void uiControl::pointerUp(const pointerInfo&) {
    pressingPointers_ = std::max(pressingPointers_ - 1, 0);
    markDirty();
}

vector2 uiControl::fractionOnTrack(const ref<uiRect>& movingPart, vector2 screenPoint) const {
    auto track = movingPart ? movingPart->object().parent()->get<uiRect>() : object().get<uiRect>();
    if (!track) track = object().get<uiRect>();
    const vector2 p = track->localPoint(screenPoint), size = track->actualSize();
    // The local point counts from the pivot, so adding the pivot moves the origin to the bottom
    // left: 50 on a track 200 wide with pivot 0.5 gives 0.25 + 0.5 = 0.75. A track without extent
    // answers 0 rather than divide by it.
    return {size.x > 0 ? p.x / size.x + track->pivot().x : 0, size.y > 0 ? p.y / size.y + track->pivot().y : 0};
}
