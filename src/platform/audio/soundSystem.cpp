#include "platform/audio/inside/soundSystem.h"
#include "platform/audio/soundListener.h"
#include "platform/graphics/inside/renderSystem.h"
#include "platform/scene/installedSystem.h"

soundSystem& sounds() { return installedSystem<soundSystem>(); }

void soundSystem::addPlaying(soundSource& s) {
    if (!std::exchange(s.isInPlayingList_, true)) playing_.push_back(&s);
}

void soundSystem::present() {
    updateListeners();
    std::erase_if(endingChannels_, [](auto& c) { return !c->isEnding(); });
    audible_.clear();
    startedSounds_.clear();
    std::erase_if(playing_, [this](const ref<soundSource>& s) {
        if (!s) return true;
        advance(*s);
        collectAudible(*s);
        s->isInPlayingList_ = !s->activeSounds_.empty();
        if (!s->isInPlayingList_ && s->isTemporary_) world().destroy(&s->object());
        return !s->isInPlayingList_;
    });
    sendToDevice();
}

void soundSystem::updateListeners() {
    const auto first = world().first<soundListener>();
    listeners_.clear();
    if (!first) return ::setListener({}, vector3::forward, vector3::up, volume);
    const transform& t = first->object().transform;
    listeners_.push_back(&t);
    for (const camera& c : rendering().cameras)
        if (&c.object().transform != &t && c.drawsToScreen() && c.object().get<soundListener>())
            listeners_.push_back(&c.object().transform);
    ::setListener(t.position(), t.forward(), t.up(), volume);
}

/// The device has one pair of ears: what is nearer to others is heard as if it were so near to the first, and on that side.
vector3 soundSystem::heardPosition(vector3 position) const {
    if (listeners_.size() < 2) return position;
    const transform& nearest = **std::min_element(listeners_.begin(), listeners_.end(),
            [&](auto* a, auto* b) { return distance(a->position(), position) < distance(b->position(), position); });
    return listeners_[0]->position() + listeners_[0]->directionToWorld(nearest.directionToLocal(position - nearest.position()));
}

/// Loops in the world stop while its time does.
float soundSystem::effectivePitch(const soundSource& s, bool isOneShot) const {
    const bool isStoppedWithWorld = gameTime().scale <= 0 && s.loop && s.spatial && !isOneShot,
               isPaused = (paused && !s.playsInPause) || s.paused_;
    return !isStoppedWithWorld && !isPaused && std::isfinite(s.pitch) ? std::max(s.pitch, 0.f) : 0;
}

void soundSystem::advance(soundSource& s) {
    std::erase_if(s.activeSounds_, [&](const shared<soundSource::sound>& v) {
        if (std::exchange(v->isNew, false)) mergeIfDuplicate(v, s);
        else v->playbackTime += static_cast<double>(gameTime().realFrameTime) * effectivePitch(s, v->isOneShot);
        const double length = v->file->seconds();
        if (v->playbackTime < length - 1e-5) return false;  // times are sums of frames, with rounding
        if (s.loop && !v->isOneShot) {
            v->playbackTime = std::fmod(v->playbackTime, length);
            return false;
        }
        letPlayOut(*v);
        return true;
    });
}

void soundSystem::letPlayOut(soundSource::sound& v) {
    if (v.channel && v.channel->isEnding()) endingChannels_.emplace_back(v.channel.release());
}

void soundSource::sound::fadeOutDeleter::operator()(soundChannel* c) const {
    c->fadeOut();
    sounds().endingChannels_.emplace_back(c);
}

/// A load of shot hits the same wall nine times in a frame: what would be one sound, only much too loud, is one.
void soundSystem::mergeIfDuplicate(const shared<soundSource::sound>& v, const soundSource& s) {
    constexpr float mergeRadius = 2;
    if (!s.spatial || (s.loop && !v->isOneShot)) return;
    const vector3 place = s.object().transform.position();
    for (const auto& [other, position] : startedSounds_) {
        if (other->file != v->file || distance(position, place) > mergeRadius) continue;
        other->loudness = std::max(other->loudness, std::exchange(v->loudness, 0));
        return;
    }
    startedSounds_.push_back({v, place});
}

/// How much of a sound arrives at the ears.
float soundSystem::distanceGain(const soundSource& s, vector3 position) const {
    if (!s.spatial) return 1;
    if (listeners_.empty()) return 0;
    const float nearDistance = std::max(s.minDistance, 0.01f), listenerDistance = distance(listeners_[0]->position(), position);
    if (listenerDistance <= nearDistance) return 1;
    if (listenerDistance >= s.maxDistance) return 0;
    const float fraction = (listenerDistance - nearDistance) / (s.maxDistance - nearDistance);
    return nearDistance / listenerDistance * (1 - fraction * fraction);  // as in open air, but it does end
}

void soundSystem::collectAudible(const soundSource& s) {
    if (s.activeSounds_.empty()) return;
    constexpr float faintest = 0.001f;
    const vector3 position = heardPosition(s.object().transform.position());
    const float attenuation = distanceGain(s, position);
    for (const auto& v : s.activeSounds_) {
        const float gain = std::min(s.volume() * v->loudness, 1.f) * attenuation;
        if (gain >= faintest)
            audible_.push_back({v.get(), {gain, effectivePitch(s, v->isOneShot), s.loop && !v->isOneShot, s.spatial, position}});
        else v->channel = nullptr;
    }
}

/// Of more sounds than anybody can tell apart, the loud ones play.
void soundSystem::sendToDevice() {
    constexpr std::size_t maxVoices = 48;
    if (audible_.size() > maxVoices) {
        // nobody is cut for one hardly louder
        const auto priority = [](const audible& a) { return a.sound->channel ? a.parameters.gain * 2 : a.parameters.gain; };
        std::nth_element(audible_.begin(), audible_.begin() + maxVoices, audible_.end(),
                [&](const audible& a, const audible& b) { return priority(a) > priority(b); });
        for (std::size_t i = maxVoices; i < audible_.size(); ++i) audible_[i].sound->channel = nullptr;
        audible_.resize(maxVoices);
    }
    for (const audible& a : audible_) {
        auto& channel = a.sound->channel;
        if (!channel && a.parameters.pitch > 0)
            channel.reset(soundChannel::open(a.sound->file, a.sound->playbackTime, a.parameters.loop).release());
        if (channel) channel->update(a.parameters);
    }
}
