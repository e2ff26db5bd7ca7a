#include "platform/graphics/shader.h"
#include <unordered_map>

int propertyNumber(const std::string& name) {
    static auto& known = *new std::unordered_map<std::string, int>;
    return known.try_emplace(name, static_cast<int>(known.size())).first->second;
}
const shader::property* shader::find(propertyName name) const {
    for (const property& p : properties_) if (p.number == name) return &p;
    return nullptr;
}
bool shader::load(const std::string&) { return true; }
