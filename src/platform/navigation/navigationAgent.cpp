#include "platform/navigation/inside/navigationSystem.h"

void navigationAgent::switchedOn() { navigationSystem::get().add(*this); }

void navigationAgent::switchedOff() {
    navigationSystem::get().remove(*this);
    velocity_ = {};
}

bool navigationAgent::setDestination(vector3 to) {
    destination_ = to;
    return state_ && state_->planPath(to);
}

void navigationAgent::resetPath() {
    if (state_) state_->clearPath();
}

bool navigationAgent::hasPath() const { return state_ && state_->hasPath; }

pathStatus navigationAgent::status() const { return state_ ? state_->status : pathStatus::invalid; }

const std::vector<vector3>& navigationAgent::corners() const {
    static const std::vector<vector3> none;
    if (!state_) return none;
    state_->syncPosition();
    return state_->corners;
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
    if (!state_) return {};
    return state_->hasSteeringVelocity && !stopped_ ? state_->steeringVelocity : state_->preferredVelocity();
}

void navigationAgent::setStopped(bool state) { stopped_ = state; }

void navigationAgent::warp(vector3 to) {
    object().transform.setPosition(to);
    velocity_ = {};
    resetPath();
}

vector3 navigationAgent::positionOnMesh() const {
    const vector3 here = object().transform.position(), offset = vector3::up * baseOffset;
    vector3 ground;
    return findNearestWalkable(here - offset, 2, ground)
            ? vector3{here.x, walkableMesh::groundHeightAt({here.x, ground.y, here.z}), here.z} + offset
            : here;
}

void navigationAgent::setPosition(vector3 to) { object().transform.setPosition(to); }

bool navigationAgent::isOnLink() const { return state_ && state_->isOnLink; }

vector3 navigationAgent::linkStart() const { return isOnLink() ? state_->linkStart : vector3(); }

vector3 navigationAgent::linkEnd() const { return isOnLink() ? state_->linkEnd : vector3(); }

void navigationAgent::completeLink() {
    if (state_) state_->finishLink();
}
