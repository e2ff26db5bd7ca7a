/*
 * Asks the physics two things about a place: which scannable objects are near it, and on which
 * points of a grid somebody could stand. A point counts when a ray down finds ground, nothing
 * blocks it there and a complete path leads to it. The grid is walked in one call, or
 * SetPositionForLoadBalancedScanning starts it and repeated calls of
 * FindWalkablePositionsLoadBalanced carry it on. Both ways fill the same list, so starting one
 * ends the list of the other.
 */
#include "ai/graph/agent/scanners.h"
#include "ai/graph/agent/NavAgentMovement.h"
#include "damage/applyDamage.h"
#include "damage/health.h"
#include "platform/physics/collider.h"
#include "platform/physics/queries.h"

namespace PlixModules::PlixCognet::Content::Scanners {

ref<sceneObject> driverOrSelf(const ref<sceneObject>& object) {
    const auto driver = applyDamage::getVehicleDriver(object);
    const auto driverHealth = driver ? driver->get<health>() : ref<health>();
    return driverHealth && driverHealth->isInsideVehicle() ? driver : object;
}

// The size is taken here, not at each scan. A negative one counts as 0, since the cast would make
// it huge.
void PhysicsEnvironmentScanner::created() { resultsBuffer.resize(static_cast<std::size_t>(std::max(bufferSize, 0))); }

const std::vector<ref<objectBase>>& PhysicsEnvironmentScanner::ScanEnvironment(vector3 position, float range) {
    objects.clear();
    const int hitCount = overlapSphere(position, range, resultsBuffer, scannerLayerMask);
    for (int i = 0; i < hitCount; ++i) {
        const auto scannable = driverOrSelf(&resultsBuffer[static_cast<std::size_t>(i)]->object())->get<IScannable>();
        if (const auto scanned = scannable ? scannable->GetObject() : ref<objectBase>(); scanned && !contains(objects, scanned))
            objects.push_back(scanned);
    }
    return objects;
}

void PhysicsMovementScanner::created() { ownMovement = object().get<NavAgentMovement>(); }

bool PhysicsMovementScanner::isBlocked(vector3 point) const {
    std::array<ref<collider>, 8> hits;
    const int count = overlapSphere(point, scannerResolution * 0.5f, hits, obstaclesLayerMask);
    const auto destinationBlocker = ownMovement ? ownMovement->DestinationBlocker() : ref<sceneObject>();
    for (int i = 0; i < count; ++i)
        if (destinationBlocker != &hits[static_cast<std::size_t>(i)]->object()) return true;
    return false;
}

/// Not on top of a crate.
bool PhysicsMovementScanner::isReachable(vector3 point) {
    vector3 walkable;
    // The path starts where the scanner's own object is, not at the middle of the scan, and one
    // that is not complete does not count.
    return findNearestWalkable(point, 0.5f, walkable) && findPath(object().transform.position(), walkable, path)
            && path.status == pathStatus::complete;
}

void PhysicsMovementScanner::ScanPosition(vector3 center, int gridX, int gridY) {
    const vector3 from{center.x + static_cast<float>(gridX) * scannerResolution, center.y + rayHeight,
            center.z + static_cast<float>(gridY) * scannerResolution};
    rayHit ground;
    if (findSolid(from, vector3::down, ground, 1000, groundLayerMask) && !isBlocked(ground.point) && isReachable(ground.point))
        nonBlockedPositions->push_back({from.x, ground.point.y, from.z});
}

/// Who keeps the last list, keeps it as it was.
static void clearOrReplace(positionList& list) {
    if (list.use_count() > 1) list = std::make_shared<std::vector<vector3>>();
    else list->clear();
}

// A range of 10 at a resolution of 2 gives 5, so a grid of 11 by 11 points. A resolution of 0 or
// less gives 0, which leaves just the middle.
static int gridRadius(float range, float resolution) { return resolution > 0 ? toInt(range / resolution) : 0; }

const positionList& PhysicsMovementScanner::FindWalkablePositions(vector3 position, float range) {
    clearOrReplace(nonBlockedPositions);
    const int n = gridRadius(range, scannerResolution);
    for (int y = -n; y <= n; ++y)
        for (int x = -n; x <= n; ++x) ScanPosition(position, x, y);
    return nonBlockedPositions;
}

void PhysicsMovementScanner::SetPositionForLoadBalancedScanning(vector3 position, float range) {
    clearOrReplace(nonBlockedPositions);
    centerPosLb = position;
    scansCountLb = gridRadius(range, scannerResolution);
    xLb = yLb = -scansCountLb;
}

bool PhysicsMovementScanner::FindWalkablePositionsLoadBalanced(positionList& found, int scans) {
    // The caller shares the list, so the points of this call and of later ones appear in it too.
    // While he holds it, the next scan begins a new one.
    found = nonBlockedPositions;
    for (int i = 0; i < scans && yLb <= scansCountLb; ++i) {
        ScanPosition(centerPosLb, xLb, yLb);
        // With a radius of 1, x goes -1, 0, 1 and then back to -1 in the next row; after nine
        // points yLb is 2 and the scan is done.
        if (++xLb > scansCountLb) xLb = -scansCountLb, ++yLb;
    }
    return yLb > scansCountLb;
}

}
