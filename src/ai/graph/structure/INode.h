#pragma once
#include "ai/graph/structure/NodePort.h"

namespace PlixModules::PlixCognet {

class INodeGraph;

/// A node of a graph, wherever it is kept.
class INode {
public:
    using portList = std::vector<NodePort*>;
    virtual ~INode() = default;
    virtual const std::string& Name() const = 0;
    virtual void Name(const std::string&) = 0;
    virtual ref<INodeGraph> Graph() const = 0;
    virtual vector2 Position() const = 0;      ///< Where an editor shows it.
    virtual void Position(vector2) = 0;
    virtual argument GetValue(const NodePort&) = 0;                    ///< Of one of its outputs.
    virtual bool HasPort(const std::string& fieldName) const = 0;
    virtual NodePort* GetPort(const std::string& fieldName) const = 0; ///< Null when it has none of that name.
    virtual void UpdateStaticPorts() = 0;      ///< Makes its ports agree with what its type declares.
    virtual portList Ports() const = 0;
    virtual portList Outputs() const = 0;
    virtual portList Inputs() const = 0;
    virtual portList InstancePorts() const = 0;  ///< Those that were added by hand.
    virtual NodePort* AddInstanceOutput(const classInfo* type, ConnectionType = ConnectionType::Multiple, const std::string& fieldName = "") = 0;
    virtual NodePort* AddInstanceInput(const classInfo* type, ConnectionType = ConnectionType::Multiple, const std::string& fieldName = "") = 0;
    virtual NodePort* GetInputPort(const std::string& fieldName) const = 0;
    virtual NodePort* GetOutputPort(const std::string& fieldName) const = 0;
    virtual void OnCreateConnection(NodePort& from, NodePort& to) = 0;
    virtual void OnRemoveConnection(NodePort&) = 0;
    virtual void ClearConnections() = 0;
    virtual void RemoveInstancePort(const std::string& fieldName) = 0;
};

class INodeGraph {
public:
    virtual ~INodeGraph() = default;
    virtual int NodesCount() const = 0;
    virtual void MoveNodeToTop(const ref<INode>&) = 0;                 ///< It becomes the last one.
    virtual std::vector<ref<INode>> GetNodes() const = 0;
    virtual ref<INode> AddNode(const classInfo& nodeType) = 0;
    virtual ref<INode> CopyNode(const ref<INode>& source) = 0;         ///< One of the same type.
    virtual void RemoveNode(const ref<INode>&) = 0;
};

}
