#include "online/MineGizmoHelper.h"
#include "platform/graphics/lineDrawer.h"

void MineGizmoHelper::DrawnGizmoCircle(ref<lineDrawer> drawer, vector3 center, float radius, color c, int segments) {
    if (!drawer || segments < 1) return;
    drawer->startColor = drawer->endColor = c;
    for (int i = 0; i <= segments; ++i) {
        const float angle = 2 * pi * static_cast<float>(i) / static_cast<float>(segments);
        drawer->points.push_back(center + vector3{std::cos(angle) * radius, 0, std::sin(angle) * radius});
    }
}
