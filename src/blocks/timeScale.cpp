#include "blocks/timeScale.h"
#include "platform/network/room.h"

struct timeScaleHold {
    float scale;
    ref<objectBase> holder;
    std::string reason;
};

static auto& activeHolds() {
    static std::vector<timeScaleHold> all;
    return all;
}

static void removeHold(const ref<objectBase>& holder, std::string_view reason) {
    std::erase_if(activeHolds(), [&](const timeScaleHold& h) { return h.holder == holder && h.reason == reason; });
}

void updateTimeScale() {
    std::erase_if(activeHolds(), [](const timeScaleHold& h) { return !h.holder; });
    float scale = 1;
    for (const timeScaleHold& h : activeHolds()) scale = h.scale;
    for (const timeScaleHold& h : activeHolds())
        if (h.scale <= 0) scale = 0;
    if (room::playerCount() > 1) scale = 1;  // nobody stops it for others
    gameTime().scale = scale;
    if (scale > 0) gameTime().fixedStep = gameClock::regularStep * scale;  // from the default step; a pause keeps it: no jumps
}

void holdTimeScale(float scale, const ref<objectBase>& holder, std::string_view reason) {
    removeHold(holder, reason);
    if (std::isfinite(scale)) activeHolds().push_back({std::max(scale, 0.f), holder, std::string(reason)});
    updateTimeScale();
}

void letGoTimeScale(const ref<objectBase>& holder, std::string_view reason) {
    removeHold(holder, reason);
    updateTimeScale();
}

void letGoTimeScale(const ref<objectBase>& holder) {
    std::erase_if(activeHolds(), [&](const timeScaleHold& h) { return h.holder == holder; });
    updateTimeScale();
}

bool holdsTimeScale(const ref<objectBase>& holder) {
    return std::any_of(activeHolds().begin(), activeHolds().end(), [&](const timeScaleHold& h) { return h.holder == holder; });
}
