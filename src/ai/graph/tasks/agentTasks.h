#pragma once
#include "ai/graph/tasks/taskBases.h"

namespace PlixModules::PlixCognet::Content::AI::Tasks {

// Walking

class AIWander : public AiAgentBaseTask {
public:
    int range = 5;  ///< Metres around him.
    void Execute(float) override;
};

/// Stays around whom he follows, or strays on from where he is.
class AIWanderArea : public AiAgentBaseTask {
public:
    int areaRadius = 10, scanRadius = 3;
    void Execute(float) override;
};

class GoToNextWaypoint : public AiAgentBaseTask {
public:
    ref<BoolProvider> loop;  ///< From the last to the first; otherwise back and forth.
    ref<BoolProvider> selectRandomWaypoint;
    void Execute(float) override;

private:
    int currentWaypoint = 0;
    bool goingUp = true;
};

class MoveToMoveTarget : public AiAgentBaseTask {
public:
    void Execute(float) override { movement->Destination(nonZeroDestination(MoveTarget()->position())); }
};

class MoveToPointNearestMoveTarget : public AiAgentBaseTask {
public:
    float distToTarget = 3;  ///< Metres around the other one.
    void Execute(float) override;
};

class MoveToPosition : public AiAgentBaseTask {
public:
    ref<Vector3Provider> position;

    void Execute(float) override {
        movement->Destination(position->ValidateData() ? nonZeroDestination(position->GetData()) : position->GetData());
    }
};

// Walking to the place that its scorers like best

class MoveToBestPosNearFollowTarget : public AiAgentBaseTaskParams<vector3> {
public:
    float distToTarget = 3;
    void Execute(float) override;
};

class MoveToBestPosNearMe : public AiAgentBaseTaskParams<vector3> {
public:
    float distToTarget = 3;
    void Execute(float) override;
};

/// Chooses at once, or so many places in each turn, while the graph waits.
class bestPositionSearch : public AiAgentBaseTaskParams<vector3> {
public:
    bool loadBalancedTask = false;  ///< The second way.
    int parametersPerTick = 10;
    LoadBalancerConfig loadBalancerConfig;

    bool IsRunningTask() const override { return loadBalancedTask; }

protected:
    LoadBalancerConfig RunningTaskLbc() const override { return loadBalancerConfig; }

    void continueSearch();  ///< One turn; at its end he walks there.
    void goToBest(const Scanners::positionList&);
};

class MoveToBestPosition : public bestPositionSearch {
public:
    ref<Vector3ListProvider> positionsProvider;

    void Execute(float) override { goToBest(positionsProvider->GetData()); }

private:
    bool StartExecuting() override;

    void Executing(float) override { continueSearch(); }

    std::string DefaultDescription() const override {
        return "Scores provided positions and sets IMovement destination \nto position with highest score";
    }
};

class ScanAndMoveToBestPosition : public bestPositionSearch {
public:
    float scanDistance = 3;
    ref<Vector3Provider> position;  ///< Around which he looks; none, or nobody there: himself.
    int positionScansPerTick = 5;

    void Execute(float) override { goToBest(movementScanner->FindWalkablePositions(scanCenter(), scanDistance)); }

private:
    vector3 scanCenter() const { return position && position->ValidateData() ? position->GetData() : movement->Position(); }

    bool StartExecuting() override;
    void Executing(float) override;

    std::string DefaultDescription() const override {
        return "Scans provided position surroundings to find \nwalkable positions using IMovementScanner, \nthen scores them and sets IMovement destination \nto position with highest score";
    }

    bool scanningDone = false;
};

// Looking

/// Lists what is around.
class AiScanSurrounding : public AiAgentBaseTask {
public:
    ref<FloatProvider> scanRange;  ///< Metres; none: as far as a character's brain says.

    void Execute(float) override { Scan(hasDetectionCallbacks); }

protected:
    void OnContextUpdated() override;
    void Scan(bool withCallbacks);
    void setNearbyObjects(const std::vector<ref<objectBase>>& objects, bool withCallbacks);
    float range() const;

    virtual void AddToNearbyObjects(const ref<objectBase>& one) { NearbyObjects().push_back(one); }

    virtual void AddToNearbyObjectsDetectionCallbacks(const ref<objectBase>&);
    ref<IObjectDetectionCallbacks> detectionCallbacks;
    bool hasDetectionCallbacks = false;

private:
    std::vector<ref<objectBase>> hash, lastDetectedObjects, toRemove;  // `hash`: those of this scan
};

/// Finds where one can stand, for others to choose.
class ScanWalkablePositions : public AiAgentBaseTask {
public:
    float scanDistance = 3;
    ref<Vector3Provider> position;  ///< None, or nobody there: himself.
    bool loadBalancedTask = false;
    int positionScansPerTick = 5;
    std::string variablePositions;  ///< The list's name among the graph's variables.
    LoadBalancerConfig loadBalancerConfig;

    bool IsRunningTask() const override { return loadBalancedTask; }

    void Execute(float) override {
        aiGraph->GraphAiVariables()->SetVector3List(variablePositions, movementScanner->FindWalkablePositions(scanCenter(), scanDistance));
    }

private:
    vector3 scanCenter() const { return position && position->ValidateData() ? position->GetData() : movement->Position(); }

    void OnContextUpdated() override;

    LoadBalancerConfig RunningTaskLbc() const override { return loadBalancerConfig; }

    bool StartExecuting() override;
    void Executing(float) override;

    std::string DefaultDescription() const override {
        return "Scans provided position surroundings to find \nwalkable positions using IMovementScanner, and stores resulted positions\nin Vector3 list variable";
    }

    bool scanningDone = false;
};

}
