/*
 * Keeps the connections between ports and passes values along them. Each end records its partner
 * as a node plus a field name, which is looked up at every use, so an entry can outlive its port;
 * several methods skip or erase such entries. Connect and Disconnect update both ends and then
 * tell both nodes. An input gets its value by asking its partner's node for it. The dictionary
 * holds a node's ports in two parallel lists, names and ports, that must change together.
 */
#include "ai/graph/structure/INode.h"

namespace PlixModules::PlixCognet {

NodePort* NodePort::PortConnection::Port() const { return node && !fieldName.empty() ? node->GetPort(fieldName) : nullptr; }

// Makes a dynamic port. Static ones come from the constructor below, which copies a declaration.
NodePort::NodePort(std::string fieldName, const classInfo* type, IO direction, ConnectionType connectionType, const ref<INode>& node)
    : _fieldName(std::move(fieldName)),
      _node(node),
      _direction(direction),
      _connectionType(connectionType),
      _dynamic(true) {
    if (!node) throw std::invalid_argument("node: nodes must be engine objects to be serialisable");
    ValueType(type);
}

// Connections are not copied, so the new port starts without any.
NodePort::NodePort(const NodePort& source, const ref<INode>& node)
    : _fieldName(source._fieldName),
      _node(node),
      _typeQualifiedName(source._typeQualifiedName),
      _direction(source._direction),
      _connectionType(source._connectionType),
      _dynamic(source._dynamic) {
    if (!node) throw std::invalid_argument("node: nodes must be engine objects to be serialisable");
}

const classInfo* NodePort::ValueType() const {
    // Looked up when first asked for and then remembered. A name that is not found is tried again
    // at the next call.
    if (!valueType && !_typeQualifiedName.empty()) valueType = findClass(_typeQualifiedName);
    return valueType;
}

void NodePort::ValueType(const classInfo* type) {
    valueType = type;
    // Null forgets only the remembered class; the name stays and can be resolved again.
    if (type) _typeQualifiedName = type->name;
}

// Connecting

NodePort* NodePort::Connection() const {
    // Entries that no longer resolve are passed over, so this is the first live partner, not
    // simply the first entry.
    for (const auto& c : connections)
        if (NodePort* const other = c.Port()) return other;
    return nullptr;
}

bool NodePort::IsConnectedTo(const NodePort* port) const { return GetConnectionIndex(port) >= 0; }

int NodePort::GetConnectionIndex(const NodePort* port) const {
    for (std::size_t i = 0; i < connections.size(); ++i)
        if (connections[i].Port() == port) return static_cast<int>(i);
    return -1;
}

void NodePort::Connect(NodePort* port) {
    const auto* const nodeObject = dynamic_cast<const objectBase*>(_node.get());
    if (!port) return logWarning("Cannot connect to null port", nodeObject);
    if (port == this) return logWarning("Cannot connect port to self.", nodeObject);
    if (IsConnectedTo(port)) return logWarning("Port already connected. ", nodeObject);
    if (port->_direction == _direction)
        return logWarning(std::string("Cannot connect two ") + (IsInput() ? "input" : "output") + " connections", nodeObject);
    // An Override end gives up what it had before it takes the new partner: if it held X,
    // connecting Y leaves only Y. This comes after the checks, so a refused connection costs
    // nothing.
    if (port->_connectionType == ConnectionType::Override) port->ClearConnections();
    if (_connectionType == ConnectionType::Override) ClearConnections();
    connections.push_back({port->_fieldName, port->_node, {}});
    // The partner may already have an entry for this port, which must not be doubled.
    if (!port->IsConnectedTo(this)) port->connections.push_back({_fieldName, _node, {}});
    // Both nodes are told after both lists are complete, and with the same order of arguments: the
    // port on which Connect was called comes first.
    if (_node) _node->OnCreateConnection(*this, *port);
    if (port->_node) port->_node->OnCreateConnection(*this, *port);
}

void NodePort::removeConnectionsTo(const NodePort* other) {
    std::erase_if(connections, [&](const PortConnection& c) { return c.Port() == other; });
}

void NodePort::Disconnect(NodePort* port) {
    // With a null port this removes the entries that no longer resolve.
    removeConnectionsTo(port);
    if (port) port->removeConnectionsTo(this);
    if (_node) _node->OnRemoveConnection(*this);
    if (port && port->_node) port->_node->OnRemoveConnection(*port);
}

// An index outside the list, negative ones included, makes `at` throw std::out_of_range.
void NodePort::Disconnect(int index) { Disconnect(connections.at(static_cast<std::size_t>(index)).Port()); }

// Comes to an end because each round removes at least the first entry, either with its partner or,
// when it no longer resolves, as a null one.
void NodePort::ClearConnections() {
    while (!connections.empty()) Disconnect(0);
}

NodePort* NodePort::GetConnection(int index) {
    NodePort* const other = connections.at(static_cast<std::size_t>(index)).Port();
    // Reading also tidies: an entry without a port is erased, and later indexes move down by one.
    if (!other) connections.erase(connections.begin() + index);
    return other;
}

std::vector<NodePort*> NodePort::GetConnections() {
    std::vector<NodePort*> found;
    for (int i = 0; i < ConnectionCount(); ++i)
        if (NodePort* const other = GetConnection(i)) found.push_back(other);
    return found;
}

void NodePort::VerifyConnections() {
    std::erase_if(connections, [](const PortConnection& c) { return !c.Port(); });
}

void NodePort::SwapConnections(NodePort& port) {
    // Both lists are taken before anything is cleared. If this port holds x and the other y, they
    // end with y and x.
    const auto ownConnections = GetConnections(), otherConnections = port.GetConnections();
    ClearConnections();
    port.ClearConnections();
    for (NodePort* const p : otherConnections) Connect(p);
    for (NodePort* const p : ownConnections) port.Connect(p);
}

void NodePort::AddConnections(NodePort& port) {
    // Partners that allow several connections stay joined to the other port as well, while
    // Override partners leave it for this one.
    for (NodePort* const p : port.GetConnections()) Connect(p);
}

void NodePort::MoveConnections(NodePort& port) {
    // Loops over a list of its own, because connecting an Override partner removes its entry from
    // this port meanwhile.
    for (NodePort* const p : GetConnections()) port.Connect(p);
    ClearConnections();
}

void NodePort::Redirect(const std::vector<ref<INode>>& oldNodes, const std::vector<ref<INode>>& newNodes) {
    for (auto& c : connections) {
        // A node that is not found gets the index oldNodes.size(), so newNodes must not be the
        // longer list. With A, B as old and C, D as new, an entry for B has index 1 and becomes D;
        // one for a foreign node has index 2 and stays.
        const auto nodeIndex = static_cast<std::size_t>(std::find(oldNodes.begin(), oldNodes.end(), c.node) - oldNodes.begin());
        if (nodeIndex < newNodes.size()) c.node = newNodes[nodeIndex];
    }
}

// Reading values

anyValue NodePort::GetOutputValue() const { return IsInput() || !_node ? anyValue() : _node->GetValue(*this); }

bool NodePort::TryGetInputValue(anyValue& value) const {
    const NodePort* const other = Connection();
    // The partner's node is asked at every call; nothing is kept here. The value is emptied when
    // there is no partner, so no earlier content survives a false result.
    value = other ? other->GetOutputValue() : anyValue();
    return value.kind != anyValue::none;
}

anyValue NodePort::GetInputValue() const {
    anyValue value;
    TryGetInputValue(value);
    return value;
}

std::vector<anyValue> NodePort::GetInputValues() {
    std::vector<anyValue> values(connections.size());
    VerifyConnections();
    for (std::size_t i = 0; i < connections.size(); ++i) values[i] = connections[i].Port()->GetOutputValue();
    return values;
}

float NodePort::GetInputSum(float defaultValue) {
    const auto values = GetInputValues();
    float sum = 0;
    // Values of another kind add nothing: 1.5, integer 2 and 0.5 give 2. The default is for an
    // empty list, not for a sum of 0.
    for (const auto& v : values)
        if (v.kind == anyValue::real) sum += v.asFloat;
    return values.empty() ? defaultValue : sum;
}

int NodePort::GetInputSum(int defaultValue) {
    const auto values = GetInputValues();
    int sum = 0;
    // Here reals are left out: 2, 1.5 and 3 give 5.
    for (const auto& v : values)
        if (v.kind == anyValue::integer) sum += v.asInt;
    return values.empty() ? defaultValue : sum;
}

void NodePortDictionary::verifySizes() const {
    if (keys.size() != values.size())
        throw std::runtime_error("there are " + std::to_string(keys.size()) + " keys and " + std::to_string(values.size())
                + " values after deserialization. Make sure that both key and value types are serializable.");
}

NodePort* NodePortDictionary::find(std::string_view name) const {
    // Stops at the end of the shorter list, so it never reads past either one.
    for (std::size_t i = 0; i < keys.size() && i < values.size(); ++i)
        if (keys[i] == name) return values[i].get();
    return nullptr;
}

NodePort* NodePortDictionary::find(std::string_view name, IO direction) const {
    NodePort* const port = find(name);
    return port && port->direction() == direction ? port : nullptr;
}

// A null predicate lists all ports. The result is separate from the dictionary, so ports may be
// removed while a caller loops over it; the pointers do not own them.
std::vector<NodePort*> NodePortDictionary::list(bool (*predicate)(const NodePort&)) const {
    std::vector<NodePort*> found;
    for (const auto& p : values)
        if (!predicate || predicate(*p)) found.push_back(p.get());
    return found;
}

NodePort* NodePortDictionary::addDynamic(INode& node, const classInfo* type, IO direction, ConnectionType connectionType,
        const std::string& fieldName) {
    std::string portName = fieldName;
    // Takes the lowest free number: with instanceInput_0 and instanceInput_2 present it picks
    // instanceInput_1. Unnamed outputs get the same prefix, so the name does not tell the
    // direction.
    for (int i = 0; portName.empty(); ++i)
        if (const std::string candidateName = "instanceInput_" + std::to_string(i); !find(candidateName)) portName = candidateName;
    if (NodePort* const existing = find(portName)) {
        const auto* const nodeComponent = dynamic_cast<component*>(&node);
        logWarning("Port '" + portName + "' already exists in " + (nodeComponent ? nodeComponent->object().name : node.Name()),
                dynamic_cast<objectBase*>(&node));
        // The existing port comes back unchanged, even if its type or direction differs from what
        // was asked.
        return existing;
    }
    return &add(std::make_shared<NodePort>(portName, type, direction, connectionType, &node));
}

void NodePortDictionary::removeDynamic(NodePort* port) {
    if (!port) throw std::invalid_argument("port");
    if (port->IsStatic()) throw std::invalid_argument("cannot remove static port");
    // Partners have to be told while the port still exists, since remove lets go of it.
    port->ClearConnections();
    remove(std::string(port->fieldName()));
}

NodePort& NodePortDictionary::add(shared<NodePort> port) {
    // The name is read before the pointer is moved away. Duplicates are not checked here; callers
    // search for the name first.
    keys.push_back(port->_fieldName);
    values.push_back(std::move(port));
    return *values.back();
}

void NodePortDictionary::remove(std::string_view name) {
    for (std::size_t i = 0; i < keys.size(); ++i) {
        if (keys[i] != name) continue;
        // The same index goes from both lists, which keeps them parallel. An unknown name changes
        // nothing.
        keys.erase(keys.begin() + static_cast<std::ptrdiff_t>(i));
        values.erase(values.begin() + static_cast<std::ptrdiff_t>(i));
        return;
    }
}

}
