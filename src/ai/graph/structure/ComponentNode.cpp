/*
 * Runs graphs whose nodes are components on scene objects. The graph adds a node component, gives
 * it its graph, brings its ports in line with its type's declarations, calls Init and lists it. A
 * node can also initialise itself when it is switched on, so a static reference tells it which
 * graph is adding it. Values are read through the ports, with a default for unconnected ones.
 */
#include "ai/graph/structure/ComponentNode.h"
#include "platform/scene/dump.h"

namespace PlixModules::PlixCognet {

ref<INodeGraph> ComponentNode::Graph() const { return graph; }

void ComponentNode::initialize() {
    // During createNode the component may be switched on before its `graph` is assigned, so it
    // takes the graph from here. Otherwise it keeps the one it has.
    if (graphHotfix) graph = graphHotfix;
    graphHotfix = {};
    UpdateStaticPorts();
    Init();
}

void ComponentNode::ClearInstancePorts() {
    for (NodePort* const port : InstancePorts()) RemoveInstancePort(port);
}

void ComponentNode::VerifyConnections() {
    for (NodePort* const port : Ports()) port->VerifyConnections();
}

anyValue ComponentNode::GetInputValue(const std::string& fieldName, const anyValue& defaultValue) const {
    const NodePort* const port = GetPort(fieldName);
    // The default stands in for a missing or unconnected port only. A connected port whose partner
    // yields nothing gives an empty value, not the default.
    return port && port->IsConnected() ? port->GetInputValue() : defaultValue;
}

std::vector<anyValue> ComponentNode::GetInputValues(const std::string& fieldName, const std::vector<anyValue>& defaultValues) const {
    NodePort* const port = GetPort(fieldName);
    return port && port->IsConnected() ? port->GetInputValues() : defaultValues;
}

// Covers the whole object the node hangs on, so a change in a neighbouring component alters the
// hash too.
std::size_t ComponentNode::hash() const { return std::hash<std::string>()(dump(&object(), dumpScope::everything)); }

void ComponentNodeGraph::MoveNodeToTop(const ref<INode>& node) {
    const auto at = std::find(nodes.begin(), nodes.end(), node);
    if (at == nodes.end()) throw std::invalid_argument("the node belongs to another graph");
    // Moves one node to the end and keeps the order of the rest: moving b in a, b, c, d gives a,
    // c, d, b.
    std::rotate(at, at + 1, nodes.end());
}

ref<ComponentNode> ComponentNodeGraph::createNode(const classInfo& nodeType) {
    ComponentNode::graphHotfix = this;
    const ref<ComponentNode> node = dynamic_cast<ComponentNode*>(object().add(nodeType));
    if (!node) throw std::invalid_argument(std::string(nodeType.name) + " is no node");
    ComponentNode::graphHotfix = {};
    node->graph = this;
    // Init can therefore run twice for one node, once on being switched on and once here, and has
    // to bear that.
    node->initialize();  // it may sleep
    nodes.push_back(node);
    return node;
}

ref<INode> ComponentNodeGraph::AddNode(const classInfo& nodeType) { return createNode(nodeType); }

ref<INode> ComponentNodeGraph::CopyNode(const ref<INode>& source) {
    const auto* const from = dynamic_cast<ComponentNode*>(source.get());
    if (!from) throw std::invalid_argument("NodeGraph can only copy nodes scriptable objects");
    const ref<ComponentNode> node = createNode(from->type());
    node->ClearConnections();
    return node;
}

void ComponentNodeGraph::RemoveNode(const ref<INode>& node) {
    if (!node) return;
    // Done while the node still exists, so that its partners drop their entries and are told of
    // it.
    node->ClearConnections();
    std::erase_if(nodes, [&](const auto& n) { return n == node; });
    world().destroy(ref<objectBase>(dynamic_cast<objectBase*>(node.get())));
}

void ComponentNodeGraph::Clear() {
    // The list is emptied before the first node is destroyed, so code that runs meanwhile finds no
    // dying nodes in it.
    for (const auto& node : std::exchange(nodes, {}))
        if (node) world().destroy(node);
}

ref<ComponentNodeGraph> ComponentNodeGraph::Copy() const {
    const auto copy = world().copy(&object());
    return copy ? copy->get<ComponentNodeGraph>() : ref<ComponentNodeGraph>();
}

void ComponentNodeGraph::collectNodes() {
    // Replaces the whole list, so an order made by MoveNodeToTop gives way to the order of the
    // search.
    nodes = object().allBelow<ComponentNode>(true);
    for (const auto& node : nodes) node->UpdateStaticPorts();
}

}
