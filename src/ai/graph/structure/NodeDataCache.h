#pragma once
#include "ai/graph/structure/INode.h"
#include <optional>
#include <unordered_map>

namespace PlixModules::PlixCognet {

enum class ShowBackingValue { Never, Unconnected, Always };

/// How a port that a type declares behaves; all but the connections serves editors.
struct InputAttribute {
    ShowBackingValue backingValue = ShowBackingValue::Unconnected;
    ConnectionType connectionType = ConnectionType::Multiple;
    bool instancePortList = false;
    std::string EditorIconName = "white";
    bool ShouldTint = true;
};

struct OutputAttribute : InputAttribute {
    OutputAttribute() { backingValue = ShowBackingValue::Never; }

    explicit OutputAttribute(ConnectionType type) : OutputAttribute() { connectionType = type; }
};

/// The ports that each type of node declares, those of its bases included.
class NodeDataCache {
public:
    class declaredPort {
    public:
        std::string field, type;  // what it passes, by the name of its class
        std::optional<InputAttribute> input;
        std::optional<OutputAttribute> output;
    };

    /// Stands once beside the type's code: `static const NodeDataCache::portRegistration ports("StageNode", { … });`
    class portRegistration {
    public:
        portRegistration(std::string nodeType, std::vector<declaredPort>);
    };

    using PortDataCache = std::unordered_map<const classInfo*, std::vector<NodePort>>;

    static bool Initialized() { return !portDataCache.empty(); }

    static void BuildCache();
    static void CachePorts(const classInfo& nodeType);
    /// Drops ports that are declared no more or otherwise, and adds what is missing.
    static void UpdatePorts(const ref<INode>& node, NodePortDictionary& ports);

private:
    static std::vector<std::pair<std::string, std::vector<declaredPort>>>& declarations();
    static inline PortDataCache portDataCache;
};

}
