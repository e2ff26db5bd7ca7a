/*
 * Turns a graphics mesh into data for collisions, shared by its users. of() copies the vertices
 * and the valid triangles and caches them per mesh and version; bulletShape and hull derive the
 * concave and the convex form when first asked and keep them. Both work from the stored arrays,
 * which must therefore stay as they are once a shape is built.
 */
#include "platform/physics/inside/collisionMesh.h"
#include "platform/graphics/mesh.h"
#include <BulletCollision/CollisionDispatch/btInternalEdgeUtility.h>
#include <BulletCollision/CollisionShapes/btShapeHull.h>
#include <LinearMath/btConvexHullComputer.h>

collisionMesh::collisionMesh(std::vector<vector3> v, std::vector<int> t) : vertices(std::move(v)), triangles(std::move(t)) {}

shared<const collisionMesh> collisionMesh::of(const mesh& m) {
    struct cacheEntry {
        handle id;
        unsigned version;
        std::weak_ptr<const collisionMesh> collision;
    };

    // Weak pointers let a collision mesh die with its last user. A slot may pass to another mesh,
    // hence the comparison of the whole id and the version.
    static std::unordered_map<std::uint32_t, cacheEntry> cache;
    cacheEntry& entry = cache[m.id().slot];
    if (auto cached = entry.collision.lock(); cached && entry.id == m.id() && entry.version == m.version()) return cached;
    std::vector<int> indices;
    const int vertexCount = static_cast<int>(m.shape().positions.size());
    // Triangles with an index out of range are left out, as Bullet would read beyond the vertices;
    // so is an incomplete rest at the end of a submesh.
    for (const auto& submesh : m.shape().submeshIndices)
        for (std::size_t i = 0; i + 2 < submesh.size(); i += 3)
            if (std::all_of(&submesh[i], &submesh[i] + 3, [&](int x) { return x >= 0 && x < vertexCount; }))
                indices.insert(indices.end(), &submesh[i], &submesh[i] + 3);
    auto created = std::make_shared<const collisionMesh>(m.shape().positions, std::move(indices));
    entry = {m.id(), m.version(), created};
    return created;
}

btBvhTriangleMeshShape* collisionMesh::bulletShape() const {
    if (bulletShape_ || triangles.empty()) return bulletShape_.get();
    btIndexedMesh indexedMesh;
    indexedMesh.m_numTriangles = static_cast<int>(triangles.size() / 3);
    // Bullet keeps these pointers and copies nothing, so the arrays have to outlive the shape.
    indexedMesh.m_triangleIndexBase = reinterpret_cast<const unsigned char*>(triangles.data());
    indexedMesh.m_triangleIndexStride = 3 * sizeof(int);
    indexedMesh.m_numVertices = static_cast<int>(vertices.size());
    indexedMesh.m_vertexBase = reinterpret_cast<const unsigned char*>(vertices.data());
    indexedMesh.m_vertexStride = sizeof(vector3);
    meshInterface_.addIndexedMesh(indexedMesh);
    bulletShape_ = std::make_unique<btBvhTriangleMeshShape>(&meshInterface_, true);
    bulletShape_->setMargin(shapeMargin);
    btGenerateInternalEdgeInfo(bulletShape_.get(), &edgeInfo_);  // what slides over the edges between triangles must not stumble
    return bulletShape_.get();
}

const std::vector<btVector3>& collisionMesh::hull() const {
    if (!hull_.empty() || vertices.empty()) return hull_;
    btConvexHullComputer computer;
    computer.compute(&vertices[0].x, sizeof(vector3), static_cast<int>(vertices.size()), 0, 0);
    for (int i = 0; i < computer.vertices.size(); ++i) hull_.push_back(computer.vertices[i]);
    // btShapeHull keeps the outermost points in a fixed set of directions, which bounds the cost
    // of later searches. If it fails, the full hull stays.
    if (hull_.size() > 60) {
        btConvexHullShape full(&hull_[0].x(), static_cast<int>(hull_.size()));
        btShapeHull simple(&full);
        if (simple.buildHull(0)) hull_.assign(simple.getVertexPointer(), simple.getVertexPointer() + simple.numVertices());
    }
    return hull_;
}
