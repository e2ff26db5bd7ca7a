#pragma once
#include "ai/graph/contexts.h"
#include "platform/navigation/paths.h"
#include "platform/scene/component.h"
#include "platform/scene/layers.h"

namespace PlixModules::PlixCognet::Content {

class NavAgentMovement;

namespace Scanners {

/// A vehicle stands for whoever drives it, since his own colliders rest.
ref<sceneObject> driverOrSelf(const ref<sceneObject>& object);

/// Finds what is `IScannable` around a place.
class PhysicsEnvironmentScanner : public component, public IEnvironmentScanner {
public:
    layerMask scannerLayerMask = layerMask::all;
    int bufferSize = 100;  ///< Colliders that one scan can see.

    const std::vector<ref<objectBase>>& ScanEnvironment(vector3 position, float range) override;

private:
    void created() override;
    std::vector<ref<collider>> resultsBuffer;
    std::vector<ref<objectBase>> objects;
};

/// Finds the points of a square grid around a place on which somebody could stand.
class PhysicsMovementScanner : public component, public IMovementScanner {
public:
    layerMask obstaclesLayerMask = layersCalled("Obstacle");  ///< What blocks a point, except its own destination's blocker.
    layerMask groundLayerMask{1};
    float rayHeight = 3;          ///< Metres above the middle from where it looks down.
    float scannerResolution = 2;  ///< Metres from point to point.
    bool drawDebugRays = false;   ///< Does nothing.

    const positionList& FindWalkablePositions(vector3 position, float range) override;
    void SetPositionForLoadBalancedScanning(vector3 position, float range) override;
    bool FindWalkablePositionsLoadBalanced(positionList& found, int scans) override;

private:
    void created() override;
    void ScanPosition(vector3 center, int gridX, int gridY);
    bool isBlocked(vector3 point) const;
    bool isReachable(vector3 point);
    navigationPath path;  // of the last point
    ref<NavAgentMovement> ownMovement;
    positionList nonBlockedPositions = std::make_shared<std::vector<vector3>>();
    vector3 centerPosLb;
    int scansCountLb = 0, xLb = 0, yLb = 0;
};

}
}
