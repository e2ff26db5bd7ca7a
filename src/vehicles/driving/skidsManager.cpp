/*
 * Keeps skid marks as a ring of sections that are numbered on without end and lie at their number
 * modulo the ring's size. `AddSkidMark` links each section to the one whose number the caller
 * hands back, and `lateFrame` rebuilds the whole mesh when something was added.
 */
#include "vehicles/driving/skidsManager.h"
#include "platform/graphics/meshRenderer.h"

void skidsManager::created() {
    // At least one slot, because `sectionByNumber` takes the remainder by this size.
    skidmarks.resize(std::max(maxMarks, 1));
    if (!originalMesh) return;
    originalMesh->transform.setParent(&object().transform);
    originalMesh->transform.setPose({}, {});  // the marks lie in the world
    if (const auto markRenderer = originalMesh->get<meshRenderer>()) currentMesh = markRenderer->useOwnMesh();
}

int skidsManager::AddSkidMark(vector3 pos, vector3 normal, float intensity, int lastIndex) {
    if (!skidsEnabled || intensity < 0 || skidmarks.empty()) return -1;
    markSection& s = sectionByNumber(numMarks);
    s = {};
    s.position = pos + normal * groundOffset;
    s.normal = normal;
    s.intensity = std::min(intensity, 1.f);
    // With 1000 slots and 1500 marks, the new piece overwrites number 500, so only 501 and later
    // can be its predecessor.
    s.lastIndex = lastIndex > numMarks - static_cast<int>(skidmarks.size()) ? lastIndex : -1;  // it may have been forgotten
    if (s.lastIndex >= 0) {
        markSection& before = sectionByNumber(s.lastIndex);
        const vector3 side = normalized(cross(s.position - before.position, normal));
        s.positionLeft = s.position + side * (markWidth / 2);
        s.positionRight = s.position - side * (markWidth / 2);
        s.tangent = side;
        // The first piece of a mark had no direction yet, so it gets its edges from the second.
        if (before.lastIndex < 0) {
            before.positionLeft = before.position + side * (markWidth / 2);
            before.positionRight = before.position - side * (markWidth / 2);
            before.tangent = side;
        }
    }
    updated = true;
    return numMarks++;
}

void skidsManager::lateFrame() {
    // who carries it has moved
    if (originalMesh && !(originalMesh->transform.position() == vector3())) originalMesh->transform.setPose({}, {});
    if (!skidsEnabled || !std::exchange(updated, false) || !currentMesh) return;
    meshShape shape;
    shape.submeshIndices.resize(1);
    const int capacity = static_cast<int>(skidmarks.size());
    for (int i = std::max(0, numMarks - capacity); i < numMarks; ++i) {
        const markSection& s = sectionByNumber(i);
        // A predecessor that was overwritten has its slot filled by another piece, and joining
        // them would draw a strip across the scene.
        if (s.lastIndex < 0 || s.lastIndex <= numMarks - capacity) continue;
        const markSection& before = sectionByNumber(s.lastIndex);
        const int firstVertex = static_cast<int>(shape.positions.size());
        for (const markSection* section : {&before, &s})
            for (const bool left : {true, false}) {
                shape.positions.push_back(left ? section->positionLeft : section->positionRight);
                shape.normals.push_back(section->normal);
                shape.colors.push_back(color::black.withAlpha(section->intensity));
                shape.uvs.push_back({left ? 0.f : 1.f, section == &s ? 1.f : 0.f});
            }
        // Corners 0 and 1 are left and right of the earlier piece, 2 and 3 of the later; two
        // triangles share the edge from 1 to 2.
        for (const int corner : {0, 2, 1, 2, 3, 1}) shape.submeshIndices[0].push_back(firstVertex + corner);
    }
    currentMesh->setShape(std::move(shape));
}
