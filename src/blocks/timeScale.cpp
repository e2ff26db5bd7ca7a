#include "blocks/timeScale.h"
#include "platform/platform.h"

struct timeHolder { float scale; ref<entity> by; };
static auto& holders() { static std::vector<timeHolder> all; return all; }

void settleTime() {
    std::erase_if(holders(), [](const timeHolder& h) { return !h.by; });
    float scale = 1;
    for (const timeHolder& h : holders()) scale = h.scale;
    for (const timeHolder& h : holders()) if (h.scale <= 0) scale = 0;
    gameTime().scale = scale;
    if (scale > 0) gameTime().fixedStep = 0.02f * scale;  // in a pause it stays, so that nothing jumps afterwards
}
void holdTime(float scale, const ref<entity>& by) {
    std::erase_if(holders(), [&](const timeHolder& h) { return h.by == by; });
    if (std::isfinite(scale)) holders().push_back({std::max(scale, 0.f), by});
    settleTime();
}
void letTimeGo(const ref<entity>& by) {
    std::erase_if(holders(), [&](const timeHolder& h) { return h.by == by; });
    settleTime();
}
bool holdsTime(const ref<entity>& who) { return std::any_of(holders().begin(), holders().end(), [&](const timeHolder& h) { return h.by == who; }); }
