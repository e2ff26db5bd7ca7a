/*
 * Keeps an agent's path as a Detour corridor of polygons, with the corners of the straight way
 * through it. planPath fills the corridor, updatePath pulls its start to where the object now
 * stands or plans again, preferredVelocity aims at the next corner, and advance moves the object.
 * Near a link, isOnLink takes over and the corridor rests until leaveLink plans anew from the
 * feet. lastFeet_ and meshVersion_ tell updatePath whether there is anything to do.
 */
#include "platform/navigation/inside/navigationSystem.h"

static constexpr int maxCorners = 64;
static constexpr float linkReach = 0.7f;  // that near to an end of a link one stands on it

static float flatDistance(vector3 a, vector3 b) { return std::hypot(a.x - b.x, a.z - b.z); }

// As many polygons as planPath has room for; the two numbers belong together.
pathFollower::pathFollower(navigationAgent& a) : agent_(a) { corridor_.init(512); }

vector3 pathFollower::feet() const { return agent_.object().transform.position() - vector3::up * agent_.baseOffset; }

void pathFollower::setFeet(vector3 feet) {
    lastFeet_ = feet;
    agent_.object().transform.setPosition(feet + vector3::up * agent_.baseOffset);
}

void pathFollower::clearPath() {
    hasPath = isOnLink = hasSteeringVelocity = false;
    status = pathStatus::invalid;
    corners.clear();
    cornerFlags_.clear();
}

bool pathFollower::planPath(vector3 to) {
    navigationSystem& system = navigationSystem::get();
    // Asking for the mesh also builds it on first use, before findCorridor searches it.
    meshVersion_ = system.mesh().version();
    hasSteeringVelocity = false;
    dtPolyRef polygons[512];
    vector3 start, end;
    // On a link the feet may be over no ground at all, so a new destination is planned from where
    // the link ends.
    const int count = system.findCorridor(isOnLink ? linkEnd : feet(), to, status, start, end, polygons);
    hasPath = count > 0;
    if (!hasPath) {
        corners.clear();
        cornerFlags_.clear();
        return false;
    }
    // reset() cuts the corridor down to one polygon with its target at the start, so it has to
    // come before setCorridor().
    corridor_.reset(polygons[0], &start.x);
    corridor_.setCorridor(&end.x, polygons, count);
    lastFeet_ = feet();
    findCorners();
    return true;
}

void pathFollower::findCorners() {
    vector3 found[maxCorners];
    unsigned char flags[maxCorners];
    dtPolyRef polygons[maxCorners];
    int count = 0;
    navigationSystem::get().mesh().query().findStraightPath(corridor_.getPos(), corridor_.getTarget(), corridor_.getPath(),
            corridor_.getPathCount(), &found[0].x, flags, polygons, &count, maxCorners);
    corners.assign(found, found + count);
    cornerFlags_.assign(flags, flags + count);
    // For a corner where a link begins, this is the link's own polygon, which startLinkIfNear
    // hands to the corridor.
    cornerPolygons_.assign(polygons, polygons + count);
}

/// Who has passed the corner of a polygon may have a path that leads back there first; it is straightened.
void pathFollower::moveCorridorStart(vector3 to) {
    const walkableMesh& mesh = navigationSystem::get().mesh();
    const int oldPathCount = corridor_.getPathCount();
    corridor_.movePosition(&to.x, &mesh.query(), &mesh.filter());
    if (corridor_.getPathCount() > oldPathCount) corridor_.optimizePathTopology(&mesh.query(), &mesh.filter());
}

/// Its object may have been moved by whoever heeds its velocity, by a push or by a jump elsewhere.
void pathFollower::updatePath() {
    if (!hasPath) return;
    walkableMesh& mesh = navigationSystem::get().mesh();
    const vector3 currentFeet = feet();
    if (isOnLink) {
        // Arrived means within 0.7 metres on the flat and 1 metre in height, so passing below or
        // above the end doesn't count.
        if ((flatDistance(currentFeet, linkEnd) < linkReach && std::fabs(currentFeet.y - linkEnd.y) < 1) || hasStrayedFromLink(currentFeet))
            leaveLink();
        return;
    }
    if (meshVersion_ != mesh.version()) {
        meshVersion_ = mesh.version();
        // A partial path is planned again even if it still holds, since the changed mesh may now
        // let it reach the destination.
        if (!corridor_.isValid(corridor_.getPathCount(), &mesh.query(), &mesh.filter()) || status == pathStatus::partial) {
            planPath(agent_.destination_);
            return;
        }
    }
    // Without a move the corners still hold, which keeps repeated questions in one frame cheap.
    if (!std::memcmp(&currentFeet, &lastFeet_, sizeof currentFeet)) return;
    lastFeet_ = currentFeet;
    moveCorridorStart(currentFeet);
    // The corridor stops at the edge of the mesh, so the two can differ. If it is 0.8 metres away
    // and other ground lies within 0.4, the path is planned anew.
    const float distanceToPath = flatDistance(fromDetour(corridor_.getPos()), currentFeet);
    vector3 ground;  // round a corner the path can lag behind and lead back, though other ground is nearer
    const bool pathLagsBehind = distanceToPath > 0.1f && findNearestWalkable(currentFeet, distanceToPath, ground)
            && flatDistance(ground, currentFeet) < distanceToPath / 2;
    if (distanceToPath > 1 || pathLagsBehind) {
        planPath(agent_.destination_);
        return;
    }
    findCorners();
    startLinkIfNear();
}

