#pragma once
#include "platform/math/shapes.h"
#include "platform/navigation/inside/detour.h"
#include "platform/navigation/inside/tileBuilder.h"
#include "platform/navigation/inside/tileStore.h"
#include <future>
#include <set>

/// The ground on which ways are found, in square tiles. A tile is worked out anew when something in it has changed.
class walkableMesh {
public:
    walkableMesh();
    void buildAll();                          ///< Whatever is not up to date, in one go.
    void buildSome();                         ///< Takes its turn in a frame: others work tiles out meanwhile.
    void noteChanges();
    void markDirty(const bounds&);
    unsigned version() const { return version_; }      ///< Another one after each change.

    dtNavMeshQuery& query() const { return *query_; }
    const dtQueryFilter& filter() const { return filter_; }
    /// At most `extent` away; 0 when there is none.
    dtPolyRef nearest(vector3 to, vector3 reach, vector3& on) const;
    /// The height of the real ground there; the mesh lies up to a cell above it.
    static float groundHeightAt(vector3 onMesh);

private:
    using tileCoordinates = std::pair<int, int>;        // x and z of a tile
    struct tileJob { tileCoordinates at; std::future<std::string> made; unsigned due; };
    groundTile contentOf(tileCoordinates) const;
    void put(tileCoordinates, const std::string& made);

    owned<dtNavMesh, dtFreeNavMesh> mesh_;
    owned<dtNavMeshQuery, dtFreeNavMeshQuery> query_;
    dtQueryFilter filter_;
    std::set<tileCoordinates> stale_;
    tileCoordinates begunLast_;
    static tileStore store_;
    std::vector<tileJob> jobs_;
    unsigned version_ = 0, frame_ = 0;
    bool full_ = false;
};
