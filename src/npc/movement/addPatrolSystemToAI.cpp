#include "npc/movement/addPatrolSystemToAI.h"
#include "npc/brain/findObjectivesSystem.h"
#include "npc/movement/AIPatrolSystem.h"

void addPatrolSystemToAI::addPatrolSystem() {
    if (!AIWaypointPatrolTemplate) return logInformation("The patrol template is not configured", this);
    const auto brain = object().getBelow<findObjectivesSystem>();
    if (!brain || brain->AIPatrolManager) return logInformation("WARNING: patrol system already configured on this AI", this);
    const ref<transform> AI = &brain->object().transform;
    const auto patrol = world().copy(AIWaypointPatrolTemplate, AI->position() + vector3::forward * 6);
    patrol->name = "AI Waypoint Patrol";
    brain->AIPatrolManager = patrol->getBelow<AIPatrolSystem>();
    brain->AIPatrolManager->AICharacter = AI;
    brain->AIPatrolManager->mainAINavmesh = brain->AINavMeshManager;
    logInformation("Patrol system added to AI", this);
}
