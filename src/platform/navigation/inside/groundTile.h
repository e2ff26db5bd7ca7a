#pragma once
#include "platform/math/shapes.h"
#include <cstdint>
#include <string>
#include <vector>

/// One square of the ground: what stands on it, and the ways between.
struct groundTile {
    static constexpr float size = 12.8f;
    int x = 0, z = 0;
    std::vector<vector3> triangleVertices;  ///< Three corners each, the front clockwise; also from a little beyond its edges.

    struct link {
        vector3 start, end;
        bool bothWays;
    };

    std::vector<link> links;  ///< Those that start here.

    static float borderWidth();                           ///< How far beyond.
    static int coordinateAt(float position);              ///< In which row of tiles a place lies, along x or z.
    std::uint64_t fingerprint() const;                    ///< The same for the same content.
    std::string buildDetourData() const;                  ///< As Detour takes it; empty when nobody can walk here.
    bool isValidData(std::string_view detourData) const;  ///< Whether it is sound and for this place: Detour checks nothing.
};
