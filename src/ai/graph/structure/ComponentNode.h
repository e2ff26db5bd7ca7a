#pragma once
#include "ai/graph/structure/INode.h"
#include "platform/scene/component.h"

namespace PlixModules::PlixCognet {

class ComponentNodeGraph;

/// A node that hangs on an object of the scene, the graph's own or one below it.
class ComponentNode : public component, public INode {
public:
    ref<ComponentNodeGraph> graph;
    vector2 position;                          ///< Where an editor shows it.
    NodePortDictionary ports;
    std::string _name;
    static inline ref<ComponentNodeGraph> graphHotfix;                 ///< Who is adding a node at this moment.

    const std::string& Name() const override { return _name; }
    void Name(const std::string& value) override { _name = value; }
    ref<INodeGraph> Graph() const override;
    vector2 Position() const override { return position; }
    void Position(vector2 value) override { position = value; }
    bool HasPort(const std::string& fieldName) const override { return ports.find(fieldName); }
    NodePort* GetPort(const std::string& fieldName) const override { return ports.find(fieldName); }
    void UpdateStaticPorts() override;
    portList Ports() const override { return ports.all(); }
    portList Outputs() const override { return ports.all([](const NodePort& p) { return p.IsOutput(); }); }
    portList Inputs() const override { return ports.all([](const NodePort& p) { return p.IsInput(); }); }
    portList InstancePorts() const override { return ports.all([](const NodePort& p) { return p.IsDynamic(); }); }
    NodePort* AddInstanceOutput(const classInfo* type, ConnectionType connectionType = ConnectionType::Multiple, const std::string& fieldName = "") override {
        return AddInstancePort(type, IO::Output, connectionType, fieldName);
    }
    NodePort* AddInstanceInput(const classInfo* type, ConnectionType connectionType = ConnectionType::Multiple, const std::string& fieldName = "") override {
        return AddInstancePort(type, IO::Input, connectionType, fieldName);
    }
    NodePort* GetInputPort(const std::string& fieldName) const override { return ports.find(fieldName, IO::Input); }
    NodePort* GetOutputPort(const std::string& fieldName) const override { return ports.find(fieldName, IO::Output); }
    void ClearConnections() override;
    void RemoveInstancePort(const std::string& fieldName) override { RemoveInstancePort(GetPort(fieldName)); }
    virtual void Init() {}                     ///< For nodes to set themselves up; their ports stand.
    void OnCreateConnection(NodePort&, NodePort&) override {}
    void OnRemoveConnection(NodePort&) override {}

    portList InstanceOutputs() const { return ports.all([](const NodePort& p) { return p.IsDynamic() && p.IsOutput(); }); }
    portList InstanceInputs() const { return ports.all([](const NodePort& p) { return p.IsDynamic() && p.IsInput(); }); }
    NodePort* AddInstancePort(const classInfo* type, IO direction, ConnectionType connectionType, const std::string& fieldName) {
        return ports.addDynamic(*this, type, direction, connectionType, fieldName);
    }
    void RemoveInstancePort(NodePort* port) { ports.removeDynamic(port); }
    void ClearInstancePorts();
    void VerifyConnections();
    argument GetInputValue(const std::string& fieldName, const argument& otherwise) const;
    std::vector<argument> GetInputValues(const std::string& fieldName, const std::vector<argument>& otherwise) const;
    std::size_t hash() const;                  ///< Of its settings.
    void enable();                             ///< Takes its graph, puts its ports in order and begins.

protected:
    void switchedOn() override { enable(); }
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
    template <class T> ref<T> AddNode() { return dynamic_cast<T*>(AddNode(classOf<T>()).get()); }
    void Clear();
    ref<ComponentNodeGraph> Copy() const;      ///< With all that hangs on its object.
    void collectNodes();                       ///< Lists them anew, their ports in order.

protected:
    void removedFromScene() override { Clear(); }

private:
    ref<ComponentNode> make(const classInfo& nodeType);
};

}
