#include "platform/scene/layers.h"
#include "platform/scene/gameSettings.h"

static const gameSettings& settings() { return *assetNamed<gameSettings>("game.json"); }

static const std::vector<std::string>& namesByIndex() { return settings().layers; }

int layerIndexNamed(std::string_view name) {
    const auto& all = namesByIndex();
    const auto i = std::find(all.begin(), all.end(), name);
    return i == all.end() || name.empty() ? -1 : static_cast<int>(i - all.begin());
}

std::string_view layerName(int layer) {
    return layer >= 0 && layer < static_cast<int>(namesByIndex().size()) ? std::string_view(namesByIndex()[static_cast<std::size_t>(layer)])
                                                                         : "";
}

std::vector<std::string_view> layerAndSetNames() {
    std::vector<std::string_view> all;
    for (const std::string& n : namesByIndex())
        if (!n.empty()) all.push_back(n);
    for (const layerSet& s : settings().layerSets) all.push_back(s.name);
    return all;
}

layerMask layersCalled(std::string_view name) {
    layerMask m;
    if (const int i = layerIndexNamed(name); i >= 0) m.bits = 1u << i;
    for (const layerSet& s : settings().layerSets)
        if (s.name == name)
            for (const std::string& n : s.layers)
                if (const int i = layerIndexNamed(n); i >= 0) m.bits |= 1u << i;
    return m;
}

layerMask maskOfLayers(std::initializer_list<std::string_view> wanted) {
    layerMask m;
    for (std::string_view n : wanted) m.bits |= layersCalled(n).bits;
    return m;
}

layerMask layersApart() {
    layerMask m;
    for (const std::string& n : settings().layersApart) m.bits |= maskOfLayers({n}).bits;
    return m;
}
