#include "ai/graph/structure/NodeDataCache.h"

namespace PlixModules::PlixCognet {

std::vector<std::pair<std::string, std::vector<NodeDataCache::declaredPort>>>& NodeDataCache::declarations() {
    static auto& all = *new std::vector<std::pair<std::string, std::vector<declaredPort>>>;
    return all;
}
NodeDataCache::declares::declares(std::string nodeType, std::vector<declaredPort> ports) { declarations().emplace_back(std::move(nodeType), std::move(ports)); }

void NodeDataCache::BuildCache() {
    portDataCache.clear();
    for (const classInfo* type : classOf<INode>().concreteClasses()) CachePorts(*type);
}
void NodeDataCache::CachePorts(const classInfo& nodeType) {
    for (const auto& [name, ports] : declarations()) {
        const classInfo* const from = findClass(name);
        if (!from || !nodeType.is(*from)) continue;
        for (const declaredPort& p : ports) {
            if (p.input && p.output) { logError("Field " + p.field + " of type " + std::string(nodeType.name) + " cannot be both input and output."); continue; }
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
    ports.verify();
    const auto known = portDataCache.find(&dynamic_cast<entity&>(*node).type());
    static const std::vector<NodePort> none;
    const auto& declared = known == portDataCache.end() ? none : known->second;
    const auto declaredAs = [&](const std::string& name) {
        const auto at = std::find_if(declared.begin(), declared.end(), [&](const NodePort& p) { return p._fieldName == name; });
        return at == declared.end() ? nullptr : &*at;
    };
    for (const auto& port : std::vector(ports.values)) {
        const NodePort* const as = declaredAs(port->_fieldName);
        if (as ? port->_connectionType != as->_connectionType || port->_dynamic || port->_direction != as->_direction : !port->_dynamic) ports.remove(port->_fieldName);
        else if (as && port->_typeQualifiedName != as->_typeQualifiedName) {
            port->_typeQualifiedName = as->_typeQualifiedName;
            port->ValueType(nullptr);
        }
    }
    for (const NodePort& as : declared) if (!ports.find(as._fieldName)) ports.add(std::make_shared<NodePort>(as, node));
    for (const auto& port : ports.values) port->_node = node;
}

}
