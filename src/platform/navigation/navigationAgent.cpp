/*
 * Passes a character's orders and questions on to its pathFollower, which exists from switchedOn
 * to switchedOff; without one, answers are empty, zero or invalid. Destination, velocity and the
 * stopped state are kept here, and the follower reads them.
 */
#include "platform/navigation/inside/navigationSystem.h"

void navigationAgent::switchedOn() { navigationSystem::get().add(*this); }

void navigationAgent::switchedOff() {
    navigationSystem::get().remove(*this);
    velocity_ = {};
}

bool navigationAgent::setDestination(vector3 to) {
    destination_ = to;
    return follower_ && follower_->planPath(to);
}

void navigationAgent::resetPath() {
    if (follower_) follower_->clearPath();
}

bool navigationAgent::hasPath() const { return follower_ && follower_->hasPath; }

pathStatus navigationAgent::status() const { return follower_ ? follower_->status : pathStatus::invalid; }

// Catches up with the object's present place first, which may plan anew. The reference is to the
// follower's own list, which a later update can rewrite.
const std::vector<vector3>& navigationAgent::corners() const {
    static const std::vector<vector3> none;
    if (!follower_) return none;
    follower_->updatePath();
    return follower_->corners;
}

float navigationAgent::remainingDistance() const {
    float sum = 0;
    const auto& path = corners();
    for (std::size_t i = 1; i < path.size(); ++i) sum += distance(path[i - 1], path[i]);
    return sum;
}

bool navigationAgent::findPath(vector3 to, navigationPath& path) const {
    return ::findPath(object().transform.position() - vector3::up * baseOffset, to, path);
}

vector3 navigationAgent::desiredVelocity() const {
    if (!follower_) return {};
    // After planning there is no steering velocity until the next afterSteps; until then the
    // answer follows the path without regard to others.
    return follower_->hasSteeringVelocity && !stopped_ ? follower_->steeringVelocity : follower_->preferredVelocity();
}

void navigationAgent::setStopped(bool state) { stopped_ = state; }

void navigationAgent::warp(vector3 to) {
    object().transform.setPosition(to);
    velocity_ = {};
    resetPath();
}

vector3 navigationAgent::positionOnMesh() const {
    // The search starts at the feet: with a baseOffset of 0.9, an origin at 10 looks from 9.1.
    // Only the height is taken from the mesh; x and z stay.
    const vector3 here = object().transform.position(), offset = vector3::up * baseOffset;
    vector3 ground;
    return findNearestWalkable(here - offset, 2, ground)
            ? vector3{here.x, walkableMesh::groundHeightAt({here.x, ground.y, here.z}), here.z} + offset
            : here;
}

void navigationAgent::setPosition(vector3 to) { object().transform.setPosition(to); }

bool navigationAgent::isOnLink() const { return follower_ && follower_->isOnLink; }

vector3 navigationAgent::linkStart() const { return isOnLink() ? follower_->linkStart : vector3(); }

vector3 navigationAgent::linkEnd() const { return isOnLink() ? follower_->linkEnd : vector3(); }

void navigationAgent::completeLink() {
    if (follower_) follower_->leaveLink();
}
