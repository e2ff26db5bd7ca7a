#pragma once
#include "ai/graph/structure/INode.h"
#include "blocks/calls.h"
#include "platform/scene/asset.h"

namespace PlixModules::PlixCognet {

class NodeGraph;

/// A node that is no part of any scene: an asset, which its graph owns.
class Node : public asset, public INode {
public:
    ref<NodeGraph> graph;
    vector2 position;                          ///< Where an editor shows it.
    NodePortDictionary ports;

    const std::string& Name() const override { return name.empty() ? file() : name; }
    void Name(const std::string& value) override { name = value; }
    ref<INodeGraph> Graph() const override;
    vector2 Position() const override { return position; }
    void Position(vector2 value) override { position = value; }
    argument GetValue(const NodePort&) override;                       ///< Nothing, after a warning, until a node says more.
    bool HasPort(const std::string& fieldName) const override { return ports.find(fieldName); }
    NodePort* GetPort(const std::string& fieldName) const override { return ports.find(fieldName); }
    void UpdateStaticPorts() override;
    portList Ports() const override { return ports.all(); }
    portList Outputs() const override { return ports.all([](const NodePort& p) { return p.IsOutput(); }); }
    portList Inputs() const override { return ports.all([](const NodePort& p) { return p.IsInput(); }); }
    portList InstancePorts() const override { return ports.all([](const NodePort& p) { return p.IsDynamic(); }); }
    NodePort* AddInstanceOutput(const classInfo* type, ConnectionType connectionType = ConnectionType::Multiple, const std::string& fieldName = "") override {
        return ports.addDynamic(*this, type, IO::Output, connectionType, fieldName);
    }
    NodePort* AddInstanceInput(const classInfo* type, ConnectionType connectionType = ConnectionType::Multiple, const std::string& fieldName = "") override {
        return ports.addDynamic(*this, type, IO::Input, connectionType, fieldName);
    }
    NodePort* GetInputPort(const std::string& fieldName) const override { return ports.find(fieldName, IO::Input); }
    NodePort* GetOutputPort(const std::string& fieldName) const override { return ports.find(fieldName, IO::Output); }
    void ClearConnections() override { for (NodePort* const port : Ports()) port->ClearConnections(); }
    void RemoveInstancePort(const std::string& fieldName) override { ports.removeDynamic(GetPort(fieldName)); }
    void OnCreateConnection(NodePort&, NodePort&) override {}
    void OnRemoveConnection(NodePort&) override {}
    virtual void Init() {}

private:
    std::string name;
};

/// A graph that is no part of any scene.
class NodeGraph : public asset, public INodeGraph {
public:
    std::vector<ref<Node>> nodes;
    calls<> onGraphOpened;                     ///< For editors.

    ~NodeGraph() override { Clear(); }
    int NodesCount() const override { return static_cast<int>(nodes.size()); }
    void MoveNodeToTop(const ref<INode>&) override;
    std::vector<ref<INode>> GetNodes() const override { return {nodes.begin(), nodes.end()}; }
    ref<INode> AddNode(const classInfo& nodeType) override;
    ref<INode> CopyNode(const ref<INode>& source) override;            ///< With its settings, without its connections.
    void RemoveNode(const ref<INode>&) override;
    void Clear();
    ref<NodeGraph> Copy() const;               ///< The caller's own, connections among its own nodes.

private:
    ref<Node> copyOf(const Node&);
};

}
