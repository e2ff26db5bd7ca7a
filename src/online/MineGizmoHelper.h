#pragma once
#include "platform/math/math.h"
#include "platform/scene/ref.h"

class lineDrawer;

/// Debug circles.
class MineGizmoHelper {
public:
    /// A horizontal polygon; its first corner lies along x.
    static void DrawnGizmoCircle(ref<lineDrawer> drawer, vector3 center, float radius, color, int segments);
};
