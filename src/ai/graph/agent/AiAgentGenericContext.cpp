/*
 * Fills the agent's context from the components on its own object and gives it a job handler,
 * whose tasks are finished on switching off.
 */
#include "ai/graph/agent/AiAgentGenericContext.h"
#include "ai/support/tasks/TaskHandler.h"

namespace PlixModules::PlixCognet::Content {

void AiAgentGenericContext::created() {
    movement = object().get<IMovement>();
    environmentScanner = object().get<Scanners::IEnvironmentScanner>();
    movementScanner = object().get<Scanners::IMovementScanner>();
    CreateAiJobHandler();
}

void AiAgentGenericContext::CreateAiJobHandler() { aiJobHandler = std::make_shared<TaskHandler>(); }

ref<TaskHandler> AiAgentGenericContext::AiJobHandler() const { return aiJobHandler.get(); }

void AiAgentGenericContext::switchedOff() {
    if (aiJobHandler) aiJobHandler->FinishAllTasks();
}

// An id out of range throws std::out_of_range; a negative one does too, as it turns into a huge
// index.
vector3 AiAgentGenericContext::GetWaypointPosition(int id) const { return waypoints.at(static_cast<std::size_t>(id))->position(); }

}
