/*
 * Answers questions about walking on a Detour mesh. For a path, findCorridor sets both ends on the
 * mesh and searches the chain of polygons between them; findPath then draws the line with the
 * fewest bends through that chain. An end that has no polygon close by makes the path invalid and
 * leaves it without corners.
 */
#include "platform/navigation/paths.h"
#include "platform/navigation/inside/navigationSystem.h"

float navigationPath::length() const {
    float sum = 0;
    for (std::size_t i = 1; i < corners.size(); ++i) sum += distance(corners[i - 1], corners[i]);
    return sum;
}

static constexpr vector3 searchExtent{1, 2, 1};  // how far beside walkable ground the ends of a path may lie
static constexpr int maxPolygons = 512;

int navigationSystem::findCorridor(vector3 from, vector3 to, pathStatus& status, vector3& startOnMesh, vector3& endOnMesh,
        std::span<dtPolyRef> polygons) const {
    status = pathStatus::invalid;
    if (!isFinite(from) || !isFinite(to)) return 0;
    // Without a first polygon the second search is skipped and last is 0, so the one test below
    // covers both ends.
    const dtPolyRef first = mesh_->nearestPolygon(from, searchExtent, startOnMesh),
                    last = first ? mesh_->nearestPolygon(to, searchExtent, endOnMesh) : 0;
    if (!last) return 0;
    int count = 0;
    const dtStatus searchStatus = mesh_->query().findPath(first, last, &startOnMesh.x, &endOnMesh.x, &mesh_->filter(), polygons.data(),
            &count, static_cast<int>(polygons.size()));
    if (dtStatusFailed(searchStatus) || count == 0) return 0;
    status = polygons[count - 1] == last ? pathStatus::complete : pathStatus::partial;
    // endOnMesh still lies on the polygon that was not reached, so it moves to the point of the
    // last reached one that is nearest to the goal.
    if (status == pathStatus::partial) mesh_->query().closestPointOnPoly(polygons[count - 1], &to.x, &endOnMesh.x, nullptr);
    return count;
}

bool findPath(vector3 from, vector3 to, navigationPath& path) {
    navigationSystem& system = navigationSystem::get();
    const walkableMesh& mesh = system.mesh();
    dtPolyRef polygons[maxPolygons];
    vector3 start, end, corners[maxPolygons];
    path.corners.clear();
    const int count = system.findCorridor(from, to, path.status, start, end, polygons);
    if (!count) return false;
    int cornerCount = 0;
    mesh.query().findStraightPath(&start.x, &end.x, polygons, count, &corners[0].x, nullptr, nullptr, &cornerCount, maxPolygons);
    path.corners.assign(corners, corners + cornerCount);
    return true;
}

bool findNearestWalkable(vector3 to, float range, vector3& found) {
    vector3 point;
    // The search box reaches range along each axis, so its corners are farther off: with range 2,
    // a point 2 aside in both x and z is 2.83 away and is refused.
    if (!isFinite(to) || !navigationSystem::get().mesh().nearestPolygon(to, vector3::one * range, point) || distance(point, to) > range)
        return false;
    found = point;
    return true;
}
