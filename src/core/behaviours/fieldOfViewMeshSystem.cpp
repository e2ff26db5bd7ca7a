#include "core/behaviours/fieldOfViewMeshSystem.h"
#include "blocks/assignMissing.h"
#include "platform/physics/queries.h"

void fieldOfViewMeshSystem::created() {  // its colour may be set before its start
    assignMissing(object(), mainMeshRenderer);
    if (fieldOfViewActive) setRegularColor();
}

void fieldOfViewMeshSystem::start() {
    if (fieldOfViewActive) return;
    setEnabled(false);
    object().setActive(false);
}

void fieldOfViewMeshSystem::setActiveState(bool state) {
    if (fieldOfViewActive) object().setActive(state);
}

void fieldOfViewMeshSystem::setMaterialColor(color newColor) { mainMeshRenderer->useOwnMaterial()->setMainColor(newColor); }

void fieldOfViewMeshSystem::lateFrame() {
    if (!fieldOfViewActive) return;
    findOutline();
    buildMesh();
}

void fieldOfViewMeshSystem::findOutline() {
    stepCount = std::max(1, roundToInt(viewAngle * meshResolution));
    stepAngleSize = viewAngle / static_cast<float>(stepCount);
    const vector3 localForward = inverse(ownTilt()) * object().transform.forward();
    const float firstAngle = std::atan2(localForward.x, localForward.z) * radiansToDegrees - viewAngle / 2;
    viewPoints.clear();
    viewCastInfo last;
    for (int i = 0; i <= stepCount; ++i) {
        const viewCastInfo next = ViewCast(firstAngle + stepAngleSize * static_cast<float>(i));
        if (i > 0 && !isSimilarDepth(last, next)) {
            const edgeInfo edge = FindEdge(last, next);
            for (const vector3 edgePoint : {edge.pointA, edge.pointB})
                if (!(edgePoint == vector3::zero)) viewPoints.push_back(edgePoint);
        }
        viewPoints.push_back(next.point);
        last = next;
    }
}

bool fieldOfViewMeshSystem::isSimilarDepth(const viewCastInfo& a, const viewCastInfo& b) const {
    return a.hit == b.hit && std::fabs(a.dst - b.dst) <= edgeDstThreshold;
}

fieldOfViewMeshSystem::viewCastInfo fieldOfViewMeshSystem::ViewCast(float globalAngle) const {
    const float angle = globalAngle * degreesToRadians;
    const vector3 from = object().transform.position(), direction = ownTilt() * vector3{std::sin(angle), 0, std::cos(angle)};
    rayHit hit;
    if (useObstacleRaycast && findSolid(from, direction, hit, viewRadius, obstacleMask))
        return {true, hit.point, hit.distance, globalAngle};
    return {false, from + direction * viewRadius, viewRadius, globalAngle};
}

/// Bisection, between the last ray before the edge and the first one behind it.
fieldOfViewMeshSystem::edgeInfo fieldOfViewMeshSystem::FindEdge(const viewCastInfo& minViewCast, const viewCastInfo& maxViewCast) const {
    float from = minViewCast.angle, to = maxViewCast.angle;
    edgeInfo edge;
    for (int i = 0; i < edgeResolveIterations; ++i) {
        const viewCastInfo middle = ViewCast((from + to) / 2);
        const bool isBefore = isSimilarDepth(minViewCast, middle);
        (isBefore ? from : to) = middle.angle;
        (isBefore ? edge.pointA : edge.pointB) = middle.point;
    }
    return edge;
}

void fieldOfViewMeshSystem::buildMesh() {
    meshShape fan;
    fan.positions.reserve(viewPoints.size() + 1);
    fan.positions.push_back({});
    for (const vector3 point : viewPoints)
        fan.positions.push_back(object().transform.pointToLocal(point) + vector3::forward * maskCutawayDst);
    auto& indices = fan.submeshIndices.emplace_back();
    indices.reserve(3 * (viewPoints.size() - 1));
    for (int i = 1; i < static_cast<int>(viewPoints.size()); ++i) indices.insert(indices.end(), {0, i, i + 1});
    mainMeshRenderer->useOwnMesh()->setShape(std::move(fan));
}
