#include "online/MineGizmoHelper.h"
#include "platform/graphics/lineDrawer.h"

void MineGizmoHelper::DrawnGizmoCircle(ref<lineDrawer> with, vector3 center, float radius, color c, int segments) {
    if (!with || segments < 1) return;
    with->startColor = with->endColor = c;
    for (int i = 0; i <= segments; ++i) {
        const float angle = 2 * pi * static_cast<float>(i) / static_cast<float>(segments);
        with->points.push_back(center + vector3{std::cos(angle) * radius, 0, std::sin(angle) * radius});
    }
}
