#include "platform/animation/clipPlayer.h"
#include "platform/animation/inside/animationSystem.h"
#include "platform/animation/inside/clipCalls.h"
#include "platform/animation/inside/partPoses.h"

struct clipPlayer::playing {
    ref<animationClip> clip;
    std::string name;
    float speed = 1, time = 0;                        // seconds
    float weight = 0, targetWeight = 0, fadeRate = 0;
    bool isOn = false;
};
struct clipPlayer::inner {
    std::vector<playing> all;
    partPoses parts;
};

clipPlayer::clipPlayer() : inner_(std::make_unique<inner>()) {}
clipPlayer::~clipPlayer() = default;
void clipPlayer::start() { if (playAtStart) play(); }
void clipPlayer::switchedOn() { animation().players.enter(*this); }
void clipPlayer::switchedOff() { animation().players.leave(*this); }

clipPlayer::playing* clipPlayer::find(const std::string& name) const {
    auto& all = inner_->all;
    for (std::size_t i = all.size(); i < clips.size(); ++i) all.push_back({clips[i], clips[i] ? clips[i]->name() : ""});
    const auto p = std::find_if(all.begin(), all.end(), [&](playing& x) { return x.clip && x.name == name; });
    return p == all.end() ? nullptr : &*p;
}

void clipPlayer::play() { if (!clips.empty() && clips[0]) play(clips[0]->name()); }
void clipPlayer::crossFade(const std::string& name, float seconds) {
    seconds = finiteOrZero(seconds);
    playing* now = find(name);
    if (!now) return;
    for (playing& p : inner_->all) {
        p.targetWeight = &p == now ? 1 : 0;
        p.fadeRate = seconds > 0 ? 1 / seconds : 1e6f;
        if (seconds <= 0 || !p.isOn) p.weight = 0;
        if (seconds <= 0 && &p != now) p.isOn = false;
    }
    if (seconds <= 0 || std::none_of(inner_->all.begin(), inner_->all.end(), [](playing& p) { return p.isOn && p.weight > 0; })) now->weight = 1;
    const float length = now->clip->length;
    if (!now->isOn && !now->clip->loops && now->speed != 0 && (now->speed > 0 ? now->time >= length : now->time <= 0)) now->time = now->speed > 0 ? 0 : length;
    now->isOn = true;
}
void clipPlayer::stop() { for (playing& p : inner_->all) p.isOn = false, p.time = 0; }
void clipPlayer::stop(const std::string& n) { if (auto* p = find(n)) p->isOn = false, p->time = 0; }
void clipPlayer::rewind() { for (playing& p : inner_->all) p.time = 0; }

bool clipPlayer::isPlaying() const { return std::any_of(inner_->all.begin(), inner_->all.end(), [](playing& p) { return p.isOn; }); }
bool clipPlayer::isPlaying(const std::string& n) const { const auto* p = find(n); return p && p->isOn; }
bool clipPlayer::hasClip(const std::string& n) const { return find(n); }
float clipPlayer::length(const std::string& n) const { const auto* p = find(n); return p ? p->clip->length() : 0; }
float clipPlayer::speed(const std::string& n) const { const auto* p = find(n); return p ? p->speed : 1; }
float clipPlayer::time(const std::string& n) const { const auto* p = find(n); return p ? p->time : 0; }
float clipPlayer::normalizedTime(const std::string& n) const { const auto* p = find(n); return p ? p->time / p->clip->length : 0; }
void clipPlayer::setSpeed(const std::string& n, float v) { if (auto* p = find(n)) p->speed = finiteOrZero(v); }
void clipPlayer::setTime(const std::string& n, float v) { if (auto* p = find(n)) p->time = clamp(finiteOrZero(v), 0, p->clip->length); }
void clipPlayer::setNormalizedTime(const std::string& n, float v) { setTime(n, v * length(n)); }

void clipPlayer::advance(float seconds) {
    std::vector<std::pair<const std::string*, const std::string*>> calls;
    bool any = false;
    for (playing& p : inner_->all) {
        if (!p.isOn) continue;
        any = true;
        const float length = p.clip->length, before = p.time / length;
        p.time += clamp(seconds * p.speed, -maxRounds * length, maxRounds * length);
        p.weight = moveToward(p.weight, p.targetWeight, p.fadeRate * seconds);
        const bool arrives = !p.clip->loops && p.time >= length && before < 1;
        forEachCallBetween(*p.clip, before, arrives ? 1.001f : p.time / length, [&](auto& c) { calls.push_back({&c.operation, &c.with}); });  // with those at its very end
        if (p.clip->loops) p.time = wrap(p.time, length);
        else if (p.time >= length || p.time <= 0) p.isOn = p.speed == 0 || (p.speed > 0 ? p.time < length : p.time > 0);
        p.time = clamp(p.time, 0, length);
        inner_->parts.add(object(), *p.clip, p.time / length, p.weight);
        if (p.targetWeight == 0 && p.weight == 0) p.isOn = false;
    }
    if (!any) return;
    inner_->parts.write();
    for (auto [operation, with] : calls) object().send(*operation, with->empty() ? argument() : argument(*with));
}
