/*
 * Keeps a Detour mesh in step with the ground, tile by tile. Changes of the ground gather in
 * dirtyTiles_; buildDirtyTiles works them all off within the call, with the help of the stored
 * tiles, while updateTileJobs spreads them over frames as background jobs. Both collect the
 * geometry on the calling thread, leave only the building to others, and end in replaceTile, the
 * one place that changes the tiles of the mesh and raises version_.
 */
#include "platform/navigation/inside/walkableMesh.h"
#include "platform/navigation/inside/agentLimits.h"
#include "platform/navigation/navigationLink.h"
#include "platform/physics/navigationGround.h"
#include "platform/physics/queries.h"
#include <thread>

// Detour's reference to a polygon has 22 bits for the numbers of tile and polygon together.
static constexpr int maxTiles = 1 << 12, maxPolygonsPerTile = 1 << 10;

// Shared by all meshes, so what was read or built for one serves the next.
tileStore walkableMesh::store_;

walkableMesh::walkableMesh() : mesh_(dtAllocNavMesh()), query_(dtAllocNavMeshQuery()) {
    dtNavMeshParams p{};
    p.tileWidth = p.tileHeight = groundTile::size;
    p.maxTiles = maxTiles;
    p.maxPolys = maxPolygonsPerTile;
    mesh_->init(&p);
    // A search may use 4096 nodes; one that runs out of them ends in a partial path.
    query_->init(mesh_.get(), 4096);
    navigationGround::watchChanges();
}

void walkableMesh::markDirty(const bounds& b) {
    // A tile is built from geometry that reaches borderWidth past its edges, so a change just
    // outside it makes it dirty too.
    const vector3 border{groundTile::borderWidth(), 0, groundTile::borderWidth()}, low = b.low() - border, high = b.high() + border;
    const float tileCount = (high.x - low.x) * (high.z - low.z) / (groundTile::size * groundTile::size);
    if (!(tileCount < 4.f * maxTiles)) return;  // nobody walks across that
    for (int x = groundTile::coordinateAt(low.x); x <= groundTile::coordinateAt(high.x); ++x)
        for (int z = groundTile::coordinateAt(low.z); z <= groundTile::coordinateAt(high.z); ++z) dirtyTiles_.insert({x, z});
}

void walkableMesh::markChangesDirty() {
    for (const bounds& b : navigationGround::takeChanges()) markDirty(b);
}

void walkableMesh::buildDirtyTiles() {
    markChangesDirty();
    // Waits for the jobs still running and puts their tiles in first; a place that is dirty as
    // well gets its newer tile further down.
    for (tileJob& job : std::exchange(jobs_, {})) replaceTile(job.at, job.tileData.get());
    const std::vector<tileCoordinates> places(dirtyTiles_.begin(), dirtyTiles_.end());
    std::vector<groundTile> tiles;
    std::vector<std::string> tileData(places.size());
    std::vector<std::uint64_t> fingerprints;
    std::vector<std::size_t> tilesToBuild;
    for (std::size_t i = 0; i < places.size(); ++i) {
        tiles.push_back(collectGeometry(places[i]));
        fingerprints.push_back(tiles[i].fingerprint());
        if (const std::string* storedData = store_.find(fingerprints[i]); storedData && tiles[i].isValidData(*storedData))
            tileData[i] = *storedData;
        else if (!tiles[i].triangleVertices.empty()) tilesToBuild.push_back(i);
    }
    const std::size_t workers = std::min<std::size_t>({tilesToBuild.size(), std::max(1u, std::thread::hardware_concurrency()), 8});
    std::vector<std::future<void>> running;
    for (std::size_t w = 0; w < workers; ++w)
        running.push_back(std::async(std::launch::async, [&, w] {
            // Of 10 tiles, the first of 4 workers builds numbers 0, 4 and 8. No two write the same
            // element of tileData, and nothing resizes it meanwhile, so no lock is needed.
            for (std::size_t i = w; i < tilesToBuild.size(); i += workers)
                tileData[tilesToBuild[i]] = tiles[tilesToBuild[i]].buildDetourData();
        }));
    for (auto& r : running) r.get();
    for (const std::size_t i : tilesToBuild) store_.add(fingerprints[i], tileData[i]);
    for (std::size_t i = 0; i < places.size(); ++i) replaceTile(places[i], tileData[i]);
    dirtyTiles_.clear();
    store_.save();
}

