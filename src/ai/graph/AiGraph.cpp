/*
 * Makes running copies of graph templates, gives them their turns through the load balancer and
 * hands context and variables down. Each copy refers to its own copies of the graphs nested in it;
 * parentGraph leads up that tree, subGraphs one level down, and SubGraphs() keeps a flat list of
 * all below. Registration binds updateGraphAction to the balancer, and from there the walk takes
 * over. Removal from the scene goes the other way: no more turns, running tasks stopped, then the
 * nested copies destroyed.
 */
#include "ai/graph/AiGraph.h"
#include "ai/support/loadBalancing/LB.h"

namespace PlixModules::PlixCognet {

using namespace PlixLoadBalancer;

// Copies

ref<AiGraph> AiGraph::CreateAndInitializeGraph(bool dontHide, int steps, const ref<objectBase>& graphOwner, const ref<AiGraph>& from,
        const ref<AiGraph>& parent) {
    if (!from) return {};
    const ref<AiGraph> original = from->originalGraph ? from->originalGraph : from;  // a running copy is copied from its template
    // Ends the recursion when graphs nest each other. If A holds B and B holds A, the copy of B
    // has the copy of A as its parent; the next request for A climbs from B's copy to A's, finds A
    // as its original and is refused.
    for (ref<AiGraph> ancestor = parent; ancestor; ancestor = ancestor->parentGraph)
        if (ancestor == original || ancestor->originalGraph == original) {
            logError("The graph '" + original->object().name + "' contains itself", ancestor.get());
            return {};
        }
    const auto object = world().copy(&original->object());
    if (!object) return {};
    // The template's name matters later: runSteps warns about endless circles once per name, thus
    // once for all copies.
    object->name = original->object().name;
    object->setActive(true);  // a template may be inactive
    const ref<AiGraph> copy = object->get<AiGraph>();
    copy->originalGraph = original;
    copy->dontHideInHierarchy = dontHide;
    copy->isRuntimeDebugGraph = true;
    copy->owner = graphOwner;
    copy->graphStepsPerUpdate = steps;
    // Has to be set before the loop below, because the check for self-containment climbs from this
    // copy through parentGraph.
    copy->ParentGraph(parent);
    copy->tasks.reserve(5);
    for (const auto& node : copy->nodes) {
        auto* const nested = dynamic_cast<GraphNode*>(node.get());
        if (!nested || !nested->graphReference) continue;
        // The node now refers to its private copy instead of the template. After a refusal it
        // refers to nothing, and visitNode ends the walk there.
        nested->graphReference = CreateAndInitializeGraph(dontHide, steps, graphOwner, nested->graphReference, copy);
        if (nested->graphReference) copy->subGraphs.push_back(nested->graphReference);
    }
    return copy;
}

const std::vector<ref<AiGraph>>& AiGraph::SubGraphs() {
    // Filled at the first call that finds nested graphs and then kept, so subGraphs must be
    // complete by then. If a graph nests B and D, and B nests C, the list is B, C, D.
    if (subGraphsRecursive.empty())
        for (const auto& one : subGraphs) {
            if (!one) continue;
            subGraphsRecursive.push_back(one);
            const auto& nested = one->SubGraphs();
            subGraphsRecursive.insert(subGraphsRecursive.end(), nested.begin(), nested.end());
        }
    return subGraphsRecursive;
}

void AiGraph::removedFromScene() {
    // Turns end first, since the balancer holds a call bound to this object. letGo() must come
    // before the destruction below, because it reaches into the nested graphs to stop their tasks.
    UnregisterFromLoadBalancingSystem();
    letGo();
    for (const auto& one : SubGraphs())
        if (one) world().destroy(&one->object());
}

// Turns and context

void AiGraph::RegisterToLoadBalancingSystem(const shared<AiGraphConfig>& config) {
    if (config) aiGraphConfig = config;
    if (!aiGraphConfig) return;
    const AiGraphConfig& settings = *aiGraphConfig;
    // Happens at registration, so graphAiVariables must be the right store by now; a store
    // assigned to this graph later does not reach the nested ones by itself.
    if (settings.overrideGraphVariablesForNestedGraphs)
        for (const auto& one : SubGraphs())
            if (one) one->graphAiVariables = graphAiVariables;
    LoadBalancerConfig balancerConfig(LoadBalancerType::XtimesPerSecond, settings.updateFrequency);
    // The custom configuration wins over the scalable one when both are switched on. With neither,
    // the plain frequency holds: updateFrequency 2 asks for two turns a second.
    if (settings.useCustomLoadBalancerConfig) balancerConfig = settings.loadBalancerConfig;
    else if (settings.scalableLoadBalancing)
        balancerConfig = {
                LoadBalancerType::XtimesPerSecondWithYLimit, settings.updateFrequency, false, false, settings.maxAllowedUpdateFrequency};
    LB::Register(this, balancedCall::to<&AiGraph::updateGraphAction>(this), balancerConfig);
    isScheduled = true;
}

void AiGraph::UnregisterFromLoadBalancingSystem() {
    LB::Unregister(this);
    isScheduled = false;
}

void AiGraph::UpdateLoadBalancerConfig(const LoadBalancerConfig& config) {
    if (!aiGraphConfig) return;
    // The configuration is shared, so others who hold the same one see this change too. It decides
    // the turns only while useCustomLoadBalancerConfig is on.
    aiGraphConfig->loadBalancerConfig = config;
    if (isScheduled) RegisterToLoadBalancingSystem({});  // one without turns gets none
}

void AiGraph::UpdateContext(ref<IContext> value) {
    context = value;
    for (const auto& node : nodes)
        if (auto* const n = dynamic_cast<CognetNode*>(node.get())) n->Context(value);
    // Listeners come last, so they find the new context in the graph and the nodes already
    // informed.
    onContextUpdated();
}

void AiGraph::UpdateAiGraphForAllElements() {
    for (const auto& node : nodes) {
        if (!node) continue;
        node->graph = this;
        if (auto* const n = dynamic_cast<CognetNode*>(node.get()))
            for (const auto& e : n->GetAllGraphElements()) e->AiGraph(this);
    }
}

IAiGraphElement::elements AiGraph::GetAllGraphElements(bool includeSubGraphs) {
    IAiGraphElement::elements all;
    const auto append = [&](const IAiGraphElement::elements& more) { all.insert(all.end(), more.begin(), more.end()); };
    for (const auto& node : nodes)
        if (auto* const n = dynamic_cast<CognetNode*>(node.get())) append(n->GetAllGraphElements());
    if (includeSubGraphs)
        for (const auto& one : SubGraphs())
            if (one) append(one->GetAllGraphElements(true));
    return all;
}

void AiGraph::UpdateSceneObjectNames() {
    for (const auto& e : GetAllGraphElements(false)) e->UpdateSceneObjectName();
}

}
