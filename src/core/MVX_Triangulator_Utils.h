#pragma once
#include "platform/math/math.h"
#include <vector>

/// Cuts a simple polygon into triangles, ear by ear.
class MVX_Triangulator_Utils {
public:
    explicit MVX_Triangulator_Utils(std::vector<vector2> points) : m_points(std::move(points)) {}

    std::vector<int> Triangulate() const;  ///< Three indices a triangle; what could be cut when the outline crosses itself.
    float Area() const;                    ///< Positive when the points run counter-clockwise.
    bool Snip(int u, int v, int w, int n, const std::vector<int>& V) const;  ///< Whether this corner can be cut off.
    static bool InsideTriangle(vector2 A, vector2 B, vector2 C, vector2 P);  ///< Its edges included.

private:
    std::vector<vector2> m_points;
};
