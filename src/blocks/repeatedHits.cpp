#include "blocks/repeatedHits.h"

static auto& launchNumbers() {
    static std::unordered_map<ref<sceneObject>, unsigned> numbers;
    return numbers;
}

unsigned launchNumber(const ref<sceneObject>& what) {
    const auto at = launchNumbers().find(what);
    return at == launchNumbers().end() ? 0 : at->second;
}

void forgetPastHits(const ref<sceneObject>& what) {
    static unsigned lastNumber = 0;
    static std::size_t cleanUpSize = 256;
    if (!what) return;
    launchNumbers()[what] = ++lastNumber;
    if (launchNumbers().size() <= cleanUpSize) return;
    std::erase_if(launchNumbers(), [](const auto& entry) { return !entry.first; });  // those that are gone
    cleanUpSize = std::max<std::size_t>(256, launchNumbers().size() * 2);
}
