#pragma once
#include "ai/graph/tasks/taskBases.h"

// Tasks that concern the graph more than whom it thinks for.
namespace PlixModules::PlixCognet::Content::AI::Tasks {

/// Lets the graph wait.
class Block : public AiTask {
public:
    ref<FloatProvider> waitTime;  ///< Seconds.

    bool IsRunningTask() const override { return true; }

protected:
    void Execute(float) override;  ///< Never: it waits.
    bool StartExecuting() override;
    void Executing(float) override;

private:
    double startTime = 0;
};

/// Stops the game's time, for whoever looks for a fault, until it is switched off.
class DebugBreakTask : public AiTask {
public:
    void Execute(float) override;

private:
    void switchedOff() override;
};

class DebugLogTask : public AiTask {
public:
    ref<StringProvider> stringToLog;
    void Execute(float) override;
};

class FinishAiJob : public AiAgentBaseTask {
public:
    std::string jobName;  ///< Jobs are called like their class.
    void Execute(float) override;

private:
    void OnContextUpdated() override;
    ref<TaskHandler> jobHandler;
};

// The graph's variables; those that do not exist are made.

class SetVariableBool : public AiTask {
public:
    ref<BoolProvider> boolProvider;
    std::string boolName;

    void Execute(float) override { aiGraph->GraphAiVariables()->SetBool(boolName, valueOrDefault(boolProvider)); }

private:
    void OnContextUpdated() override { aiGraph->GraphAiVariables()->AssureBoolExist(boolName); }
};

class SetVariableFloat : public AiTask {
public:
    ref<FloatProvider> floatProvider;
    std::string floatName;

    void Execute(float) override { aiGraph->GraphAiVariables()->SetFloat(floatName, valueOrDefault(floatProvider)); }

private:
    void OnContextUpdated() override { aiGraph->GraphAiVariables()->AssureFloatExist(floatName); }
};

class SetVariableAnimationCurve : public AiTask {
public:
    ref<CurveProvider> curveProvider;
    std::string curveName;
    void Execute(float) override;

private:
    void OnContextUpdated() override { aiGraph->GraphAiVariables()->AssureAnimationCurveExist(curveName); }
};

class TestAiJob : public AiJob {
    void OnJobStart() override;
    void OnJobUpdate(float) override;
    void OnJobFinish() override;
    int counter = 0;
};

}
