#pragma once
#include "platform/graphics/mesh.h"
#include <map>
#include <tuple>

/// A shape, parted by a plane. Each half is closed by a face of its own, the last of its parts.
class meshHalves {
public:
    meshHalves(const meshShape& whole, vector3 point, vector3 normal, color insideColor = color::white);
    bool areThickerThan(float thickness) const;  ///< Both, measured from the plane.
    meshShape upper, lower;                      ///< The upper one lies where the normal points.

private:
    // of the cut, as the upper half's faces go along it
    struct edge {
        vector3 from, to;
    };

    struct halfBuilder {
        meshShape& half;
        bool isUpper;
        std::vector<int> vertexMap;
    };

    static int addVertexBetween(const meshShape& whole, meshShape& half, int a, int b, float fraction);
    int findOrAddVertex(halfBuilder&, int vertex) const;
    int addCrossing(halfBuilder&, int a, int b) const;
    void addClippedTriangle(halfBuilder&, const int* triangle, int submesh);
    void capHoles(vector3 normal);
    void capLoop(const std::vector<edge>& loop, vector3 normal);
    const meshShape& whole_;
    color insideColor_;
    std::vector<float> heights_;  // of its vertices over the plane
    std::vector<edge> cutEdges_;
};
