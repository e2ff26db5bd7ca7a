/*
 * Links graph nodes to one another and to the elements that hang below them. For stages and
 * conditions, linkElements() gathers the elements from the node's object and its children, drops
 * the connections that settings made earlier and makes new ones through connectOutput().
 * GetConnectedNode() then tells where an output index leads: for a stage this is the index of a
 * utility, for a condition 0 stands for true and 1 for false. Graph reference and context travel
 * down from a node to what it holds.
 */
#include "ai/graph/AiGraph.h"
#include "ai/graph/structure/NodeDataCache.h"

namespace PlixModules::PlixCognet {

using declaredPort = NodeDataCache::declaredPort;

static declaredPort inputPort(const char* field) { return {field, std::string(typeNameOf<AiUtility>()), InputAttribute(), {}}; }

static declaredPort outputPort(const char* field) { return {field, std::string(typeNameOf<AiUtility>()), {}, OutputAttribute()}; }

// Seven outputs are the reason why linkElements() reports a 'next' from index 7 on. The name
// "input" matters too, as connectOutput() looks it up on the target.
static const NodeDataCache::portRegistration stagePorts(std::string(typeNameOf<StageNode>()),
        {inputPort("input"), outputPort("output1"), outputPort("output2"), outputPort("output3"), outputPort("output4"),
                outputPort("output5"), outputPort("output6"), outputPort("output7")});
static const NodeDataCache::portRegistration conditionPorts(std::string(typeNameOf<ConditionNode>()),
        {inputPort("input"), outputPort("output1"), outputPort("output2")});
static const NodeDataCache::portRegistration graphPorts(std::string(typeNameOf<GraphNode>()), {inputPort("input")});

void CognetNode::Context(ref<IContext> value) {
    context = value;
    // The list may contain the node itself, as StageNode's does; without the check for this the
    // call would repeat without end.
    for (const auto& e : GetChildGraphElements())
        if (e && e != this) e->Context(value);
}

void CognetNode::UpdateSceneObjectName() { object().name = "<<<NODE>>> " + upperCase(Name()) + " <<<NODE>>>"; }

// The reference stays empty when the graph is of another class, and IsRoot() then answers false.
void CognetNode::Init() { aiGraph = dynamic_cast<PlixCognet::AiGraph*>(graph.get()); }

bool CognetNode::IsRoot() const { return aiGraph && aiGraph->RootNode() == this; }

bool CognetNode::Destroy() {
    world().destroy(&object());
    return true;
}

// With withObject the element's whole scene object goes, unless that is the node's own: then only
// the component is destroyed, so that the node survives.
void CognetNode::RemoveElement(const ref<IAiGraphElement>& element, bool withObject) {
    if (!element) return;
    if (withObject && element->sceneObject() != &object()) world().destroyNow(element->sceneObject());
    else world().destroyNow(ref<objectBase>(dynamic_cast<objectBase*>(element.get())));
}

ref<CognetNode> CognetNode::GetConnectedNode(int outputIndex) const {
    for (const auto& port : ports.values) {
        // Counts down over output ports only. For index 2 an input is passed without counting, the
        // first output makes it 1, the second makes it 0, and the third is taken. A negative index
        // matches no port.
        if (outputIndex < 0 || !port->IsOutput() || outputIndex--) continue;
        return port->connections.empty() ? nullptr : dynamic_cast<CognetNode*>(port->connections.front().node.get());
    }
    return {};
}

// Connections that settings name

void CognetNode::clearSettingConnections() {
    for (NodePort* const port : Outputs()) {
        for (const auto& c : std::vector(port->connections)) {
            if (!c.isFromSetting) continue;
            // The other end holds an entry that points back. It is found by node and field name,
            // because connectOutput() marks only this end as coming from a setting.
            if (NodePort* const connectedPort = c.Port())
                std::erase_if(connectedPort->connections,
                        [&](const auto& reverse) { return reverse.node == this && reverse.fieldName == port->fieldName(); });
        }
        std::erase_if(port->connections, [](const auto& c) { return c.isFromSetting; });
    }
}

void CognetNode::connectOutput(int outputIndex, const ref<CognetNode>& to) {
    const auto outputs = Outputs();
    // Without a target the output keeps what it has, so a connection made by other means survives
    // an empty setting.
    if (!to || outputIndex >= static_cast<int>(outputs.size())) return;
    to->UpdateStaticPorts();
    NodePort& output = *outputs[static_cast<std::size_t>(outputIndex)];
    output.ClearConnections();
    output.Connect(to->GetPort("input"));
    for (auto& c : output.connections) c.isFromSetting = true;
}

// A stage

void StageNode::Context(ref<IContext> value) {
    // Kept here as well, because the getter reads the stage's context and gives nothing without a
    // stage. AssignSubSelement() passes this value on to a stage that comes later.
    context = value;
    if (stage) stage->Context(value);
}

StageNode::elements StageNode::GetAllGraphElements() {
    elements all{this};
    if (stage)
        for (const auto& e : stage->GetAllGraphElements()) all.push_back(e);
    return all;
}

StageNode::elements StageNode::GetChildGraphElements() {
    elements all{this};
    if (stage)
        for (const auto& e : stage->GetChildGraphElements()) all.push_back(e);
    return all;
}

void StageNode::AssignSubSelement(ref<IAiGraphElement> element) {
    if (auto* const newStage = dynamic_cast<Stage*>(element.get())) {
        if (stage && stage != newStage) RemoveElement(stage, true);
        stage = newStage;
        PassGraphReferenceToAllElements();
    } else if (stage) stage->AssignSubSelement(element);
    if (element && !object().isTemplate()) element->Context(context);
}

void StageNode::RemoveSubElement(ref<IAiGraphElement> element, bool destroy) {
    if (stage) stage->RemoveSubElement(element, destroy);
}

// The index is also that of the output through which the utility leads on, as linkElements()
// connects them: the third utility gives 2 and leaves by the third output.
int StageNode::GetIndexOfUtility(const ref<AiUtility>& utility) const {
    if (!stage) return -1;
    const auto at = std::find(stage->utilities.begin(), stage->utilities.end(), utility);
    return at == stage->utilities.end() ? -1 : static_cast<int>(at - stage->utilities.begin());
}

void StageNode::PassGraphReferenceToAllElements() {
    if (!stage) return;
    stage->aiGraph = aiGraph;
    for (const auto& e : stage->GetAllGraphElements()) e->AiGraph(aiGraph);
}

void StageNode::Init() {
    CognetNode::Init();
    PassGraphReferenceToAllElements();
}

void StageNode::linkElements() {
    stage = object().get<Stage>();
    for (const transform* child : object().transform.children())
        if (!stage) stage = child->object().get<Stage>();
    // Comes before the check for a stage, so that old connections vanish even when the stage is
    // gone.
    clearSettingConnections();
    if (!stage)
        return logError("A " + simpleTypeName(*this) + " needs a stage that chooses: FirstUtilityWinsStage or HighestUtilityWinsStage",
                this);
    AiGraph::linkSubElements(*stage);
    // With the stage on a child, the node's other children have no place. With the stage on the
    // node's own object, they are not reported here.
    if (&stage->object() != &object())
        for (const transform* child : object().transform.children())
            if (&child->object() != &stage->object()) AiGraph::reportMisplaced(*this, child->object());
    for (int i = 0; i < OutputsCount(); ++i) {
        const AiUtility& utility = *stage->utilities[static_cast<std::size_t>(i)];
        // connectOutput() ignores index 7 and above, as there is no such port; the error appears
        // only if such a utility names a next node.
        if (i >= 7 && utility.next) logError("Only the first seven utilities of a stage can lead on: its 'next' has no effect", &utility);
        connectOutput(i, utility.next);
    }
}

// A condition

ConditionNode::elements ConditionNode::ChildGraphElements() const {
    elements all;
    if (scorer) all.push_back(scorer);
    all.insert(all.end(), trueTasks.begin(), trueTasks.end());
    all.insert(all.end(), falseTasks.begin(), falseTasks.end());
    return all;
}

std::vector<const classInfo*> ConditionNode::GetAssignableSubElementTypes() const {
    return {&classOf<AiScorer>(), &classOf<AiTask>(), &classOf<AiUtility>()};
}

void ConditionNode::setGraphAndContext(const ref<IAiGraphElement>& element) {
    element->AiGraph(aiGraph);
    if (!object().isTemplate()) element->Context(context);
}

void ConditionNode::addTask(AiTask& task) {
    (addingFalseTask ? falseTasks : trueTasks).push_back(&task);
    setGraphAndContext(&task);
}

void ConditionNode::AssignSubSelement(ref<IAiGraphElement> element) {
    if (auto* const newScorer = dynamic_cast<AiScorer*>(element.get())) {
        if (scorer && scorer != newScorer) RemoveElement(scorer, true);
        scorer = newScorer;
        setGraphAndContext(element);
    } else if (auto* const task = dynamic_cast<AiTask*>(element.get())) addTask(*task);
    else if (auto* const utility = dynamic_cast<AiUtility*>(element.get())) {  // only its tasks stay
        for (const auto& t : std::vector(utility->tasks)) {
            if (!t) continue;
            // Tasks move below this node before the utility is removed with its object, or they
            // would go with it. They join the list that addingFalseTask selects.
            t->object().transform.setParent(&object().transform);
            addTask(*t);
        }
        RemoveElement(element, true);
    }
}

void ConditionNode::RemoveSubElement(ref<IAiGraphElement> element, bool destroy) {
    if (!element) return;
    // Asked before the lists are cleaned, since ChildGraphElements() reads them and would no
    // longer find the task. An element that is not held here is not destroyed.
    const bool isSubElement = contains(ChildGraphElements(), element);
    for (auto* list : {&trueTasks, &falseTasks}) std::erase_if(*list, [&](const auto& t) { return t == element; });
    if (isSubElement) RemoveElement(element, destroy);
}

void ConditionNode::linkElements() {
    const auto isOwnTask = [this](const ref<AiTask>& t) { return t && t->object().transform.isSameOrBelow(&object().transform); };
    // Entries that are empty or lie outside this node are dropped, while trueTasks is rebuilt from
    // the children in order. With children A, B and C and falseTasks holding B, trueTasks becomes
    // A, C.
    std::erase_if(falseTasks, [&](const auto& t) { return !isOwnTask(t); });
    trueTasks.clear();
    // A scorer on the node's own object comes first; a scorer on a child then ends in the error
    // below, as does a second one among the children.
    scorer = object().get<AiScorer>();
    for (const transform* child : object().transform.children()) {
        const auto element = child->object().get<IAiGraphElement>();
        if (auto* const task = dynamic_cast<AiTask*>(element.get())) {
            if (!contains(falseTasks, ref<AiTask>(task))) trueTasks.push_back(task);
        } else if (auto* const s = dynamic_cast<AiScorer*>(element.get()); s && !scorer) scorer = s;
        else
            logError("'" + child->object().name + "' has no place here: a condition asks one scorer, and all others below it are tasks",
                    this);
    }
    for (const auto& e : ChildGraphElements()) AiGraph::linkSubElements(dynamic_cast<AiGraphElement&>(*e));
    clearSettingConnections();
    connectOutput(0, whenTrue);
    connectOutput(1, whenFalse);
}

// Another graph

ref<IContext> GraphNode::Context() const { return graphReference ? graphReference->Context() : ref<IContext>(); }

// The node stores no context of its own: both accessors go to the referenced graph, and without
// one the value is dropped.
void GraphNode::Context(ref<IContext> value) {
    if (graphReference) graphReference->UpdateContext(value);
}

}
