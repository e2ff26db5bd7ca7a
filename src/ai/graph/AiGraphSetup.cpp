// A graph's data becomes a graph: nodes, what they hold and the ways between them follow from what hangs below what.
#include "ai/graph/AiGraph.h"
#include "ai/graph/elements/AiTaskParams.h"

namespace PlixModules::PlixCognet {

/// May run again: a scene can change a graph that is linked already.
void AiGraph::dataLoaded() {
    // Everything below reads nodes, so they are gathered first.
    collectNodes();
    // A root that is no longer among the nodes gives way to the first node. If that is no
    // CognetNode the root stays empty, and runSteps returns without a step.
    if (!rootNode || !contains(nodes, rootNode)) rootNode = nodes.empty() ? nullptr : dynamic_cast<CognetNode*>(nodes.front().get());
    // The graph's own store, added when its object has none. Registration of an outer graph may
    // later replace it with the outer one's.
    graphAiVariables = object().getOrAdd<AiVariables>();
    for (const transform* child : object().transform.children())
        if (!child->object().get<ComponentNode>())
            logError("'" + child->object().name + "' is no node: a graph consists of StageNode, ConditionNode and GraphNode", this);
    for (const auto& node : nodes) {
        if (node->_name.empty()) node->_name = node->object().name;
        if (auto* const n = dynamic_cast<CognetNode*>(node.get())) n->aiGraph = this, n->linkElements();
    }
    // Has to follow the linking above, since it asks each node for the elements that belong to it.
    UpdateAiGraphForAllElements();
    // The root is exempt because a walk begins there without coming from another node.
    for (const auto& node : nodes)
        if (const NodePort* const input = node->GetPort("input"); node != rootNode && input && !input->IsConnected())
            logError("No node leads to '" + node->Name() + "'", node.get());
}

/// Reports elements that never have an effect, though each part is valid.
static void reportIfUnusable(const AiGraphElement& element) {
    // Anything but a utility or a task passes unchecked.
    const auto* const utility = dynamic_cast<const AiUtility*>(&element);
    const auto* const task = dynamic_cast<const AiTask*>(&element);
    if (!utility && !task) return;
    const auto& scorers = utility ? utility->scorers : task->taskScorers;
    // A score starts at 0, so a first scorer that multiplies leaves it there: 0 times 5 is still
    // 0. The comparison relies on the order of ScorerType, where whatever stands from Multiply
    // onwards counts as multiplying or dividing.
    if (!scorers.empty() && scorers.front()->scorerType >= ScorerType::Multiply)
        logError("'" + scorers.front()->object().name + "' has only 0 to multiply or divide: put it behind one that adds", &element);
    // Only utilities directly below a FirstUtilityWinsStage are concerned, and a
    // FixedScoreAiUtility is excepted because it needs no scorer. The parent is looked at only
    // once the element is known to be such a utility.
    const bool needsScore =
            utility && !dynamic_cast<const FixedScoreAiUtility*>(utility) && element.object().parent()->get<FirstUtilityWinsStage>();
    if (needsScore && scorers.empty() && !utility->tasks.empty())
        logError("Its tasks are never done: only a utility that is worth something wins here, and it has no scorer", &element);
}

void AiGraph::linkSubElements(AiGraphElement& element) {
    if (element.graphElementName.empty()) element.graphElementName = element.object().name;
    // Old entries go before the children are read again, so a repeated run builds on what hangs
    // below now. GetChildGraphElements must come after UpdateReferences, because the loop takes
    // its answer as the list of children that belong here.
    element.RemoveNulls();
    element.RemoveAllSubElements(false);
    element.UpdateReferences();
    const auto subElements = element.GetChildGraphElements();
    const auto* const taskParams = dynamic_cast<const IAiTaskParams*>(&element);
    for (const transform* child : element.object().transform.children()) {
        const auto subElement = child->object().get<IAiGraphElement>();
        if (!subElement) continue;  // reported already
        const auto* const scorer = dynamic_cast<const IAiScorer*>(subElement.get());
        // A child is reported as misplaced, reported as an unsuitable scorer, or linked in turn.
        // Only the last case goes deeper, so what hangs below a rejected child stays unlinked and
        // brings no messages of its own.
        if (!contains(subElements, subElement) || (taskParams && !scorer)) reportMisplaced(element, child->object());
        else if (taskParams && !taskParams->acceptsScorer(*scorer))
            logError("'" + child->object().name + "' rates other things than those among which '" + element.object().name + "' chooses",
                    &element);
        else if (auto* const childElement = dynamic_cast<AiGraphElement*>(subElement.get())) linkSubElements(*childElement);
        if (child->object().all<IAiGraphElement>().size() > 1)
            logError("Only the first part here counts: each needs an object of its own", dynamic_cast<const objectBase*>(subElement.get()));
    }
    // Comes last because it judges the scorers and tasks that were linked above.
    reportIfUnusable(element);
}

void AiGraph::reportMisplaced(const IAiGraphElement& parent, const ::sceneObject& child) {
    std::string kinds;
    // Cuts off the namespace: "PlixModules::PlixCognet::Stage" becomes "Stage". Without a colon
    // rfind gives npos, which plus 1 wraps to 0, and the whole name stays.
    for (const classInfo* type : parent.GetAssignableSubElementTypes())
        kinds += (kinds.empty() ? "" : ", ") + std::string(type->name.substr(type->name.rfind(':') + 1));
    const auto element = child.get<IAiGraphElement>();
    // Null when the child carries no graph element, in which case the text says so instead of
    // naming a type.
    const auto* const part = dynamic_cast<const objectBase*>(element.get());
    const std::string childText = "'" + child.name + "' (" + (part ? simpleTypeName(*part) : "no part of a graph") + ")";
    logError(childText + " has no place here; there can be " + (kinds.empty() ? "nothing" : kinds),
            dynamic_cast<const objectBase*>(&parent));
}

}
