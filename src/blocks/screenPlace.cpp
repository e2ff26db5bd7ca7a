#include "blocks/screenPlace.h"
#include "platform/graphics/camera.h"
#include "platform/ui/canvas.h"
#include "platform/ui/uiRect.h"

screenPlace::screenPlace(vector3 point, const ref<camera>& seenBy, const ref<canvas>& on) {
    if (!seenBy || !seenBy->isEnabled() || !seenBy->object().isActiveInScene()) return;
    const vector3 place = seenBy->worldToViewport(point);
    inView = {place.x, place.y};
    depth = place.z;
    const bool isInWidth = place.x > 0 && place.x < 1, isInHeight = place.y > 0 && place.y < 1;
    isOnScreen = depth > 0 && isInWidth && isInHeight;
    if (!on) return;
    const vector2 size = on->size();
    // A sheet over the whole screen knows nothing of this player's part of it.
    const camera::part part = on->isDrawnByCamera() ? camera::part() : seenBy->viewport;
    onCanvas = {(part.x + place.x * part.width - 0.5f) * size.x, (part.y + place.y * part.height - 0.5f) * size.y};
}
void screenPlace::makeRoomFor(const uiRect& label, bool besideButtons) {
    const auto on = label.canvas();
    if (!on) return;
    constexpr float hints = 94, buttons = 0.31f, gap = 4;
    const vector2 size = on->size();
    const float icons = std::fabs(onCanvas.y / size.y + 0.04f) < 0.15f ? size.y * 0.24f : 0;       // of abilities, at the left edge
    const float ownLeft = icons + label.width() * label.pivot().x + gap, ownRight = label.width() * (1 - label.pivot().x) + gap;
    onCanvas.x = std::min(std::max(onCanvas.x, ownLeft - size.x / 2), size.x * (besideButtons ? 0.5f - buttons : 0.5f) - ownRight);
    onCanvas.y = std::max(onCanvas.y, hints - size.y / 2);
}
bool screenPlace::put(const ref<uiRect>& icon) const {
    if (!icon) return isOnScreen;
    icon->object().setActive(isOnScreen);
    if (isOnScreen) icon->setAnchoredPosition(onCanvas);
    return isOnScreen;
}
