#include "blocks/screenPoint.h"
#include "platform/graphics/camera.h"
#include "platform/ui/canvas.h"
#include "platform/ui/uiRect.h"

screenPoint::screenPoint(vector3 point, const ref<camera>& viewer, const ref<canvas>& parentCanvas) {
    if (!viewer || !viewer->isEnabled() || !viewer->object().isActiveInScene()) return;
    const vector3 projected = viewer->worldToViewport(point);
    viewportPosition = {projected.x, projected.y};
    depth = projected.z;
    const bool isInWidth = projected.x > 0 && projected.x<1, isInHeight = projected.y> 0 && projected.y < 1;
    isOnScreen = depth > 0 && isInWidth && isInHeight;
    if (!parentCanvas) return;
    const vector2 size = parentCanvas->size();
    // A canvas over the whole screen knows nothing of this player's part of it.
    const camera::viewportRect viewport = parentCanvas->isDrawnByCamera() ? camera::viewportRect() : viewer->viewport;
    canvasPosition = {
            (viewport.x + projected.x * viewport.width - 0.5f) * size.x, (viewport.y + projected.y * viewport.height - 0.5f) * size.y};
}

void screenPoint::clampForLabel(const uiRect& label, bool avoidsTouchButtons) {
    const auto parentCanvas = label.canvas();
    if (!parentCanvas) return;
    constexpr float hintsHeight = 94, buttonsShare = 0.31f, gap = 4;
    const vector2 size = parentCanvas->size();
    const float iconsWidth = std::fabs(canvasPosition.y / size.y + 0.04f) < 0.15f ? size.y * 0.24f : 0;  // of abilities, at the left edge
    const float leftMargin = iconsWidth + label.width() * label.pivot().x + gap, rightMargin = label.width() * (1 - label.pivot().x) + gap;
    canvasPosition.x = std::min(std::max(canvasPosition.x, leftMargin - size.x / 2),
            size.x * (avoidsTouchButtons ? 0.5f - buttonsShare : 0.5f) - rightMargin);
    canvasPosition.y = std::max(canvasPosition.y, hintsHeight - size.y / 2);
}

bool screenPoint::placeOrHideIcon(const ref<uiRect>& icon) const {
    if (!icon) return isOnScreen;
    icon->object().setActive(isOnScreen);
    if (isOnScreen) icon->setAnchoredPosition(canvasPosition);
    return isOnScreen;
}
