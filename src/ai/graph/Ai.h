#pragma once
#include "ai/graph/AiGraph.h"

namespace PlixModules::PlixCognet {

/// Lets somebody think by graphs, each in a copy of its own.
class Ai : public component {
public:
    ref<PlixCognet::AiGraph> aiGraph;                                         ///< The main one: a template, "template:graphs/guard".
    std::vector<shared<AiGraphConfig>> secondaryGraphs;                       ///< Further ones, with turns of their own.
    bool useCustomLoadBalancerConfig = false, scalableLoadBalancing = false;  ///< As in AiGraphConfig, for the main graph.
    int maxAllowedUpdateFrequency = 120;
    bool overrideGraphVariablesForNestedGraphs = true;
    LoadBalancerConfig mainGraphLbc;
    ref<IContextProvider> contextProvider;              ///< Who tells for whom it thinks.
    int graphStepsPerUpdate = 9999;                     ///< Nodes in one turn, at most.
    bool dontHideInHierarchy = false;                   ///< No effect.
    int updateFrequency = 2;                            ///< Turns of the main graph a second.
    std::vector<GraphVariableEngineObject> references;  ///< Things of the scene that the graphs know by name.

    bool IsInitialized() const { return isInitialized; }

    ref<PlixCognet::AiGraph> MainAiGraph() const;  ///< Its copy; never the template.
    ref<AiVariables> MainGraphAiVariables() const;

    std::vector<ref<PlixCognet::AiGraph>> SecondaryGraphs() const { return instantiatedSecondaryGraphs; }

    void UpdateGraphsContextUsingContextProvider();
    void UpdateGraphsContext(ref<IContext>);

protected:
    void Initialized() { isInitialized = true; }  ///< For whoever makes the copies in another way.

    void copiedFrom(const component&) override;  ///< It thinks by what the other one's graph was made from.
    void created() override;
    void start() override;
    void switchedOn() override;
    void switchedOff() override;
    void removedFromScene() override;
    std::vector<ref<PlixCognet::AiGraph>> instantiatedSecondaryGraphs;

private:
    void scheduleGraphs();
    std::vector<ref<PlixCognet::AiGraph>> graphs() const;
    bool isInitialized = false, hasStarted = false;
};

}
