/*
 * Moves an object through a navigation agent and tells whether it has arrived. Destination() sets
 * the path and restarts the progress clock; AtDestination() weighs distance, remaining path and
 * lack of progress. A second scene object, the blocker, marks the place the agent is heading for:
 * it follows the destination while reserving is on and is destroyed together with the agent.
 * Without an agent, velocity and speed read as zero.
 */
#include "ai/graph/agent/NavAgentMovement.h"
#include "ai/support/tools/Utilities.h"
#include "platform/navigation/navigationAgent.h"
#include "platform/physics/sphereCollider.h"

namespace PlixModules::PlixCognet::Content {

void NavAgentMovement::created() {
    agent = object().getOrAdd<navigationAgent>();
    agent->updatePosition = true;
    if (randomAvoidancePriority) agent->priority = randomIntBelow(0, 100);
    if (reserveDestinationPosition) CreateDestinationBlocker();
}

void NavAgentMovement::removedFromScene() {
    world().destroy(agent);
    // The blocker is a scene object of its own, so it would stay behind if it were not destroyed
    // here.
    world().destroy(destPosBlocker);
}

void NavAgentMovement::setBlockerActive(bool active) const {
    if (destPosBlocker) destPosBlocker->setActive(active);
}

void NavAgentMovement::CreateDestinationBlocker() {
    if (destPosBlocker) return;
    destPosBlocker = world().create(object().name + " destination blocker");
    if (!destPosBlocker) return;
    destPosBlocker->transform.setPosition(Position());
    destPosBlocker->add<sphereCollider>()->setTrigger(true);
    DestinationBlockLayer(destinationBlockLayer);
}

void NavAgentMovement::DestinationBlockLayer(int value) {
    destinationBlockLayer = value;
    if (destPosBlocker) destPosBlocker->setLayer(value);
}

void NavAgentMovement::ReserveDestinationPosition(bool value) {
    if (value) CreateDestinationBlocker();
    else world().destroyNow(destPosBlocker);
    reserveDestinationPosition = value;
}

float NavAgentMovement::distanceToDestination() const {
    return PlixUtilities::VectorUtilities::ManhattanDistance2d(Position(), destination);
}

void NavAgentMovement::Destination(vector3 value) {
    destination = value;
    lastProgressPosition = Position(), lastProgressTime = gameTime().time;
    if (!agent) return;
    // Needs the new destination stored already, as distanceToDestination() reads it. A target 0.1
    // off in x and 0.05 in z gives 0.15, below the default 0.2, so the agent is stopped at once.
    const bool shouldStop = value == vector3::zero || distanceToDestination() < atDestinationDistance;
    if (value == vector3::zero) agent->resetPath();
    else agent->setDestination(value);
    agent->setStopped(shouldStop);
    if (reserveDestinationPosition && destPosBlocker) destPosBlocker->transform.setPosition(value == vector3::zero ? Position() : value);
}

bool NavAgentMovement::AtDestination() const {
    // No destination, no agent, a stopped agent or no path: each of these counts as having
    // arrived.
    const bool isMoving = destination != vector3::zero && agent && !agent->isStopped() && agent->hasPath();
    if (!isMoving || distanceToDestination() < atDestinationDistance) return true;
    if (agent->isOnLink()) return false;
    // With the default 0.2 and a stopping distance of 0.5, a remaining path under 0.7 is enough.
    return agent->remainingDistance() < atDestinationDistance + agent->stoppingDistance || isStuck();
}

/// Others stand there already, or in his way: of a crowd with one destination only one gets there.
bool NavAgentMovement::isStuck() const {
    // Progress is noted only when someone asks, hence the mutable fields. A move of more than 0.3
    // restarts the clock; if it last started at 10, the answer is still no at 12 and yes just
    // after.
    if (distance(Position(), lastProgressPosition) > 0.3f) lastProgressPosition = Position(), lastProgressTime = gameTime().time;
    return gameTime().time > lastProgressTime + 2;
}

vector3 NavAgentMovement::Velocity() const { return agent ? agent->velocity() : vector3::zero; }

float NavAgentMovement::MovementSpeed() const { return agent ? agent->speed : 0; }

void NavAgentMovement::MovementSpeed(float value) {
    if (agent) agent->speed = value;
}

bool NavAgentMovement::UpdatePosition() const { return agent && agent->updatePosition; }

void NavAgentMovement::UpdatePosition(bool value) {
    if (agent) agent->updatePosition = value;
}

bool NavAgentMovement::UpdateRotation() const { return agent && agent->updateRotation; }

void NavAgentMovement::UpdateRotation(bool value) {
    if (agent) agent->updateRotation = value;
}

vector3 NavAgentMovement::Position() const { return object().transform.position(); }

void NavAgentMovement::Position(vector3 value) {
    if (agent) agent->setPosition(value);
}

rotation NavAgentMovement::Rotation() const { return object().transform.rotation(); }

ref<transform> NavAgentMovement::Transform() const { return &object().transform; }

}
