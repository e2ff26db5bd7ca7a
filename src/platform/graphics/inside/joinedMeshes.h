#pragma once
#include "platform/graphics/material.h"
#include "platform/graphics/mesh.h"

/// Things that look alike and rest close together, or move, as a single mesh: one call draws them all. Its vertices
/// know their instance's slot, and the shaders read from a list where that one stands. One that leaves frees its slot, but
/// its vertices stay there for the next one with the same mesh, until no other slot is left.
class joinedMeshes {
public:
    static constexpr int maxInstances = 256;  ///< As many as the shaders' list has; see data/shaders/frame/vertex.glsl.
    int add(const ref<mesh>&, int part, const ref<material>& mat);  ///< Its slot.
    void remove(int slot);

    bool hasRoomFor(const ref<mesh>& newMesh, int part) const { return freeSlotFor(newMesh, part) < maxInstances; }

    bool isEmpty() const { return !usedCount_; }

    const gpuMesh& ensureUploaded();  ///< Made anew when a new shape has come.

    struct instance {
        ref<mesh> sourceMesh;
        int part = 0;
        unsigned meshVersion = 0;
        ref<material> sourceMaterial;
        bool isUsed = false;

        bool isOutdated() const { return !sourceMesh || meshVersion != sourceMesh->version(); }

        bool matches(const ref<mesh>& other, int otherPart) const { return sourceMesh == other && part == otherPart && !isOutdated(); }
    };

    const std::vector<instance>& instances() const { return instances_; }

    const std::vector<ref<material>>& materials() const { return materials_; }  ///< Each that one of them has, or had.

private:
    int freeSlotFor(const ref<mesh>&, int part) const;
    std::vector<instance> instances_;
    std::vector<ref<material>> materials_;
    int usedCount_ = 0;
    bool isUploaded_ = false;  // the card has all of them
    shared<gpuMesh> gpuCopy_;
};
