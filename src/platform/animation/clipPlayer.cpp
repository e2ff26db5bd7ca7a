#include "platform/animation/clipPlayer.h"
#include "platform/animation/animationClip.h"

struct clipPlayer::playing {
    ref<animationClip> clip;
    float speed = 1, time = 0;
    bool on = false;
};

clipPlayer::clipPlayer() = default;
clipPlayer::~clipPlayer() = default;
void clipPlayer::start() { if (playAtStart) play(); }

clipPlayer::playing* clipPlayer::find(const std::string& name) const {
    if (states_.size() != clips.size()) {
        states_.clear();
        for (auto& c : clips) states_.push_back(std::make_unique<playing>(playing{c}));
    }
    for (auto& p : states_) if (p->clip && p->clip->name() == name) return p.get();
    return nullptr;
}
void clipPlayer::play() { if (!clips.empty() && clips[0]) play(clips[0]->name()); }
void clipPlayer::play(const std::string& n) { if (auto* p = find(n)) p->on = true; }
void clipPlayer::crossFade(const std::string& n, float) { play(n); }
void clipPlayer::stop() { for (auto& p : states_) p->on = false; }
void clipPlayer::stop(const std::string& n) { if (auto* p = find(n)) p->on = false; }
void clipPlayer::rewind() { for (auto& p : states_) p->time = 0; }
bool clipPlayer::isPlaying() const { return std::any_of(states_.begin(), states_.end(), [](auto& p) { return p->on; }); }
bool clipPlayer::isPlaying(const std::string& n) const { const auto* p = find(n); return p && p->on; }
bool clipPlayer::hasClip(const std::string& n) const { return find(n); }
float clipPlayer::length(const std::string& n) const { const auto* p = find(n); return p ? p->clip->length() : 0; }
float clipPlayer::speed(const std::string& n) const { const auto* p = find(n); return p ? p->speed : 1; }
float clipPlayer::time(const std::string& n) const { const auto* p = find(n); return p ? p->time : 0; }
float clipPlayer::normalizedTime(const std::string& n) const { return length(n) > 0 ? time(n) / length(n) : 0; }
void clipPlayer::setSpeed(const std::string& n, float v) { if (auto* p = find(n)) p->speed = v; }
void clipPlayer::setTime(const std::string& n, float v) { if (auto* p = find(n)) p->time = v; }
void clipPlayer::setNormalizedTime(const std::string& n, float v) { setTime(n, v * length(n)); }
