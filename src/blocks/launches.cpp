#include "blocks/launches.h"

static auto& all() { static std::unordered_map<ref<sceneObject>, unsigned> numbers; return numbers; }

unsigned launchOf(const ref<sceneObject>& what) {
    const auto at = all().find(what);
    return at == all().end() ? 0 : at->second;
}
void beginLaunch(const ref<sceneObject>& what) {
    static unsigned last = 0;
    static std::size_t most = 256;
    if (!what) return;
    all()[what] = ++last;
    if (all().size() <= most) return;
    std::erase_if(all(), [](const auto& entry) { return !entry.first; });  // those that are gone
    most = std::max<std::size_t>(256, all().size() * 2);
}
