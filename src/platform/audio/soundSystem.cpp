/*
 * Runs once a frame over the sources that play. `present` first places the ears, then moves each
 * source's sounds on in time and collects those loud enough to hear, and last gives the loudest of
 * them to the device. Time is kept in `playbackTime`, apart from any channel, so a sound can lose
 * its channel and later get a new one at the right place. Channels whose sound is gone live on in
 * `endingChannels_` until they have faded or played out.
 */
#include "platform/audio/inside/soundSystem.h"
#include "platform/audio/soundListener.h"
#include "platform/graphics/camera.h"
#include "platform/graphics/switchedOnCameras.h"
#include "platform/scene/ensureInstalled.h"

soundSystem& sounds() { return ensureInstalled<soundSystem>(); }

void soundSystem::addPlaying(soundSource& source) {
    // The flag keeps a source from being listed, and so advanced, twice in a frame; `present`
    // clears it when the source leaves.
    if (!std::exchange(source.isInPlayingList_, true)) playing_.push_back(&source);
}

void soundSystem::present() {
    updateListeners();
    std::erase_if(endingChannels_, [](auto& c) { return !c->isEnding(); });
    audible_.clear();
    startedSounds_.clear();
    std::erase_if(playing_, [this](const ref<soundSource>& source) {
        if (!source) return true;
        // `advance` has to come first: it may erase sounds, and `audible_` keeps bare pointers to
        // them until `sendToDevice`.
        advance(*source);
        collectAudible(*source);
        source->isInPlayingList_ = !source->activeSounds_.empty();
        if (!source->isInPlayingList_ && source->isTemporary_) world().destroy(&source->object());
        return !source->isInPlayingList_;
    });
    sendToDevice();
}

void soundSystem::updateListeners() {
    const auto first = world().first<soundListener>();
    listeners_.clear();
    // The master volume is still set, as sounds without a place are heard without a listener.
    if (!first) return ::setListener({}, vector3::forward, vector3::up, volume);
    const transform& t = first->object().transform;
    listeners_.push_back(&t);
    for (const camera& c : switchedOnCameras())
        if (&c.object().transform != &t && c.drawsToScreen() && c.object().get<soundListener>())
            listeners_.push_back(&c.object().transform);
    ::setListener(t.position(), t.forward(), t.up(), volume);
}

/// The device has one pair of ears: what is nearer to others is heard as if it were so near to the first, and on that side.
vector3 soundSystem::mapToFirstListener(vector3 position) const {
    if (listeners_.size() < 2) return position;
    const transform& nearest = **std::min_element(listeners_.begin(), listeners_.end(),
            [&](auto* a, auto* b) { return distance(a->position(), position) < distance(b->position(), position); });
    // Takes the offset as the nearest listener sees it and lays it out from the first. With
    // neither turned, ears at x 100 and a sound at 103, it lands 3 to the right of the first.
    return listeners_[0]->position() + listeners_[0]->directionToWorld(nearest.directionToLocal(position - nearest.position()));
}

/// Loops in the world stop while its time does.
float soundSystem::effectivePitch(const soundSource& source, bool isOneShot) const {
    const bool isStoppedWithWorld = gameTime().scale <= 0 && source.loop && source.spatial && !isOneShot,
               isPaused = (paused && !source.playsInPause) || source.paused_;
    // A negative or non-finite pitch counts as 0. The same value drives `advance` and the channel,
    // so kept time and heard sound stop together.
    return !isStoppedWithWorld && !isPaused && std::isfinite(source.pitch) ? std::max(source.pitch, 0.f) : 0;
}

void soundSystem::advance(soundSource& source) {
    std::erase_if(source.activeSounds_, [&](const shared<soundSource::sound>& sound) {
        // Real time, not the game's: slow motion does not slow a sound. A frame of 0.02 s at pitch
        // 2 adds 0.04 s.
        if (std::exchange(sound->isNew, false)) mergeIfDuplicate(sound, source);
        else sound->playbackTime += static_cast<double>(gameTime().realFrameTime) * effectivePitch(source, sound->isOneShot);
        const double length = sound->file->seconds();
        if (sound->playbackTime < length - 1e-5) return false;  // times are sums of frames, with rounding
        if (source.loop && !sound->isOneShot) {
            // The channel is left alone, as it loops by itself. At length 2, a time of 2.01
            // becomes 0.01, and the surplus is not lost.
            sound->playbackTime = std::fmod(sound->playbackTime, length);
            return false;
        }
        // The kept time can reach the end a little before the device does; this saves the rest
        // from being faded out.
        letPlayOut(*sound);
        return true;
    });
}

