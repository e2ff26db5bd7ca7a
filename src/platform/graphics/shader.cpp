#include "platform/graphics/shader.h"
#include "platform/storage/files.h"
#include <sstream>

int propertyId(const std::string& name) {
    static auto& ids = *new std::unordered_map<std::string, int>;
    return ids.try_emplace(name, static_cast<int>(ids.size())).first->second;
}

const shader::property* shader::find(propertyKey id) const {
    for (const property& p : properties_)
        if (p.id == id) return &p;
    return nullptr;
}

/// "uniform vec4 _Color;  // 1 1 1 1": what stands behind the slashes holds until a material sets it.
void shader::readProperties() {
    properties_.clear();
    std::istringstream lines(source_);
    for (std::string line; std::getline(lines, line);) {
        std::istringstream words(line);
        std::string word, type, name, slashes;
        if (!(words >> word >> type >> name) || word != "uniform") continue;
        property p;
        p.name = name.substr(0, name.find(';'));
        p.id = propertyId(p.name);
        p.isTexture = type == "sampler2D";
        p.floatCount = type == "float" ? 1 : type == "vec2" ? 2 : type == "vec3" ? 3 : 4;
        words >> slashes;
        for (float& v : p.defaultValue)
            if (!(words >> v)) v = 0;
        properties_.push_back(p);
    }
}

bool shader::load(const std::string&) {
    std::string name = file();
    if (!name.ends_with(".glsl")) name += ".glsl";
    if (!name.starts_with("shaders/")) name = "shaders/" + name;
    auto text = readFile(dataFolder() + "/" + name);
    if (!text) {
        logWarning("shader " + file() + " is missing; a plain surface takes its place");
        text = readFile(dataFolder() + "/shaders/standard.glsl");
    }
    source_ = text.value_or("void paint(inout surface s) {}\n");
    readProperties();
    return true;
}

ref<shader> shaderNamed(const std::string& name) { return assetNamed<shader>(name); }
