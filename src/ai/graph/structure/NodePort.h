#pragma once
#include "platform/reflection/anyValue.h"
#include "platform/scene/ref.h"
#include <vector>

class classInfo;

namespace PlixModules::PlixCognet {

class INode;

enum class IO { Input, Output };                   ///< Which way a port leads.
enum class ConnectionType { Multiple, Override };  ///< `Override`: a new connection takes the place of all others.

/// Where a node can be connected with others. The other end is known by its node and its name there.
struct NodePort {
    struct PortConnection {
        std::string fieldName;  ///< Of the other port.
        ref<INode> node;        ///< Whose port that is.
        std::vector<vector2> reroutePoints;
        bool isFromSetting = false;  ///< Made from a setting that names the next node, and anew with it.
        NodePort* Port() const;      ///< Null when there is none any more.
    };

    std::string _fieldName;
    ref<INode> _node;
    std::string _typeQualifiedName;  ///< The class of what it passes.
    std::vector<PortConnection> connections;
    IO _direction = IO::Input;
    ConnectionType _connectionType = ConnectionType::Multiple;
    bool _dynamic = false;  ///< Added by hand, not declared by its node's type.

    NodePort() = default;
    /// Throws when the node is no part of the scene.
    NodePort(std::string fieldName, const classInfo* type, IO, ConnectionType, const ref<INode>& node);
    NodePort(const NodePort& source, const ref<INode>& node);  ///< Without its connections.

    int ConnectionCount() const { return static_cast<int>(connections.size()); }

    NodePort* Connection() const;  ///< The first that still exists.

    IO direction() const { return _direction; }

    ConnectionType connectionType() const { return _connectionType; }

    bool IsConnected() const { return !connections.empty(); }

    bool IsInput() const { return _direction == IO::Input; }

    bool IsOutput() const { return _direction == IO::Output; }

    const std::string& fieldName() const { return _fieldName; }

    const ref<INode>& node() const { return _node; }

    bool IsDynamic() const { return _dynamic; }

    bool IsStatic() const { return !_dynamic; }

    const classInfo* ValueType() const;  ///< Null when nothing is called like that.
    void ValueType(const classInfo*);

    void Connect(NodePort*);  ///< Both ends know of it; nonsense is refused with a warning.
    void Disconnect(NodePort*);
    void Disconnect(int index);
    void ClearConnections();
    bool IsConnectedTo(const NodePort*) const;
    NodePort* GetConnection(int index);  ///< Drops a connection whose other end is gone.
    std::vector<NodePort*> GetConnections();
    int GetConnectionIndex(const NodePort*) const;
    void VerifyConnections();  ///< Drops what leads nowhere.

    anyValue GetOutputValue() const;  ///< What its node answers; nothing for an input.
    anyValue GetInputValue() const;   ///< Of the first connected one.
    bool TryGetInputValue(anyValue& value) const;
    std::vector<anyValue> GetInputValues();  ///< One a connection; for those that are gone, empty ones at the end.
    float GetInputSum(float defaultValue);   ///< Of all numbers of this type; `defaultValue` without any value.
    int GetInputSum(int defaultValue);

    std::vector<vector2>& GetReroutePoints(int index) { return connections.at(static_cast<std::size_t>(index)).reroutePoints; }

    void SwapConnections(NodePort&);
    void AddConnections(NodePort&);
    void MoveConnections(NodePort&);
    void Redirect(const std::vector<ref<INode>>& oldNodes, const std::vector<ref<INode>>& newNodes);

private:
    void removeConnectionsTo(const NodePort* other);
    mutable const classInfo* valueType = nullptr;
};

/// The ports of a node by name, in the order in which they came. Both forms of nodes do with them what stands here.
struct NodePortDictionary {
    std::vector<std::string> keys;
    std::vector<shared<NodePort>> values;

    void verifySizes() const;  ///< Throws when the lists differ in length.
    NodePort* find(std::string_view name) const;
    NodePort* find(std::string_view name, IO direction) const;
    std::vector<NodePort*> list(bool (*predicate)(const NodePort&) = nullptr) const;
    /// Under a free name, unless it is given one. Of a name in use it answers the port that has it, with a warning.
    NodePort* addDynamic(INode& node, const classInfo* type, IO, ConnectionType, const std::string& fieldName);
    void removeDynamic(NodePort*);  ///< Throws when there is none, or when its type declares it.
    NodePort& add(shared<NodePort>);
    void remove(std::string_view name);
};

}