void soundSystem::letPlayOut(soundSource::sound& sound) {
    // `release` passes the channel on without its deleter, so it is not faded. One that loops or
    // is paused stays with the sound and goes the usual way.
    if (sound.channel && sound.channel->isEnding()) endingChannels_.emplace_back(sound.channel.release());
}

// Runs whenever a sound lets go of its channel, by reset or by its own end. The channel is handed
// on, not deleted, so that the fade can be heard.
void soundSource::sound::fadeOutDeleter::operator()(soundChannel* c) const {
    c->fadeOut();
    sounds().endingChannels_.emplace_back(c);
}

/// A load of shot hits the same wall nine times in a frame: what would be one sound, only much too loud, is one.
void soundSystem::mergeIfDuplicate(const shared<soundSource::sound>& sound, const soundSource& source) {
    constexpr float mergeRadius = 2;
    // Loops are left out: merging would mute one source for as long as it loops.
    if (!source.spatial || (source.loop && !sound->isOneShot)) return;
    const vector3 place = source.object().transform.position();
    for (const auto& [other, position] : startedSounds_) {
        if (other->file != sound->file || distance(position, place) > mergeRadius) continue;
        // The louder scale wins: of 0.5 and 0.8 one sound keeps 0.8, the other gets 0. That one
        // takes no voice but still runs its time, so its source goes on playing.
        other->volumeScale = std::max(other->volumeScale, std::exchange(sound->volumeScale, 0));
        return;
    }
    startedSounds_.push_back({sound, place});
}

/// How much of a sound arrives at the ears.
float soundSystem::distanceGain(const soundSource& source, vector3 position) const {
    if (!source.spatial) return 1;
    if (listeners_.empty()) return 0;
    const float nearDistance = std::max(source.minDistance, 0.01f), listenerDistance = distance(listeners_[0]->position(), position);
    if (listenerDistance <= nearDistance) return 1;
    // Past this line `maxDistance` is greater than `nearDistance`, so the division below is never
    // by zero, even if the two were set the wrong way round.
    if (listenerDistance >= source.maxDistance) return 0;
    const float fraction = (listenerDistance - nearDistance) / (source.maxDistance - nearDistance);
    // With 1 and 100 as limits, a distance of 10 gives 0.1 * (1 - 0.0083), about 0.099.
    return nearDistance / listenerDistance * (1 - fraction * fraction);  // as in open air, but it does end
}

void soundSystem::collectAudible(const soundSource& source) {
    if (source.activeSounds_.empty()) return;
    constexpr float faintest = 0.001f;
    const vector3 position = mapToFirstListener(source.object().transform.position());
    const float attenuation = distanceGain(source, position);
    for (const auto& sound : source.activeSounds_) {
        // Capped before the distance counts: volume 1 and scale 3 give 1 beside the source, not 3.
        const float gain = std::min(source.volume() * sound->volumeScale, 1.f) * attenuation;
        if (gain >= faintest)
            audible_.push_back({sound.get(),
                    {gain, effectivePitch(source, sound->isOneShot), source.loop && !sound->isOneShot, source.spatial, position}});
        else sound->channel = nullptr;
    }
}

/// Of more sounds than anybody can tell apart, the loud ones play.
void soundSystem::sendToDevice() {
    constexpr std::size_t maxVoices = 48;
    if (audible_.size() > maxVoices) {
        // nobody is cut for one hardly louder
        const auto priority = [](const audible& a) { return a.sound->channel ? a.parameters.gain * 2 : a.parameters.gain; };
        // Only parts the first 48 from the rest, without sorting either. A playing sound of gain
        // 0.3 counts as 0.6 and keeps its voice against a new one of 0.5.
        std::nth_element(audible_.begin(), audible_.begin() + maxVoices, audible_.end(),
                [&](const audible& a, const audible& b) { return priority(a) > priority(b); });
        for (std::size_t i = maxVoices; i < audible_.size(); ++i) audible_[i].sound->channel = nullptr;
        audible_.resize(maxVoices);
    }
    for (const audible& a : audible_) {
        auto& channel = a.sound->channel;
        // `open` gives nothing while the file is being decoded, so this tries again each frame. If
        // that takes 0.1 s at pitch 1, the sound joins in at 0.1 s.
        if (!channel && a.parameters.pitch > 0)
            channel.reset(soundChannel::open(a.sound->file, a.sound->playbackTime, a.parameters.loop).release());
        // Also needed right after opening: this sets volume and place and starts the source.
        if (channel) channel->update(a.parameters);
    }
}
