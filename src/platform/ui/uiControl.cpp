#include "platform/ui/uiControl.h"
#include "platform/scene/rules.h"
#include "platform/ui/canvas.h"
#include "platform/ui/pointing.h"
#include "platform/ui/uiGroup.h"

static const faults places[] = {{[](const uiControl& its) { return !its.object().getAbove<canvas>(); }, "nobody sees it: it hangs below no canvas"}};

void uiControl::created() {
    object().getOrAdd<uiRect>();
    if (!shaded) shaded = object().get<uiGraphic>();
}
void uiControl::switchedOn() { changed(); }
void uiControl::switchedOff() {
    held_ = hovered_ = 0;
    changed();
}
void uiControl::changed() { if (const auto r = object().get<uiRect>()) r->changed(); }

void uiControl::setInteractable(bool state) {
    interactable.change(state);
    if (!state) held_ = 0;
    changed();
}
bool uiControl::canBeUsed() const {
    if (!interactable || !isEnabled() || !object().isActiveInScene()) return false;
    for (auto o = ref<sceneObject>(&object()); o; o = o->parent())
        if (const auto g = o->get<uiGroup>(); g && g->isEnabled() && !g->isUsable()) return false;
    return true;
}
void uiControl::select() { selectElement(&object()); }

void uiControl::showState(bool usable) {
    if (!shaded) return;
    shaded->shade_ = !usable || !interactable ? disabledShade : held_ ? pressedShade : isSelected(object()) ? selectedShade
        : hovered_ ? hoveredShade : normalShade;
}
void uiControl::pointerEntered(const pointerInfo&) {
    ++hovered_;
    changed();
}
void uiControl::pointerLeft(const pointerInfo&) {
    hovered_ = std::max(hovered_ - 1, 0);
    changed();
}
void uiControl::pointerDown(const pointerInfo&) {
    ++held_;
    changed();
}
void uiControl::pointerUp(const pointerInfo&) {
    held_ = std::max(held_ - 1, 0);
    changed();
}

vector2 uiControl::fractionAlong(const ref<uiRect>& part, vector2 pixels) const {
    auto lane = part ? part->object().parent()->get<uiRect>() : object().get<uiRect>();
    if (!lane) lane = object().get<uiRect>();
    const vector2 p = lane->pointInside(pixels), size = lane->wholeSize();
    return {size.x > 0 ? p.x / size.x + lane->pivot().x : 0, size.y > 0 ? p.y / size.y + lane->pivot().y : 0};
}
