#pragma once
#include "ai/graph/AiVariables.h"
#include "ai/graph/CognetNode.h"

namespace PlixModules::PlixCognet {

/// How often a graph has its turn.
struct AiGraphConfig {
    ref<PlixCognet::AiGraph> aiGraph;          ///< A template.
    int updateFrequency = 2;                   ///< Turns a second.
    bool useCustomLoadBalancerConfig = false;  ///< By `loadBalancerConfig` instead.
    bool scalableLoadBalancing = false;        ///< The next setting limits the turns of all graphs of that frequency together.
    int maxAllowedUpdateFrequency = 120;
    LoadBalancerConfig loadBalancerConfig;
    bool overrideGraphVariablesForNestedGraphs = true;  ///< Nested graphs use the variables of this one.
};

/// A graph that thinks for somebody. In each turn it walks from its root from node to node and does the tasks on its way;
/// for a running task it waits, and goes on from there when that has stopped.
/// What hangs below the nodes is what the graph is: docs/minds.md shows how to write one.
class AiGraph : public ComponentNodeGraph {
public:
    std::string description;
    ref<objectBase> owner;     ///< Whose `Ai` has made this copy.
    ref<CognetNode> rootNode;  ///< Where it begins; none: the first node.
    ref<AiVariables> graphAiVariables;
    int graphStepsPerUpdate = 9999;                                 ///< Nodes in one turn.
    bool dontHideInHierarchy = false, isRuntimeDebugGraph = false;  ///< No effect. The second one is true for running copies.

    /// A copy that can run, nested graphs included. Empty when it would contain itself.
    static ref<AiGraph> CreateAndInitializeGraph(bool dontHide, int steps, const ref<objectBase>& graphOwner, const ref<AiGraph>& from,
            const ref<AiGraph>& parent);
    void RegisterToLoadBalancingSystem(const shared<AiGraphConfig>&);  ///< Null: with the last one.
    void UnregisterFromLoadBalancingSystem();
    void UpdateLoadBalancerConfig(const LoadBalancerConfig&);
    void UpdateContext(ref<IContext>);
    void UpdateAiGraphForAllElements();
    IAiGraphElement::elements GetAllGraphElements(bool includeSubGraphs);
    void UpdateSceneObjectNames();
    void letGo();  ///< Stops thinking altogether: its running task ends and nothing resumes.

    callbackList<> onContextUpdated, onGraphUpdate;

    const ref<AiVariables>& GraphAiVariables() const { return graphAiVariables; }

    void GraphAiVariables(ref<AiVariables> value) { graphAiVariables = value; }

    const ref<CognetNode>& RootNode() const { return rootNode; }

    void RootNode(ref<CognetNode> value) { rootNode = value; }

    const ref<AiGraph>& ParentGraph() const { return parentGraph; }

    void ParentGraph(ref<AiGraph> value) { parentGraph = value, hasParentGraph = bool(value); }

    int GraphStepsPerUpdate() const { return graphStepsPerUpdate; }

    void GraphStepsPerUpdate(int value) { graphStepsPerUpdate = value; }

    const ref<IContext>& Context() const { return context; }

    const ref<AiGraph>& Original() const { return originalGraph; }  ///< Of a running copy.

    LoadBalancerConfig CurrentLoadBalancerConfig() const {
        return aiGraphConfig ? aiGraphConfig->loadBalancerConfig : LoadBalancerConfig();
    }

    const std::vector<ref<AiGraph>>& SubGraphs();  ///< All nested ones, depth first.

    bool IsRuntimeDebugGraph() const { return isRuntimeDebugGraph; }

    bool SubGraphBlockingTask() const { return subGraphBlockingTask; }

    void SubGraphBlockingTask(bool);  ///< Here and in all its parents.

    const ref<CognetNode>& CurrentNode() const { return currentNode; }  ///< Where it goes on at its next turn; none: at its root.

    const ref<CognetNode>& LastNode() const { return lastNode; }

    const ref<AiTask>& LastTask() const { return lastTask; }

    bool BlockingTask() const { return blockingTask; }  ///< It waits for its last task.

    static void linkSubElements(AiGraphElement&);  ///< Its lists, and those of all below, follow their children.
    static void reportMisplaced(const IAiGraphElement& parent, const ::sceneObject& child);
    static void logExceptionOnce(const objectBase& element);  ///< In a catch: once for all copies of a graph.

protected:
    void dataLoaded() override;

    void switchedOff() override { letGo(); }

    void removedFromScene() override;

private:
    void updateGraphAction(float deltaTime) { UpdateGraph(deltaTime, false); }

    void gettingBackToBlockingTask();
    void UpdateGraph(float deltaTime, bool taskEnded);
    void runSteps(float deltaTime);
    bool visitNode(CognetNode&, float deltaTime);  // false: the walk ends here
    bool finishTasks(float deltaTime);             // the same

    ref<CognetNode> currentNode, lastNode;
    ref<Stage> currentStage;
    int portIndexOfWinner = -1;
    std::vector<ref<AiTask>> tasks;
    std::size_t nextTaskIndex = 0;
    ref<AiTask> lastTask;
    bool blockingTask = false, subGraphBlockingTask = false, hasParentGraph = false, isScheduled = false;
    double blockingTaskStartTime = 0;
    unsigned walkGeneration = 0;  // rises with each walk, and when one is ended
    ref<AiGraph> parentGraph, originalGraph;
    std::vector<ref<AiGraph>> subGraphs, subGraphsRecursive;
    ref<IContext> context;
    shared<AiGraphConfig> aiGraphConfig;
};

}
