#pragma once
#include "platform/math/math.h"

/// Sixteen numbers, column by column. Projections look along +z, as everything here does; a point's fourth
/// number after a perspective is its depth.
class matrix4 {
public:
    float m[16] = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};
    matrix4 operator*(const matrix4&) const;  ///< First the right one, then this.

    struct point4 {
        float x, y, z, w;
    };

    point4 operator*(vector3 point) const;

    static matrix4 perspective(float verticalDegrees, float aspect, float nearest, float farthest);
    static matrix4 orthographic(float left, float right, float bottom, float top, float nearest, float farthest);
    static matrix4 fromAxes(vector3 x, vector3 y, vector3 z, vector3 position);
    static matrix4 viewFrom(vector3 position, rotation);  ///< From the world into the frame of somebody there.
};

matrix4 inverse(const matrix4&);                               ///< One that has none gives the identity.
matrix4 lerp(const matrix4&, const matrix4&, float fraction);  ///< Number by number.
