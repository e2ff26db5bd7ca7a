#pragma once
#include "ai/character/characterInterfaces.h"
#include "ai/graph/ComponentContextProvider.h"
#include "ai/graph/tasks/taskBases.h"

/// Only for tests: a task that writes down its name. It may also take a while, fail, or end somebody's thinking.
class deed : public PlixModules::PlixCognet::AiTask {
public:
    static inline std::string done;
    bool takesTime = false, fails = false;
    ref<::sceneObject> switchesOff;
    float lastTime = 0;

    bool IsRunningTask() const override { return takesTime; }

protected:
    void Execute(float deltaTime) override;

    bool StartExecuting() override {
        done += Name() + "… ";
        return true;
    }

    void Executing(float deltaTime) override { lastTime = deltaTime; }
};

/// Only for tests: a scorer that answers what it is told, or nothing at all, and counts how often it was asked.
class opinion : public PlixModules::PlixCognet::AiScorer {
public:
    bool fails = false;
    int asked = 0;
    float Score(float) override;
};

/// Only for tests: a job of a few turns, or one that fails.
class waitingJob : public PlixModules::PlixCognet::Content::AI::Tasks::AiJob {
public:
    bool fails = false;
    int turns = 3, left = 0, ended = 0;

protected:
    void OnJobStart() override { left = turns; }

    void OnJobUpdate(float) override {
        if (fails) throw std::runtime_error("this job fails");
        if (--left <= 0) FinishJob();
    }

    void OnJobFinish() override { ++ended; }
};

/// Only for tests: writes down who came into sight and who left.
class sightNote : public component {
public:
    std::string heard;

    void came(ref<objectBase> e) { heard += "+" + nameOfObject(e) + " "; }

    void left(ref<objectBase> e) { heard += "-" + nameOfObject(e) + " "; }

    void sees(ref<PlixVorhalAI::ITarget>) { heard += "new "; }

    void loses(ref<PlixVorhalAI::ITarget>) { heard += "lost "; }

    void seesAgain(ref<PlixVorhalAI::ITarget>) { heard += "again "; }

    void forgets(ref<PlixVorhalAI::ITarget>) { heard += "forgotten "; }

private:
    static std::string nameOfObject(const ref<objectBase>&);
};

/// Only for tests: what a character's events call.
class mindNotes : public component {
public:
    std::string told;

    void spotted() { told += "spotted "; }

    void flees() { told += "flees "; }

    void calms() { told += "calms "; }
};

/// Only for tests: a task that runs until it is ended, and calms whoever has it at its end.
class runningJob : public component {
public:
    ref<PlixModules::PlixLoadBalancer::Tasks::ILoadBalancedTask> begin();

private:
    void turn(float) {}

    void ended();
    shared<PlixModules::PlixLoadBalancer::Tasks::LoadBalancedTask> task;
};

/// Only for tests: whom a graph can think for, and no more.
class itsOwnContext : public PlixModules::PlixCognet::ComponentContextProvider<itsOwnContext>, public PlixModules::PlixCognet::IContext {};
