#include "ai/graph/agent/scanners.h"
#include "ai/graph/agent/NavAgentMovement.h"
#include "damage/applyDamage.h"
#include "damage/health.h"
#include "platform/physics/collider.h"
#include "platform/physics/queries.h"

namespace PlixModules::PlixCognet::Content::Scanners {

ref<sceneObject> whoIsIn(const ref<sceneObject>& thing) {
    const auto driver = applyDamage::getVehicleDriver(thing);
    const auto body = driver ? driver->get<health>() : ref<health>();
    return body && body->isInsideVehicle() ? driver : thing;
}

void PhysicsEnvironmentScanner::created() { resultsBuffer.resize(static_cast<std::size_t>(std::max(bufferSize, 0))); }
const std::vector<ref<entity>>& PhysicsEnvironmentScanner::ScanEnvironment(vector3 position, float range) {
    objects.clear();
    const int found = overlapSphere(position, range, resultsBuffer, scannerLayerMask);
    for (int i = 0; i < found; ++i) {
        const auto seen = whoIsIn(&resultsBuffer[static_cast<std::size_t>(i)]->object())->get<IScannable>();
        if (const auto what = seen ? seen->GetObject() : ref<entity>(); what && !contains(objects, what)) objects.push_back(what);
    }
    return objects;
}

void PhysicsMovementScanner::created() { own = object().get<NavAgentMovement>(); }
bool PhysicsMovementScanner::isBlocked(vector3 point) const {
    std::array<ref<collider>, 8> met;
    const int count = overlapSphere(point, scannerResolution * 0.5f, met, obstaclesLayerMask);
    const auto mark = own ? own->DestinationBlocker() : ref<sceneObject>();
    for (int i = 0; i < count; ++i) if (mark != &met[static_cast<std::size_t>(i)]->object()) return true;
    return false;
}
/// Not on top of a crate.
bool PhysicsMovementScanner::leadsTo(vector3 point) {
    vector3 near;
    return nearestWalkable(point, 0.5f, near) && findPath(object().transform.position(), near, path) && path.status == pathStatus::complete;
}
void PhysicsMovementScanner::ScanPosition(vector3 center, int x, int y) {
    const vector3 from{center.x + static_cast<float>(x) * scannerResolution, center.y + rayHeight, center.z + static_cast<float>(y) * scannerResolution};
    rayHit ground;
    if (findSolid(from, vector3::down, ground, 1000, groundLayerMask) && !isBlocked(ground.point) && leadsTo(ground.point)) nonBlockedPositions->push_back({from.x, ground.point.y, from.z});
}
/// Who keeps the last list, keeps it as it was.
static void clearOwn(positions& list) {
    if (list.use_count() > 1) list = std::make_shared<std::vector<vector3>>();
    else list->clear();
}
static int halfWidth(float range, float resolution) { return resolution > 0 ? toInt(range / resolution) : 0; }
const positions& PhysicsMovementScanner::FindWalkablePositions(vector3 position, float range) {
    clearOwn(nonBlockedPositions);
    const int n = halfWidth(range, scannerResolution);
    for (int y = -n; y <= n; ++y) for (int x = -n; x <= n; ++x) ScanPosition(position, x, y);
    return nonBlockedPositions;
}
void PhysicsMovementScanner::SetPositionForLoadBalancedScanning(vector3 position, float range) {
    clearOwn(nonBlockedPositions);
    centerPosLb = position;
    scansCountLb = halfWidth(range, scannerResolution);
    xLb = yLb = -scansCountLb;
}
bool PhysicsMovementScanner::FindWalkablePositionsLoadBalanced(positions& found, int scans) {
    found = nonBlockedPositions;
    for (int i = 0; i < scans && yLb <= scansCountLb; ++i) {
        ScanPosition(centerPosLb, xLb, yLb);
        if (++xLb > scansCountLb) xLb = -scansCountLb, ++yLb;
    }
    return yLb > scansCountLb;
}

}
