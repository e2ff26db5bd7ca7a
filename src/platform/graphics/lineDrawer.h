#pragma once
#include "platform/graphics/renderer.h"

/// A line through points, turned toward the camera.
class lineDrawer : public renderer {
public:
    std::vector<vector3> points;  ///< May be empty.
    bool inWorld = true;          ///< Otherwise the points are in its object's own frame.
    bool closed = false;
    float startWidth = 0.1f, endWidth = 0.1f;  ///< Metres.
    ::color startColor, endColor;

    int pointCount() const { return static_cast<int>(points.size()); }

    void setPointCount(int);
    void setPoint(int index, vector3);  ///< One that is not there is ignored.

    void setPoints(const std::vector<vector3>& p) { points = p; }

    void setPoints(std::initializer_list<vector3> p) { points = p; }

    void setWidth(float w) { startWidth = endWidth = w; }

    bounds box() const override;

protected:
    ref<material> defaultMaterial(int part) const override;
    void addQuads(billboards&) const override;
};
