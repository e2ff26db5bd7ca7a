#include "platform/animation/clipPlayer.h"
#include "platform/animation/inside/animationSystem.h"
#include "platform/animation/inside/clipCalls.h"
#include "platform/animation/inside/partPoses.h"

struct clipPlayer::clipState {
    ref<animationClip> clip;
    std::string name;
    float speed = 1, time = 0;  // seconds
    float weight = 0, targetWeight = 0, fadeRate = 0;
    bool isPlaying = false;
};

struct clipPlayer::inner {
    std::vector<clipState> states;
    partPoses movedParts;
};

clipPlayer::clipPlayer() : inner_(std::make_unique<inner>()) {}

clipPlayer::~clipPlayer() = default;

void clipPlayer::start() {
    if (playAtStart) play();
}

void clipPlayer::switchedOn() { animation().clipPlayers.add(*this); }

void clipPlayer::switchedOff() { animation().clipPlayers.remove(*this); }

clipPlayer::clipState* clipPlayer::find(const std::string& name) const {
    auto& states = inner_->states;
    for (std::size_t i = states.size(); i < clips.size(); ++i) states.push_back({clips[i], clips[i] ? clips[i]->name() : ""});
    const auto p = std::find_if(states.begin(), states.end(), [&](clipState& x) { return x.clip && x.name == name; });
    return p == states.end() ? nullptr : &*p;
}

void clipPlayer::play() {
    if (!clips.empty() && clips[0]) play(clips[0]->name());
}

void clipPlayer::crossFade(const std::string& name, float seconds) {
    seconds = finiteOrZero(seconds);
    clipState* target = find(name);
    if (!target) return;
    for (clipState& p : inner_->states) {
        p.targetWeight = &p == target ? 1 : 0;
        p.fadeRate = seconds > 0 ? 1 / seconds : 1e6f;
        if (seconds <= 0 || !p.isPlaying) p.weight = 0;
        if (seconds <= 0 && &p != target) p.isPlaying = false;
    }
    if (seconds <= 0
            || std::none_of(inner_->states.begin(), inner_->states.end(), [](clipState& p) { return p.isPlaying && p.weight > 0; }))
        target->weight = 1;
    const float length = target->clip->length;
    if (!target->isPlaying && !target->clip->loops && target->speed != 0
            && (target->speed > 0 ? target->time >= length : target->time <= 0))
        target->time = target->speed > 0 ? 0 : length;
    target->isPlaying = true;
}

void clipPlayer::stop() {
    for (clipState& p : inner_->states) p.isPlaying = false, p.time = 0;
}

void clipPlayer::stop(const std::string& n) {
    if (auto* p = find(n)) p->isPlaying = false, p->time = 0;
}

void clipPlayer::rewind() {
    for (clipState& p : inner_->states) p.time = 0;
}

bool clipPlayer::isPlaying() const {
    return std::any_of(inner_->states.begin(), inner_->states.end(), [](clipState& p) { return p.isPlaying; });
}

bool clipPlayer::isPlaying(const std::string& n) const {
    const auto* p = find(n);
    return p && p->isPlaying;
}

bool clipPlayer::hasClip(const std::string& n) const { return find(n); }

float clipPlayer::length(const std::string& n) const {
    const auto* p = find(n);
    return p ? p->clip->length() : 0;
}

float clipPlayer::speed(const std::string& n) const {
    const auto* p = find(n);
    return p ? p->speed : 1;
}

float clipPlayer::time(const std::string& n) const {
    const auto* p = find(n);
    return p ? p->time : 0;
}

float clipPlayer::normalizedTime(const std::string& n) const {
    const auto* p = find(n);
    return p ? p->time / p->clip->length : 0;
}

void clipPlayer::setSpeed(const std::string& n, float v) {
    if (auto* p = find(n)) p->speed = finiteOrZero(v);
}

void clipPlayer::setTime(const std::string& n, float v) {
    if (auto* p = find(n)) p->time = clamp(finiteOrZero(v), 0, p->clip->length);
}

void clipPlayer::setNormalizedTime(const std::string& n, float v) { setTime(n, v * length(n)); }

void clipPlayer::advance(float seconds) {
    std::vector<std::pair<const std::string*, const std::string*>> calls;
    bool anyPlaying = false;
    for (clipState& p : inner_->states) {
        if (!p.isPlaying) continue;
        anyPlaying = true;
        const float length = p.clip->length, previousFraction = p.time / length;
        p.time += clamp(seconds * p.speed, -maxLoopsPerFrame * length, maxLoopsPerFrame * length);
        p.weight = moveToward(p.weight, p.targetWeight, p.fadeRate * seconds);
        const bool reachesEnd = !p.clip->loops && p.time >= length && previousFraction < 1;
        // with those at its very end
        forEachCallBetween(*p.clip, previousFraction, reachesEnd ? 1.001f : p.time / length, [&](auto& c) {
            calls.push_back({&c.operation, &c.with});
        });
        if (p.clip->loops) p.time = wrap(p.time, length);
        else if (p.time >= length || p.time <= 0) p.isPlaying = p.speed == 0 || (p.speed > 0 ? p.time < length : p.time > 0);
        p.time = clamp(p.time, 0, length);
        inner_->movedParts.addWeightedPose(object(), *p.clip, p.time / length, p.weight);
        if (p.targetWeight == 0 && p.weight == 0) p.isPlaying = false;
    }
    if (!anyPlaying) return;
    inner_->movedParts.writeParts();
    for (auto [operation, with] : calls) object().send(*operation, with->empty() ? anyValue() : anyValue(*with));
}
