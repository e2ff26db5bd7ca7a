#pragma once
#include "platform/navigation/inside/pathFollower.h"
#include "platform/navigation/inside/walkableMesh.h"
#include "platform/navigation/navigationAgent.h"
#include "platform/platform.h"
#include <DetourProximityGrid.h>
#include <span>

/// The navigation's part in a frame: the mesh follows the scene, and agents walk.
class navigationSystem : public frameSystem {
public:
    navigationSystem();
    static navigationSystem& get();
    walkableMesh& mesh();  ///< Worked out when somebody first asks for it.

    void afterSteps() override;
    void sceneCleared() override;
    void add(navigationAgent&);
    void remove(navigationAgent&);

    void markLinkDirty(vector3 at) {
        if (mesh_) mesh_->markDirty({at, {}});
    }

    /// Through which polygons a path leads. Answers how many.
    int findCorridor(vector3 from, vector3 to, pathStatus&, vector3& startOnMesh, vector3& endOnMesh, std::span<dtPolyRef>) const;

private:
    vector3 avoidOthers(navigationAgent&, vector3 wantedVelocity);

    std::unique_ptr<walkableMesh> mesh_;
    componentList<navigationAgent> agents_;
    owned<dtProximityGrid, dtFreeProximityGrid> proximityGrid_;
};