void pathFollower::startLinkIfNear() {
    // The first corner is the place on the path itself, the second the next one; a link further on
    // must wait.
    for (std::size_t i = 0; i < corners.size() && i < 2; ++i) {
        if (!(cornerFlags_[i] & DT_STRAIGHTPATH_OFFMESH_CONNECTION)) continue;
        if (flatDistance(corners[i], feet()) > linkReach) return;
        dtPolyRef ends[2];
        // The ends come in the direction of travel, so a link that is walked backwards has them
        // swapped.
        if (!corridor_.moveOverOffmeshConnection(cornerPolygons_[i], ends, &linkStart.x, &linkEnd.x,
                    &navigationSystem::get().mesh().query()))
            return;
        isOnLink = true;
        linkProgress_ = 0;
        return;
    }
}

/// It was moved, or fell: it stands on other ground, away from the line between the ends.
bool pathFollower::hasStrayedFromLink(vector3 currentFeet) const {
    // The limit keeps the division defined when both ends are at the same place.
    const vector3 link = linkEnd - linkStart,
                  closestOnLink = linkStart + link * clamp01(dot(currentFeet - linkStart, link) / std::max(lengthSquared(link), 1e-6f));
    vector3 ground;
    // Both must hold: high in a jump one can be far from the line, but then there is no ground
    // within 0.5 metres.
    return distance(currentFeet, closestOnLink) > 1.5f && findNearestWalkable(currentFeet, 0.5f, ground);
}

void pathFollower::leaveLink() {
    // Cleared before planning, so that planPath starts from the feet and not from linkEnd. When
    // not on a link, nothing happens.
    if (!std::exchange(isOnLink, false)) return;
    hasSteeringVelocity = false;
    planPath(agent_.destination_);
}

vector3 pathFollower::preferredVelocity() {
    if (!hasPath || agent_.stopped_) return {};
    const vector3 currentFeet = feet();
    if (isOnLink) {
        const vector3 toEnd = linkEnd - currentFeet;
        return normalized(vector3{toEnd.x, 0, toEnd.z}) * agent_.speed;
    }
    // remainingDistance() updates the path and may replace or empty the corners, so they are read
    // only after it.
    const float remaining = agent_.remainingDistance() - agent_.stoppingDistance;
    if (remaining <= 0.05f) return {};
    // Corners within 0.15 metres count as passed, as their direction means little; the last one is
    // kept.
    std::size_t next = 0;
    while (next + 1 < corners.size() && flatDistance(corners[next], currentFeet) < 0.15f) ++next;
    if (corners.empty()) return {};
    const vector3 toCorner = corners[next] - currentFeet;
    // The speed from which one can still stop in time: with an acceleration of 8 and 0.5 metres
    // left, sqrt(2 * 8 * 0.5) = 2.8.
    const float brakingSpeed = std::sqrt(2 * std::max(agent_.acceleration, 0.1f) * remaining);
    return normalized(vector3{toCorner.x, 0, toCorner.z}) * std::min(agent_.speed, brakingSpeed);
}

void pathFollower::advance(float seconds) {
    if (!agent_.updatePosition || seconds <= 0 || !hasPath) return;
    if (isOnLink) return advanceOnLink(seconds);
    if (agent_.velocity_ == vector3::zero) return;
    walkableMesh& mesh = navigationSystem::get().mesh();
    const vector3 to = feet() + agent_.velocity_ * seconds;
    // The corridor's start can't leave the mesh, so a step against a wall slides along it, and the
    // object goes where the corridor ended up.
    moveCorridorStart(to);
    vector3 reached = fromDetour(corridor_.getPos());
    mesh.query().getPolyHeight(corridor_.getFirstPoly(), &reached.x, &reached.y);
    // At 3.5 metres a second and 0.02 seconds this is 0.14 metres up or down.
    const float maxClimb = 2 * length(agent_.velocity_) * seconds;  // as steep as slopes get; a stair takes a few frames
    reached.y = moveToward(feet().y, mesh.groundHeightAt(reached), maxClimb);
    setFeet(reached);
    if (agent_.updateRotation) {
        transform& t = agent_.object().transform;
        t.setRotation(turnToward(t.rotation(), rotation::looking({agent_.velocity_.x, 0, agent_.velocity_.z}), agent_.turnSpeed * seconds));
    }
    // setFeet has noted the new place, so the next updatePath may return early; corners and links
    // are therefore seen to here.
    findCorners();
    startLinkIfNear();
}

/// It always arrives, however slow it is told to be.
void pathFollower::advanceOnLink(float seconds) {
    if (agent_.stopped_) return;
    // A share of the link's length: at speed 3.5 on 7 metres, 0.02 seconds add 0.01. The lower
    // limit of 0.1 metres avoids dividing by zero.
    linkProgress_ += std::max(agent_.speed, 0.5f) * seconds / std::max(distance(linkStart, linkEnd), 0.1f);
    setFeet(lerp(linkStart, linkEnd, linkProgress_));
    if (linkProgress_ >= 1) leaveLink();
}
