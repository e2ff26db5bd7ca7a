#pragma once
#include "ai/graph/structure/NodePort.h"

namespace PlixModules::PlixCognet {

class INodeGraph;

/// A node of a graph, wherever it is kept.
class INode {
public:
    using portList = std::vector<NodePort*>;
    vector2 position;  ///< Where an editor shows it.
    NodePortDictionary ports;

    virtual ~INode() = default;
    virtual const std::string& Name() const = 0;
    virtual void Name(const std::string&) = 0;
    virtual ref<INodeGraph> Graph() const = 0;
    virtual anyValue GetValue(const NodePort&) = 0;  ///< Of one of its outputs.

    virtual void Init() {}  ///< For nodes to set themselves up; their ports stand.

    virtual void OnCreateConnection(NodePort&, NodePort&) {}  ///< From the first to the second.

    virtual void OnRemoveConnection(NodePort&) {}

    vector2 Position() const { return position; }

    void Position(vector2 value) { position = value; }

    void UpdateStaticPorts();  ///< Makes its ports agree with what its type declares.

    bool HasPort(const std::string& fieldName) const { return ports.find(fieldName); }

    NodePort* GetPort(const std::string& fieldName) const { return ports.find(fieldName); }  ///< Null when it has none of that name.

    NodePort* GetInputPort(const std::string& fieldName) const { return ports.find(fieldName, IO::Input); }

    NodePort* GetOutputPort(const std::string& fieldName) const { return ports.find(fieldName, IO::Output); }

    portList Ports() const { return ports.list(); }

    portList Outputs() const {
        return ports.list([](const NodePort& p) { return p.IsOutput(); });
    }

    portList Inputs() const {
        return ports.list([](const NodePort& p) { return p.IsInput(); });
    }

    /// Those that were added by hand.
    portList InstancePorts() const {
        return ports.list([](const NodePort& p) { return p.IsDynamic(); });
    }

    NodePort* AddInstanceOutput(const classInfo* type, ConnectionType connectionType = ConnectionType::Multiple,
            const std::string& fieldName = "") {
        return ports.addDynamic(*this, type, IO::Output, connectionType, fieldName);
    }

    NodePort* AddInstanceInput(const classInfo* type, ConnectionType connectionType = ConnectionType::Multiple,
            const std::string& fieldName = "") {
        return ports.addDynamic(*this, type, IO::Input, connectionType, fieldName);
    }

    void RemoveInstancePort(const std::string& fieldName) { ports.removeDynamic(GetPort(fieldName)); }

    void ClearConnections() {
        for (NodePort* const port : Ports()) port->ClearConnections();
    }
};

class INodeGraph {
public:
    virtual ~INodeGraph() = default;
    virtual int NodesCount() const = 0;
    virtual void MoveNodeToTop(const ref<INode>&) = 0;  ///< It becomes the last one.
    virtual std::vector<ref<INode>> GetNodes() const = 0;
    virtual ref<INode> AddNode(const classInfo& nodeType) = 0;
    virtual ref<INode> CopyNode(const ref<INode>& source) = 0;  ///< Without connections.
    virtual void RemoveNode(const ref<INode>&) = 0;
};

}
