/*
 * Carries out tasks that wait, log, hold the game's time, end a job by name or copy a curve into
 * the graph's variables.
 */
#include "ai/graph/tasks/graphTasks.h"
#include "blocks/timeScale.h"

namespace PlixModules::PlixCognet::Content::AI::Tasks {

void Block::Execute(float) { throw std::logic_error("Block only runs"); }

bool Block::StartExecuting() {
    startTime = gameTime().time;
    return true;
}

void Block::Executing(float) {
    // Compared strictly, so even a wait of 0 seconds lasts until game time has moved on from
    // startTime.
    if (static_cast<double>(valueOrDefault(waitTime)) < gameTime().time - startTime) StopExecuting();
}

void DebugBreakTask::Execute(float) { holdTimeScale(0, this); }

void DebugBreakTask::switchedOff() { letGoTimeScale(this); }

void DebugLogTask::Execute(float) { logInformation(valueOrDefault(stringToLog), this); }

void FinishAiJob::OnContextUpdated() {
    AiAgentBaseTask::OnContextUpdated();
    const auto provider = GetComponentFromContext<IJobHandlerProvider>();
    jobHandler = provider ? provider->AiJobHandler() : nullptr;
}

void FinishAiJob::Execute(float) { jobHandler->FinishTask(jobName); }

void SetVariableAnimationCurve::Execute(float) {
    const auto from = curveProvider->GetData();
    // The graph gets a copy of its own, which later changes to the provider's curve do not reach;
    // no curve is stored as null.
    aiGraph->GraphAiVariables()->SetAnimationCurve(curveName, from ? std::make_shared<const curve>(*from) : nullptr);
}

void TestAiJob::OnJobStart() {
    logInformation("Starting test job!", this);
    counter = 0;
}

void TestAiJob::OnJobUpdate(float) {
    logInformation("Running test job, counter: " + toText(counter), this);
    // Counts 0 to 5 are logged, so the job finishes in its sixth update.
    if (++counter > 5) FinishJob();
}

void TestAiJob::OnJobFinish() { logInformation("Test job finished!", this); }

}
