#pragma once
#include "platform/graphics/material.h"
#include "platform/math/matrix.h"
#include "platform/math/shapes.h"
#include "platform/scene/asset.h"
#include <array>

/// What a mesh is made of. Front faces run clockwise, seen from the front: normal = (b - a) × (c - a).
/// Lists that are empty are worked out or left white.
class meshShape {
public:
    std::vector<vector3> positions, normals;
    std::vector<vector2> uvs;  ///< On the texture, in metres for the primitives.
    std::vector<color> colors;
    std::vector<std::vector<int>> submeshIndices;  ///< Three numbers each; a list for each material.

    // Joints: only meshes with a skeleton have them.
    class joint {
    public:
        std::string name;
        int parent = -1;
        matrix4 inverseBind;
        vector3 position, scale = vector3::one;
        rotation orientation;
    };

    std::vector<joint> joints;  ///< `inverseBind` leads into its frame; its pose at rest is relative to its parent.
    std::vector<std::array<std::uint8_t, 4>> jointIndices;
    std::vector<std::array<float, 4>> jointWeights;

    void computeNormals();  ///< Smooth over shared vertices.
    bounds box() const;
};

/// A shape on the graphics card. Data names a file ("models/crate.glb", one part of it: "models/town.glb#roof") or a
/// primitive with its size in metres, its centre or, for ramp and stairs, the middle of its foot in the origin:
///     "box 2 1 4" · "sphere 0.5" (radius) · "capsule 0.4 1.8" (radius, height) · "cylinder 0.5 2" · "cone 0.5 1"
///     "tube 1 4 0.1" (radius, height, how thick its wall is) · "plane 10 10" · "ramp 2 1 4" · "stairs 2 1 4" (width, height,
///     depth) · without sizes each is one metre large.
class mesh : public asset {
public:
    const meshShape& shape() const { return shape_; }

    void setShape(meshShape);  ///< Replaces all of it; missing normals are computed.

    const bounds& box() const { return box_; }

    unsigned version() const { return version_; }  ///< Another number after each setShape.

    float jointRadius() const { return jointRadius_; }  ///< How far its vertices lie from the joints that hold them.

    const std::vector<ref<material>>& materials() const { return materials_; }  ///< That its file gives it, part by part.

protected:
    bool load(const std::string& path) override;
    std::string closestExistingName() const override;

private:
    friend class gpuMesh;
    meshShape shape_;
    bounds box_;
    float jointRadius_ = 0;
    unsigned version_ = 0;
    std::vector<ref<material>> materials_;
    mutable shared<class gpuMesh> gpuCopy_;
};
