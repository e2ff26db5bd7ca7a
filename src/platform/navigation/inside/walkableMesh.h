#pragma once
#include "platform/math/shapes.h"
#include "platform/navigation/inside/detour.h"
#include "platform/navigation/inside/groundTile.h"
#include "platform/navigation/inside/tileStore.h"
#include <future>
#include <set>

/// The ground on which ways are found, in square tiles. A tile is worked out anew when something in it has changed.
class walkableMesh {
public:
    walkableMesh();
    void buildDirtyTiles();  ///< Whatever is not up to date, in one go.
    void updateTileJobs();   ///< Takes its turn in a frame: others work tiles out meanwhile.
    void markChangesDirty();
    void markDirty(const bounds&);

    unsigned version() const { return version_; }  ///< Another one after each change.

    dtNavMeshQuery& query() const { return *query_; }

    const dtQueryFilter& filter() const { return filter_; }

    /// At most `extent` away; 0 when there is none.
    dtPolyRef nearestPolygon(vector3 to, vector3 extent, vector3& closest) const;
    /// The height of the real ground there; the mesh lies up to a cell above it.
    static float groundHeightAt(vector3 onMesh);

private:
    using tileCoordinates = std::pair<int, int>;  // x and z of a tile

    struct tileJob {
        tileCoordinates at;
        std::future<std::string> tileData;
        unsigned dueFrame;
    };

    groundTile collectGeometry(tileCoordinates) const;
    void replaceTile(tileCoordinates, const std::string& tileData);

    owned<dtNavMesh, dtFreeNavMesh> mesh_;
    owned<dtNavMeshQuery, dtFreeNavMeshQuery> query_;
    dtQueryFilter filter_;
    std::set<tileCoordinates> dirtyTiles_;
    tileCoordinates lastStartedTile_;
    static tileStore store_;
    std::vector<tileJob> jobs_;
    unsigned version_ = 0, frame_ = 0;
    bool hasWarnedTileLimit_ = false;
};
