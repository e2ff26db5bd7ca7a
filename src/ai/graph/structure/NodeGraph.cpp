/*
 * Runs graphs whose nodes are assets that the graph owns and deletes. Adding and copying both end
 * in the same set-up: graph, then ports, then Init. Copied fields bring connections that still
 * name the original nodes, so copying one node clears them, while copying a graph first creates
 * its nodes and then redirects them by position in the list.
 */
#include "ai/graph/structure/NodeGraph.h"
#include "platform/reflection/fieldValues.h"

namespace PlixModules::PlixCognet {

ref<INodeGraph> Node::Graph() const { return graph; }

anyValue Node::GetValue(const NodePort&) {
    logWarning("No GetValue(NodePort port) override defined for " + std::string(type().name), this);
    return {};
}

// The order matters: Init may rely on the graph and on ports that already agree with the type.
static Node& initialize(Node& node, const ref<NodeGraph>& graph) {
    node.graph = graph;
    node.UpdateStaticPorts();
    node.Init();
    return node;
}

static void deleteNode(const ref<Node>& node) { delete node.get(); }

ref<INode> NodeGraph::AddNode(const classInfo& nodeType) {
    nodes.push_back(&initialize(dynamic_cast<Node&>(asset::makePermanent(nodeType, "")), this));
    return nodes.back();
}

// The caller must clear or redirect the connections of the result, and must also put it in a node
// list.
ref<Node> NodeGraph::copyWithConnections(const Node& source) {
    auto& copy = dynamic_cast<Node&>(asset::makePermanent(source.type(), source.file()));
    copyMap copies;
    copyFields(source.type(), dynamic_cast<const void*>(&source), dynamic_cast<void*>(&copy), copies);
    copy.Name(source.Name());
    return &initialize(copy, this);
}

ref<INode> NodeGraph::CopyNode(const ref<INode>& source) {
    const auto* const from = dynamic_cast<Node*>(source.get());
    if (!from) throw std::invalid_argument("the node is no asset");
    nodes.push_back(copyWithConnections(*from));
    // ClearConnections would also call OnRemoveConnection on the partners' nodes, although nothing
    // of theirs changes.
    for (NodePort* const port : nodes.back()->Ports()) port->connections.clear();  // the others know only the original
    return nodes.back();
}

void NodeGraph::RemoveNode(const ref<INode>& node) {
    const auto at = std::find(nodes.begin(), nodes.end(), node);
    if (at == nodes.end()) return;
    // Kept apart because erasing makes `at` invalid, while the node is still to be deleted.
    const ref<Node> removed = *at;
    removed->ClearConnections();
    nodes.erase(at);
    deleteNode(removed);
}

void NodeGraph::MoveNodeToTop(const ref<INode>& node) {
    const auto at = std::find(nodes.begin(), nodes.end(), node);
    if (at == nodes.end()) throw std::invalid_argument("the node belongs to another graph");
    std::rotate(at, at + 1, nodes.end());
}

void NodeGraph::Clear() {
    for (const auto& node : std::exchange(nodes, {})) deleteNode(node);
}

ref<NodeGraph> NodeGraph::Copy() const {
    const auto copy = asset::make<NodeGraph>(file());
    // Empty slots are copied as empty slots, so that both lists keep the same indexes for
    // Redirect.
    for (const auto& node : nodes) copy->nodes.push_back(node ? copy->copyWithConnections(*node) : ref<Node>());
    const auto from = GetNodes(), to = copy->GetNodes();
    // Runs only once all copies exist, since a node may be connected to one later in the list.
    for (const auto& node : copy->nodes)
        if (node)
            for (NodePort* const port : node->Ports()) port->Redirect(from, to);
    return copy;
}

}
