#pragma once
#include "ai/graph/structure/INode.h"
#include "blocks/callbackList.h"
#include "platform/scene/asset.h"

namespace PlixModules::PlixCognet {

class NodeGraph;

/// A node that is no part of any scene: an asset, which its graph owns.
class Node : public asset, public INode {
public:
    ref<NodeGraph> graph;

    const std::string& Name() const override { return name.empty() ? file() : name; }

    void Name(const std::string& value) override { name = value; }

    ref<INodeGraph> Graph() const override;
    anyValue GetValue(const NodePort&) override;  ///< Nothing, after a warning, until a node says more.

private:
    std::string name;
};

/// A graph that is no part of any scene.
class NodeGraph : public asset, public INodeGraph {
public:
    std::vector<ref<Node>> nodes;
    callbackList<> onGraphOpened;  ///< For editors.

    ~NodeGraph() override { Clear(); }

    int NodesCount() const override { return static_cast<int>(nodes.size()); }

    void MoveNodeToTop(const ref<INode>&) override;

    std::vector<ref<INode>> GetNodes() const override { return {nodes.begin(), nodes.end()}; }

    ref<INode> AddNode(const classInfo& nodeType) override;
    ref<INode> CopyNode(const ref<INode>& source) override;  ///< With its settings, without its connections.
    void RemoveNode(const ref<INode>&) override;
    void Clear();
    ref<NodeGraph> Copy() const;  ///< The caller's own, connections among its own nodes.

private:
    ref<Node> copyWithConnections(const Node&);
};

}
