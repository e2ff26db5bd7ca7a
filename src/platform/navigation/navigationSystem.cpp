/*
 * Runs the frame for the agents: afterSteps updates the mesh, enters everybody into a grid of
 * neighbours, lets each agent choose a velocity, and then moves those that walk by themselves.
 * avoidOthers makes the choice by pricing a fixed set of velocities by detour and by time to the
 * next collision. The system owns the mesh, which exists from the first need until the scene is
 * cleared, and the followers, which come with add and go with remove.
 */
#include "platform/navigation/inside/navigationSystem.h"
#include "platform/navigation/navigationLink.h"
#include "platform/navigation/navigationObstacle.h"
#include "platform/physics/navigationGround.h"
#include "platform/scene/ensureInstalled.h"

navigationSystem& navigationSystem::get() { return ensureInstalled<navigationSystem>(); }

navigationSystem::navigationSystem() : proximityGrid_(dtAllocProximityGrid()) {
    // Room for 4096 entries, in cells of 3 metres; an agent takes one entry for each cell that it
    // touches.
    proximityGrid_->init(4096, 3);
    navigationGround::install();  // its turn is before ours
}

walkableMesh& navigationSystem::mesh() {
    if (!mesh_) {
        mesh_ = std::make_unique<walkableMesh>();
        // Done within the call, so that whoever asks first can already search the mesh.
        mesh_->buildDirtyTiles();
    }
    return *mesh_;
}

void navigationSystem::sceneCleared() {
    mesh_.reset();
    for (navigationAgent& a : agents_) a.follower_->clearPath();  // survivors: their paths led through the old scene
}

void navigationSystem::add(navigationAgent& a) {
    a.follower_ = new pathFollower(a);
    agents_.add(a);
}

void navigationSystem::remove(navigationAgent& a) {
    delete std::exchange(a.follower_, nullptr);
    agents_.remove(a);
}

void navigationSystem::afterSteps() {
    if (!mesh_ && agents_.empty()) return;
    mesh().updateTileJobs();
    proximityGrid_->clear();
    // The slot number serves as the id in the grid, and avoidOthers uses it to find the agent
    // again. Empty slots are skipped, so an id from the grid leads to an agent.
    for (std::size_t i = 0; i < agents_.slotCount(); ++i) {
        if (!agents_[i]) continue;
        const vector3 p = agents_[i]->object().transform.position();
        const float r = agents_[i]->radius;
        proximityGrid_->addItem(static_cast<unsigned short>(i), p.x - r, p.z - r, p.x + r, p.z + r);
    }
    const float seconds = frameTime();
    for (navigationAgent& a : agents_) {
        pathFollower& follower = *a.follower_;
        follower.updatePath();
        follower.steeringVelocity = avoidOthers(a, follower.preferredVelocity());
        follower.hasSteeringVelocity = true;
        // An acceleration of 8 changes the velocity by at most 0.16 metres a second in a frame of
        // 0.02 seconds.
        a.velocity_ = moveToward(a.velocity_, follower.steeringVelocity, a.acceleration * seconds);
    }
    // A loop of its own: nobody moves before all have chosen, so positions still agree with the
    // grid while they choose.
    for (navigationAgent& a : agents_) a.follower_->advance(seconds);
}

/// Seconds until two discs meet that near each other at `velocity`.
static float timeToCollision(vector2 offset, vector2 velocity, float radiusSum) {
    // `offset` leads to the other one, `velocity` is ours relative to his. For (5, 0), (2, 0) and
    // a sum of 1: gap 24, approach 10, discriminant 4, so (10 - 2) / 4 = 2 seconds.
    const float squaredGap = dot(offset, offset) - radiusSum * radiusSum, approach = dot(offset, velocity),
                speedSquared = dot(velocity, velocity);
    // Parting by less than 0.3 metres a second counts as a collision now. The 100 means never, as
    // it lies far beyond the horizon.
    if (squaredGap <= 0) return approach > -0.3f * length(offset) ? 0 : 100;  // they overlap: good only if they part fast enough
    const float discriminant = approach * approach - speedSquared * squaredGap;
    // A velocity of zero gives an approach of 0 and returns before the division.
    return approach <= 0 || discriminant < 0 ? 100 : (approach - std::sqrt(discriminant)) / speedSquared;
}