/// A tile is put in a fixed number of frames after it was begun, so that every run goes the same way.
void walkableMesh::updateTileJobs() {
    constexpr unsigned framesUntilDue = 5;
    markChangesDirty();
    ++frame_;
    for (tileJob& job : jobs_)
        if (job.dueFrame == frame_) replaceTile(job.at, job.tileData.get());
    std::erase_if(jobs_, [this](const tileJob& job) { return job.dueFrame == frame_; });
    // An eighth of the dirty tiles, but at least two: 40 allow 5 jobs at a time, 8 allow 2.
    const std::size_t maxJobs = std::max<std::size_t>(2, dirtyTiles_.size() / 8);
    auto next = dirtyTiles_.upper_bound(lastStartedTile_);  // in turns, or what always moves would keep the others waiting
    for (std::size_t tilesLeft = dirtyTiles_.size(); tilesLeft && jobs_.size() < maxJobs; --tilesLeft) {
        if (next == dirtyTiles_.end()) next = dirtyTiles_.begin();
        const tileCoordinates at = *next;
        // A tile whose job is not yet put in stays dirty and waits for its next one, so there are
        // never two jobs for one place.
        if (std::any_of(jobs_.begin(), jobs_.end(), [at](const tileJob& job) { return job.at == at; })) {
            ++next;
            continue;
        }
        // The capture is filled here, before the thread starts, so the job works on its own copy
        // while the world moves on.
        jobs_.push_back({at, std::async(std::launch::async, [content = collectGeometry(at)] { return content.buildDetourData(); }),
                frame_ + framesUntilDue});
        lastStartedTile_ = at;
        next = dirtyTiles_.erase(next);
    }
}

groundTile walkableMesh::collectGeometry(tileCoordinates at) const {
    groundTile t;
    t.x = at.first;
    t.z = at.second;
    const float size = groundTile::size, borderWidth = groundTile::borderWidth();
    const vector3 low(static_cast<float>(t.x) * size - borderWidth, -1e6f, static_cast<float>(t.z) * size - borderWidth);
    navigationGround::addTriangles(low, low + vector3(size + 2 * borderWidth, 2e6f, size + 2 * borderWidth), t.triangleVertices);
    for (const auto& l : world().all<navigationLink>()) {
        if (!l->isEnabled() || !l->end) continue;
        groundTile::link link{l->object().transform.position(), l->end->position(), l->bothWays};
        // A link belongs to the tile in which it starts; otherwise each tile would add it again.
        if (tileCoordinates(groundTile::coordinateAt(link.start.x), groundTile::coordinateAt(link.start.z)) != at) continue;
        for (vector3* end : {&link.start, &link.end})  // onto the ground below them
            if (rayHit hit; castRay(*end + vector3::up * agentLimits::stepHeight, vector3::down, hit, 2)) *end = hit.point;
        t.links.push_back(link);
    }
    return t;
}

void walkableMesh::replaceTile(tileCoordinates at, const std::string& tileData) {
    // The old tile has to go first, as Detour holds one tile for each place and layer. Removing
    // and adding each raise version_, so a replacement raises it twice.
    if (const dtTileRef old = mesh_->getTileRefAt(at.first, at.second, 0)) mesh_->removeTile(old, nullptr, nullptr), ++version_;
    if (tileData.empty()) return;
    auto* data = static_cast<unsigned char*>(dtAlloc(static_cast<int>(tileData.size()), DT_ALLOC_PERM));
    std::copy(tileData.begin(), tileData.end(), data);
    // With DT_TILE_FREE_DATA Detour frees the bytes when the tile is removed, hence dtAlloc above.
    // If addTile fails they are still ours to free.
    if (dtStatusFailed(mesh_->addTile(data, static_cast<int>(tileData.size()), DT_TILE_FREE_DATA, 0, nullptr))) {
        dtFree(data);
        if (!std::exchange(hasWarnedTileLimit_, true))
            logWarning("the scene is too large to find ways in all of it: " + std::to_string(maxTiles) + " squares of "
                    + toText(groundTile::size) + " m are the most");
    }
    ++version_;
}

dtPolyRef walkableMesh::nearestPolygon(vector3 to, vector3 extent, vector3& closest) const {
    dtPolyRef found = 0;
    vector3 point;
    query_->findNearestPoly(&to.x, &extent.x, &filter_, &found, &point.x);
    if (found) closest = point;
    return found;
}

float walkableMesh::groundHeightAt(vector3 onMesh) {
    const vector3 above = onMesh + vector3::up * agentLimits::stepHeight;
    // Searches from one step above the mesh to one step below. With a step of 0.5 and the mesh at
    // 2 it starts at 2.5: ground 0.7 further down gives 1.8, and a negative distance gives the
    // mesh's own 2.
    const float distanceDown = navigationGround::distanceBelow(above, 2 * agentLimits::stepHeight);
    return distanceDown < 0 ? onMesh.y : above.y - distanceDown;
}
