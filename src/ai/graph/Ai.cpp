/*
 * Gives an object its own running copies of graph templates and ties them to its life in the
 * scene. created makes the copies, start links their variables, context and references and then
 * schedules them. Switching off takes them out of the schedule, switching on puts them back, and
 * removal destroys them. isInitialized holds back all of this until the copies exist, and
 * hasStarted keeps switchedOn from scheduling graphs that have no context yet.
 */
#include "ai/graph/Ai.h"

namespace PlixModules::PlixCognet {

// The component copied from may already hold a running graph. Going back to its original lets
// created copy the template and not a graph in use.
void Ai::copiedFrom(const component&) {
    if (aiGraph && aiGraph->Original()) aiGraph = aiGraph->Original();
}

void Ai::created() {
    // a scene has put its own in the template's place
    if (contextProvider.isLost()) contextProvider = object().getAbove<IContextProvider>();
    // Either failure returns before Initialized, so start and the switching methods then do
    // nothing.
    if (!aiGraph) return logError("You need to assign PlixModules.PlixCognet.AiGraph!", this);
    if (!contextProvider) return logError("Coudln't get IContextProvider from assigned contexProvider object!", this);
    const auto copyOf = [this](const ref<AiGraph>& original) {
        return AiGraph::CreateAndInitializeGraph(dontHideInHierarchy, graphStepsPerUpdate, &object(), original, {});
    };
    aiGraph = copyOf(aiGraph);
    // Entries without a graph get no copy, so copies and configs do not share indices: of A, an
    // empty one and C, C's copy is at 1. Loops that pair them must skip by the same test, as start
    // and scheduleGraphs do.
    for (const auto& config : secondaryGraphs)
        if (config && config->aiGraph) instantiatedSecondaryGraphs.push_back(copyOf(config->aiGraph));
    Initialized();
}

std::vector<ref<AiGraph>> Ai::graphs() const {
    std::vector<ref<AiGraph>> all{aiGraph};
    all.insert(all.end(), instantiatedSecondaryGraphs.begin(), instantiatedSecondaryGraphs.end());
    std::erase_if(all, [](const auto& g) { return !g; });
    return all;
}

// Until the copies are made aiGraph is still the template, so null is returned in its place.
ref<AiGraph> Ai::MainAiGraph() const {
    if (isInitialized) return aiGraph;
    logError("Accessing AiGraph before it's instantation is not allowed to avoid accidental change of AiGraph template data!", this);
    return {};
}

ref<AiVariables> Ai::MainGraphAiVariables() const {
    const auto main = MainAiGraph();
    return main ? main->GraphAiVariables() : ref<AiVariables>();
}

void Ai::UpdateGraphsContextUsingContextProvider() {
    UpdateGraphsContext(contextProvider ? contextProvider->GetContext() : ref<IContext>());
}

void Ai::UpdateGraphsContext(ref<IContext> context) {
    for (const auto& g : graphs()) g->UpdateContext(context);
}

/// Nested graphs share their variables first, since elements add theirs as the context comes. The graphs get their turns
/// last, so that none thinks without a context.
void Ai::start() {
    if (!isInitialized) return;
    const auto shareVariables = [](const ref<AiGraph>& graph, bool enabled) {
        if (!graph || !enabled) return;
        const auto sharedVariables = graph->GraphAiVariables();
        for (const auto& one : graph->SubGraphs()) {
            if (!one) continue;
            // Merged before the nested graph's own set is replaced below, or variables that only
            // it had would be lost.
            if (const auto nestedVariables = one->GraphAiVariables(); sharedVariables && nestedVariables)
                sharedVariables->addMissing(*nestedVariables);
            one->GraphAiVariables(sharedVariables);
        }
    };
    shareVariables(aiGraph, overrideGraphVariablesForNestedGraphs);
    std::size_t copyIndex = 0;
    for (const auto& config : secondaryGraphs)
        if (config && config->aiGraph)
            shareVariables(instantiatedSecondaryGraphs[copyIndex++], config->overrideGraphVariablesForNestedGraphs);
    UpdateGraphsContextUsingContextProvider();
    for (const auto& graph : graphs()) {
        const auto variables = graph->GraphAiVariables();
        const auto addReferences = [this](const ref<AiVariables>& graphVariables) {
            if (graphVariables)
                for (const auto& r : references) graphVariables->AddEngineObjectVariable(r.name, r.value);
        };
        addReferences(variables);
        // Nested graphs that share the main set have the references already; only those with a set
        // of their own need them added.
        for (const auto& one : graph->SubGraphs())
            if (one && one->GraphAiVariables() != variables) addReferences(one->GraphAiVariables());
    }
    hasStarted = true;
    scheduleGraphs();
}

// The main graph's config is built afresh from the fields, so a changed updateFrequency counts
// from the next time it is switched on.
void Ai::scheduleGraphs() {
    if (aiGraph)
        aiGraph->RegisterToLoadBalancingSystem(std::make_shared<AiGraphConfig>(AiGraphConfig{aiGraph, updateFrequency,
                useCustomLoadBalancerConfig, scalableLoadBalancing, maxAllowedUpdateFrequency, mainGraphLbc,
                overrideGraphVariablesForNestedGraphs}));
    std::size_t copyIndex = 0;
    for (const auto& config : secondaryGraphs) {
        if (!config || !config->aiGraph) continue;
        if (const auto& copy = instantiatedSecondaryGraphs[copyIndex++]) copy->RegisterToLoadBalancingSystem(config);
    }
}

void Ai::switchedOn() {
    if (isInitialized && hasStarted) scheduleGraphs();
}

void Ai::switchedOff() {
    if (!isInitialized) return;
    for (const auto& g : graphs()) {
        g->UnregisterFromLoadBalancingSystem();
        g->letGo();
    }
}

// The copies are scene objects of their own and would outlive this one.
void Ai::removedFromScene() {
    if (isInitialized)
        for (const auto& g : graphs()) world().destroy(&g->object());
}

}