/// Of some velocities the one that is closest to what is wanted and meets nobody soon. Equals share the detour, more
/// important ones need make none, less important ones are not looked at.
/// Reciprocal velocity obstacles, by sampling: 2 v − current stands for v where the other one makes half of the detour.
vector3 navigationSystem::avoidOthers(navigationAgent& a, vector3 wantedVelocity) {
    if (wantedVelocity == vector3::zero || a.follower_->isOnLink) return wantedVelocity;
    constexpr float range = 5, horizon = 2.5f;
    constexpr int maxNeighbours = 8, directionCount = 24;

    struct neighbour {
        vector2 offset, velocity;
        float radiusSum;
        bool hasEqualPriority;
    } others[maxNeighbours];

    const vector3 p = a.object().transform.position();
    unsigned short nearby[64];
    const int nearbyCount = proximityGrid_->queryItems(p.x - range, p.z - range, p.x + range, p.z + range, nearby, 64);
    int count = 0;
    for (int i = 0; i < nearbyCount && count < maxNeighbours; ++i) {
        const navigationAgent& other = *agents_[nearby[i]];
        const vector3 offset = other.object().transform.position() - p;
        const bool otherGivesWay = other.priority > a.priority && other.velocity_ != vector3::zero;  // who stands still doesn't
        if (&other == &a || otherGivesWay || std::fabs(offset.y) > 2 || length(offset) > range) continue;
        others[count++] = {
                {offset.x, offset.z}, {other.velocity_.x, other.velocity_.z}, a.radius + other.radius, other.priority == a.priority};
    }
    if (!count) return wantedVelocity;
    const vector2 preferred{wantedVelocity.x, wantedVelocity.z}, current{a.velocity_.x, a.velocity_.z};
    const float maxSpeed = std::max(a.speed, 0.1f);
    // Steps of 15 degrees. Head-on, both sides cost the same, and a later candidate must be
    // cheaper by 1e-4; so the right-hand turn wins for both agents and they don't mirror each
    // other.
    static const auto turns = [] {
        std::array<vector2, directionCount> r;
        // to the right first
        for (int i = 0; i < directionCount; ++i) r[i] = {std::cos(2 * pi * i / directionCount), -std::sin(2 * pi * i / directionCount)};
        return r;
    }();
    vector2 best = preferred;
    float leastCost = INFINITY;
    // Three rings of 24 directions, at full, two thirds and one third of the wanted speed; the
    // last index, 72, has factor 0 and stands for stopping.
    for (int i = 0; i <= directionCount * 3; ++i) {
        const vector2 turn = turns[i % directionCount],
                      v = vector2{preferred.x * turn.x - preferred.y * turn.y, preferred.x * turn.y + preferred.y * turn.x}
                * (1 - static_cast<float>(i / directionCount) / 3);
        const float deviationCost = (2 * distance(v, preferred) + 0.75f * distance(v, current)) / maxSpeed;
        // 2.5 / 1.1 is the least that the time term can cost, with the whole horizon free; a
        // collision at once costs 25.
        if (deviationCost + 2.5f / 1.1f >= leastCost - 1e-4f) continue;  // not even if nobody is there
        float timeLeft = horizon;
        for (int k = 0; k < count; ++k)
            timeLeft = std::min(timeLeft,
                    timeToCollision(others[k].offset, (others[k].hasEqualPriority ? v * 2 - current : v) - others[k].velocity,
                            others[k].radiusSum));
        const float cost = deviationCost + 2.5f / (0.1f + timeLeft / horizon);
        if (cost < leastCost - 1e-4f) leastCost = cost, best = v;
    }
    // With 0.6 metres between centres and radii of 1 together, this adds (0.6 - 1) * 3 = -1.2
    // metres a second toward the other, that is, away from him.
    for (int k = 0; k < count; ++k)  // who was pressed into another one leaves it
        if (const float apart = length(others[k].offset); apart < others[k].radiusSum)
            best += normalized(others[k].offset) * ((apart - others[k].radiusSum) * 3);
    return {best.x, 0, best.y};
}

// Marking the start is enough, as a link belongs to the tile in which it starts.
void navigationLink::switchedOn() { navigationSystem::get().markLinkDirty(object().transform.position()); }

void navigationLink::switchedOff() { navigationSystem::get().markLinkDirty(object().transform.position()); }

void navigationObstacle::switchedOn() { navigationGround::markObstacleDirty(object()); }

void navigationObstacle::switchedOff() { navigationGround::markObstacleDirty(object()); }
