#include "core/MVX_Triangulator_Utils.h"
#include <limits>

static float cross(vector2 a, vector2 b) { return a.x * b.y - a.y * b.x; }

/// The shoelace formula.
float MVX_Triangulator_Utils::Area() const {
    float sum = 0;
    for (std::size_t p = m_points.size() - 1, q = 0; q < m_points.size(); p = q++) sum += cross(m_points[p], m_points[q]);
    return sum * 0.5f;
}

bool MVX_Triangulator_Utils::InsideTriangle(vector2 A, vector2 B, vector2 C, vector2 P) {
    return cross(C - B, P - B) >= 0 && cross(B - A, P - A) >= 0 && cross(A - C, P - C) >= 0;
}

bool MVX_Triangulator_Utils::Snip(int u, int v, int w, int n, const std::vector<int>& V) const {
    const vector2 A = m_points[V[u]], B = m_points[V[v]], C = m_points[V[w]];
    if (cross(B - A, C - A) < std::numeric_limits<float>::denorm_min()) return false;  // it bends inward, or not at all
    for (int p = 0; p < n; ++p)
        if (p != u && p != v && p != w && InsideTriangle(A, B, C, m_points[V[p]])) return false;
    return true;
}

std::vector<int> MVX_Triangulator_Utils::Triangulate() const {
    std::vector<int> triangles;
    int remaining = static_cast<int>(m_points.size());
    if (remaining < 3) return triangles;
    std::vector<int> V(remaining);  // always walked counter-clockwise
    const bool isCounterClockwise = Area() > 0;
    for (int i = 0; i < remaining; ++i) V[i] = isCounterClockwise ? i : remaining - 1 - i;

    int tries = 2 * remaining;
    for (int v = remaining - 1; remaining > 2;) {
        if (tries-- <= 0) return triangles;  // the outline crosses itself
        const int u = v < remaining ? v : 0;
        v = u + 1 < remaining ? u + 1 : 0;
        const int w = v + 1 < remaining ? v + 1 : 0;
        if (!Snip(u, v, w, remaining, V)) continue;
        triangles.insert(triangles.end(), {V[u], V[v], V[w]});
        V.erase(V.begin() + v);
        tries = 2 * --remaining;
    }
    std::reverse(triangles.begin(), triangles.end());
    return triangles;
}
