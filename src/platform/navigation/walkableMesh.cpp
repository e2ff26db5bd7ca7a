#include "platform/navigation/inside/walkableMesh.h"
#include "platform/navigation/inside/walker.h"
#include "platform/navigation/navigationLink.h"
#include "platform/physics/inside/physicsSystem.h"
#include "platform/physics/queries.h"

// A reference to a polygon has 22 bits for both.
static constexpr int mostTiles = 1 << 12, mostPolygons = 1 << 10;

tileStore walkableMesh::store_;

walkableMesh::walkableMesh() : mesh_(dtAllocNavMesh()), query_(dtAllocNavMeshQuery()) {
    dtNavMeshParams p{};
    p.tileWidth = p.tileHeight = groundTile::size;
    p.maxTiles = mostTiles;
    p.maxPolys = mostPolygons;
    mesh_->init(&p);
    query_->init(mesh_.get(), 4096);
    physicsSystem::get().watchGround();
}

void walkableMesh::changed(const bounds& b) {
    const vector3 reach{groundTile::border(), 0, groundTile::border()}, low = b.low() - reach, high = b.high() + reach;
    const float wide = (high.x - low.x) * (high.z - low.z) / (groundTile::size * groundTile::size);
    if (!(wide < 4.f * mostTiles)) return;    // nobody walks across that
    for (int x = groundTile::column(low.x); x <= groundTile::column(high.x); ++x)
        for (int z = groundTile::column(low.z); z <= groundTile::column(high.z); ++z) stale_.insert({x, z});
}
void walkableMesh::noteChanges() { for (const bounds& b : physicsSystem::get().takeGroundChanges()) changed(b); }

void walkableMesh::buildAll() {
    noteChanges();
    if (stale_.empty()) return;
    for (const place& p : stale_) build(p, true);
    stale_.clear();
    store_.save();
}
void walkableMesh::buildSome() {
    noteChanges();
    for (std::size_t count = stale_.empty() ? 0 : 1 + stale_.size() / 16; count--;) {
        build(*stale_.begin(), false);
        stale_.erase(stale_.begin());
    }
}

groundTile walkableMesh::contentOf(place at) const {
    groundTile t;
    t.x = at.first;
    t.z = at.second;
    const float size = groundTile::size, border = groundTile::border();
    const btVector3 low(static_cast<float>(t.x) * size - border, -1e6f, static_cast<float>(t.z) * size - border), high = low + btVector3(size + 2 * border, 2e6f, size + 2 * border);
    std::vector<const placedCollider*> here;
    physicsSystem::get().tree().inBox(low, high, [&](const placedCollider& c) { if (c.isGround) here.push_back(&c); });
    std::sort(here.begin(), here.end(), [](auto* a, auto* b) { return a->order < b->order; });
    for (const placedCollider* c : here) c->addTriangles(low, high, t.triangles);
    for (const auto& l : world().all<navigationLink>()) {
        if (!l->isEnabled() || !l->end) continue;
        groundTile::link way{l->object().transform.position(), l->end->position(), l->bothWays};
        if (place(groundTile::column(way.start.x), groundTile::column(way.start.z)) != at) continue;
        for (vector3* end : {&way.start, &way.end})  // onto the ground below them
            if (rayHit hit; castRay(*end + vector3::up * walker::step, vector3::down, hit, 2)) *end = hit.point;
        t.links.push_back(way);
    }
    return t;
}

void walkableMesh::build(place at, bool fromDisk) {
    const groundTile content = contentOf(at);
    std::string made;
    if (fromDisk && !content.triangles.empty()) {
        const std::uint64_t fingerprint = content.fingerprint();
        if (const std::string* known = store_.find(fingerprint)) made = *known;
        else store_.keep(fingerprint, made = content.build());
    } else made = content.build();
    if (const dtTileRef old = mesh_->getTileRefAt(at.first, at.second, 0)) mesh_->removeTile(old, nullptr, nullptr), ++version_;
    if (made.empty()) return;
    auto* data = static_cast<unsigned char*>(dtAlloc(static_cast<int>(made.size()), DT_ALLOC_PERM));
    std::copy(made.begin(), made.end(), data);
    if (dtStatusFailed(mesh_->addTile(data, static_cast<int>(made.size()), DT_TILE_FREE_DATA, 0, nullptr))) {
        dtFree(data);
        if (!std::exchange(full_, true)) logWarning("the scene is too large to find ways in all of it: " + std::to_string(mostTiles) + " squares of " + toText(groundTile::size) + " m are the most");
    }
    ++version_;
}

dtPolyRef walkableMesh::nearest(vector3 to, vector3 reach, vector3& on) const {
    dtPolyRef found = 0;
    vector3 point;
    query_->findNearestPoly(&to.x, &reach.x, &filter_, &found, &point.x);
    if (found) on = point;
    return found;
}
