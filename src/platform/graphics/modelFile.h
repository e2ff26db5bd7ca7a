#pragma once
#include "platform/graphics/mesh.h"

/// A glTF 2.0 file (.glb or .gltf) as this game sees it: mirrored into our left-handed space, UVs from the
/// bottom left. Movements are there for whoever plays them.
class modelFile {
public:
    /// Null, after a warning, when it is missing or damaged.
    static shared<const modelFile> read(const std::string& path);

    class node {
    public:
        std::string name;
        int parent = -1;
        vector3 position, scale = vector3::one;
        rotation orientation;
    };

    std::vector<node> nodes;  ///< At rest, below their parents.

    /// Moves one node, by one of the three lists.
    class track {
    public:
        int nodeIndex;
        std::vector<float> times;
        std::vector<vector3> positions, scales;
        std::vector<rotation> orientations;
    };

    class clip {
    public:
        std::string name;
        float length = 0;
        std::vector<track> tracks;
    };

    std::vector<clip> clips;

    /// All meshes as one, or only the one of that name; a list of triangles for each material.
    meshShape buildShape(const std::string& partName, std::vector<ref<material>>& materials) const;

private:
    class primitive {
    public:
        int nodeIndex;
        std::string meshName;
        int materialIndex;
        meshShape shape;
    };

    std::vector<primitive> primitives_;  // in the frame of their node, or with joints
    std::vector<ref<material>> materials_;
    matrix4 restMatrix(int nodeIndex) const;
    friend class modelReader;
};
