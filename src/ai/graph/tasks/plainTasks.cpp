/*
 * Runs small graph tasks: waiting on game time, logging, stopping time, ending a named job,
 * storing a curve, and a job that counts its updates.
 */
#include "ai/graph/tasks/plainTasks.h"
#include "blocks/timeScale.h"

namespace PlixModules::PlixCognet::Content::AI::Tasks {

void Block::Execute(float) { throw std::logic_error("Block only runs"); }
bool Block::StartExecuting() {
    startTime = gameTime().time;
    return true;
}
// The wait is measured in game time, so it does not advance while that stands still.
void Block::Executing(float) { if (static_cast<double>(told(waitTime)) < gameTime().time - startTime) StopExecuting(); }

void DebugBreakTask::Execute(float) { holdTime(0, this); }
// Passes the same owner as holdTime did, since the hold is known by it.
void DebugBreakTask::switchedOff() { letTimeGo(this); }
void DebugLogTask::Execute(float) { logInformation(told(stringToLog), this); }

void FinishAiJob::OnContextUpdated() {
    AiAgentBaseTask::OnContextUpdated();
    const auto by = GetComponentFromContext<IJobHandlerProvider>();
    jobHandler = by ? by->AiJobHandler() : nullptr;
}
void FinishAiJob::Execute(float) { jobHandler->FinishTask(jobName); }
void SetVariableAnimationCurve::Execute(float) {
    const auto from = curveProvider->GetData();
    // Copied, so the stored curve stays as it is now whatever happens to the provider's.
    aiGraph->GraphAiVariables()->SetAnimationCurve(curveName, from ? std::make_shared<const curve>(*from) : nullptr);
}

void TestAiJob::OnJobStart() {
    logInformation("Starting test job!", this);
    // Reset here because the same job object can be started again.
    counter = 0;
}
void TestAiJob::OnJobUpdate(float) {
    logInformation("Running test job, counter: " + toText(counter), this);
    if (++counter > 5) FinishJob();
}
void TestAiJob::OnJobFinish() { logInformation("Test job finished!", this); }

}
