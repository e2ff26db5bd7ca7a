#pragma once
#include "platform/graphics/font.h"
#include "platform/graphics/renderer.h"

/// What is made anew for each camera: quads in the world that turn toward it.
class billboards {
public:
    vector3 eye, right, up, forward;             ///< The camera's place and axes.
    const class frustum* viewFrustum = nullptr;  ///< What it sees, while sprites are added.
    float zoom = 1;                              ///< Magnification compared with a usual view.

    struct vertex {
        vector3 position;
        vector2 uv;
        std::uint32_t tint;
    };

    struct quadRun {
        ref<material> quadMaterial;
        int firstQuad, quadCount;
        bool isText = false;
    };

    std::vector<vertex> vertices;
    std::vector<quadRun> quadRuns;

    /// A run of letters that gives way to nearer ones: its middle and half its size as the view sees them, one metre ahead.
    struct label {
        float eyeDistance;
        vector2 center, halfSize;
        int runIndex;
    };

    std::vector<label> labels;

    void clear();
    int beginRun(const renderer&);  ///< The quads that follow belong to it. Returns its index.
    void addQuad(vector3 bottomLeft, vector3 topLeft, vector3 topRight, vector3 bottomRight, vector2 uvLow, vector2 uvHigh, color);
    /// The last quads once more, so far aside and in another colour.
    void repeatLastQuads(int count, vector3 offset, color);

    /// A point of a band through the world that is turned toward the camera.
    struct ribbonPoint {
        vector3 position;
        float width;
        color tint;
        float u;
    };

    void addRibbon(const ribbonPoint* points, int count);

    void fadeCoveredLabels();

private:
    void add(const std::array<vertex, 4>&);
};
