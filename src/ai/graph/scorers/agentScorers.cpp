#include "ai/graph/scorers/agentScorers.h"
#include "ai/support/tasks/TaskHandler.h"
#include "ai/support/tools/EngineTime.h"

namespace PlixModules::PlixCognet::Content::AI::Scorers {

float DistanceBetweenTwoPositions::Score(float) {
    if (!firstPosition->ValidateData() || !secondPosition->ValidateData()) return 0;
    lastDistance = manhattanDistance(firstPosition->GetData(), secondPosition->GetData());
    return curve->GetData()->at(usesRelativeDistance ? lastDistance / maxDistance->GetData() : lastDistance) * score;
}

void IsAiJobRunning::OnContextUpdated() {
    AiAgentBaseScorer::OnContextUpdated();
    const auto provider = GetComponentFromContext<IJobHandlerProvider>();
    jobHandler = provider ? provider->AiJobHandler() : nullptr;
}

float IsAiJobRunning::Score(float) { return jobHandler->IsTaskRunning(jobName) ? score : scoreNotRunning; }

float MoveTargetIsInRangeScorer::Score(float) {
    const auto target = MoveTarget();
    if (target)
        for (const auto& nearby : NearbyObjects())
            if (const auto* const nearbyComponent = dynamic_cast<component*>(nearby.get());
                    nearbyComponent && target == &nearbyComponent->object().transform)
                return score;
    return 0;
}

float RandomChanceForScore::Score(float) {
    const double time = gameTime().time, elapsed = std::clamp(time - lastTimeCall, 0.0, 1.0);
    lastTimeCall = time;
    return static_cast<float>(randomIntBelow(0, 100)) < static_cast<float>(elapsed) * chancePerSecond->GetData() ? score : 0;
}

}
