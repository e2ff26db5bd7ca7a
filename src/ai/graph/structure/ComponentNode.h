#pragma once
#include "ai/graph/structure/INode.h"
#include "platform/scene/component.h"

namespace PlixModules::PlixCognet {

class ComponentNodeGraph;

/// A node that hangs on an object of the scene, the graph's own or one below it.
class ComponentNode : public component, public INode {
public:
    ref<ComponentNodeGraph> graph;
    std::string _name;
    static inline ref<ComponentNodeGraph> graphHotfix;  ///< Who is adding a node at this moment.

    const std::string& Name() const override { return _name; }

    void Name(const std::string& value) override { _name = value; }

    ref<INodeGraph> Graph() const override;

    portList InstanceOutputs() const {
        return ports.list([](const NodePort& p) { return p.IsDynamic() && p.IsOutput(); });
    }

    portList InstanceInputs() const {
        return ports.list([](const NodePort& p) { return p.IsDynamic() && p.IsInput(); });
    }

    NodePort* AddInstancePort(const classInfo* type, IO direction, ConnectionType connectionType, const std::string& fieldName) {
        return ports.addDynamic(*this, type, direction, connectionType, fieldName);
    }

    using INode::RemoveInstancePort;

    void RemoveInstancePort(NodePort* port) { ports.removeDynamic(port); }

    void ClearInstancePorts();
    void VerifyConnections();
    anyValue GetInputValue(const std::string& fieldName, const anyValue& defaultValue) const;
    std::vector<anyValue> GetInputValues(const std::string& fieldName, const std::vector<anyValue>& defaultValues) const;
    std::size_t hash() const;  ///< Of its settings.
    void initialize();         ///< Takes its graph, puts its ports in order and begins.

protected:
    void switchedOn() override { initialize(); }
};

/// A graph whose nodes hang on its own object and below.
class ComponentNodeGraph : public component, public INodeGraph {
public:
    std::vector<ref<ComponentNode>> nodes;

    int NodesCount() const override { return static_cast<int>(nodes.size()); }

    void MoveNodeToTop(const ref<INode>&) override;

    std::vector<ref<INode>> GetNodes() const override { return {nodes.begin(), nodes.end()}; }

    ref<INode> AddNode(const classInfo& nodeType) override;
    ref<INode> CopyNode(const ref<INode>& source) override;
    void RemoveNode(const ref<INode>&) override;

    template <class T>
    ref<T> AddNode() {
        return as<T>(AddNode(classOf<T>()));
    }

    void Clear();
    ref<ComponentNodeGraph> Copy() const;  ///< With all that hangs on its object.
    void collectNodes();                   ///< Lists them anew, their ports in order.

protected:
    void removedFromScene() override { Clear(); }

private:
    ref<ComponentNode> createNode(const classInfo& nodeType);
};

}
