/*
 * Turns the port declarations registered beside each node type into ready port templates per
 * concrete type, and brings a node's ports in line with them. Registrations gather in one static
 * list; the first update builds the cache from it, and later updates only look up the node's type.
 * Registrations must therefore be in place before the first node is updated.
 */
#include "ai/graph/structure/NodeDataCache.h"

namespace PlixModules::PlixCognet {

std::vector<std::pair<std::string, std::vector<NodeDataCache::declaredPort>>>& NodeDataCache::declarations() {
    // Created on first use and never destroyed, so static registrations in other source files can
    // run in any order.
    static auto& all = *new std::vector<std::pair<std::string, std::vector<declaredPort>>>;
    return all;
}

NodeDataCache::portRegistration::portRegistration(std::string nodeType, std::vector<declaredPort> ports) {
    declarations().emplace_back(std::move(nodeType), std::move(ports));
}

void NodeDataCache::BuildCache() {
    portDataCache.clear();
    for (const classInfo* type : classOf<INode>().concreteClasses()) CachePorts(*type);
}

void NodeDataCache::CachePorts(const classInfo& nodeType) {
    for (const auto& [name, ports] : declarations()) {
        const classInfo* const declaringType = findClass(name);
        // A declaration also applies to types derived from the one it names, which is how
        // inherited ports arrive. Names that match no class are skipped.
        if (!declaringType || !nodeType.is(*declaringType)) continue;
        for (const declaredPort& p : ports) {
            if (p.input && p.output) {
                logError("Field " + p.field + " of type " + std::string(nodeType.name) + " cannot be both input and output.");
                continue;
            }
            if (!p.input && !p.output) continue;
            NodePort port;
            port._fieldName = p.field;
            port._typeQualifiedName = p.type;
            port._direction = p.input ? IO::Input : IO::Output;
            port._connectionType = p.input ? p.input->connectionType : p.output->connectionType;
            portDataCache[&nodeType].push_back(port);
        }
    }
}

void INode::UpdateStaticPorts() { NodeDataCache::UpdatePorts(this, ports); }

void NodeDataCache::UpdatePorts(const ref<INode>& node, NodePortDictionary& ports) {
    if (!Initialized()) BuildCache();
    ports.verifySizes();
    const auto cached = portDataCache.find(&dynamic_cast<objectBase&>(*node).type());
    static const std::vector<NodePort> none;
    const auto& cachedPorts = cached == portDataCache.end() ? none : cached->second;
    const auto findDeclaration = [&](const std::string& name) {
        const auto at = std::find_if(cachedPorts.begin(), cachedPorts.end(), [&](const NodePort& p) { return p._fieldName == name; });
        return at == cachedPorts.end() ? nullptr : &*at;
    };
    // Loops over a copy because remove changes the list. The copy also keeps each port alive while
    // its own name is passed to remove.
    for (const auto& port : std::vector(ports.values)) {
        const NodePort* const declaration = findDeclaration(port->_fieldName);
        // A static port must match its declaration in direction and connection type, and a dynamic
        // port must not share a declared name. Dynamic ports with names of their own stay.
        if (declaration ? port->_connectionType != declaration->_connectionType || port->_dynamic
                                || port->_direction != declaration->_direction
                        : !port->_dynamic)
            ports.remove(port->_fieldName);
        else if (declaration && port->_typeQualifiedName != declaration->_typeQualifiedName) {
            // A change of type alone keeps the port and its connections. Passing null drops the
            // remembered class, so the next query looks up the new name.
            port->_typeQualifiedName = declaration->_typeQualifiedName;
            port->ValueType(nullptr);
        }
    }
    for (const NodePort& declaration : cachedPorts)
        if (!ports.find(declaration._fieldName)) ports.add(std::make_shared<NodePort>(declaration, node));
    // Ports that came along with copied fields get their present owner here.
    for (const auto& port : ports.values) port->_node = node;
}

}
