/*
 * Keeps the list of sounds that each source plays, and starts and ends them at the game's call.
 * Nothing here touches the device's voices directly: `startSound` adds a record and enters the
 * source with the `soundSystem`, whose `present` moves time on, opens channels and removes what
 * has ended. Dropping a record or its channel fades out what is heard.
 */
#include "platform/audio/inside/soundSystem.h"
#include "platform/audio/soundListener.h"
#include "platform/scene/rules.h"

static const faults silence[] = {
        {[](const soundSource& source) { return source.playAtStart && !source.clip; }, "it has nothing to play: say its clip"}};

void soundSource::setVolume(float v) { volume.change(clamp01(v)); }

void soundSource::created() { setVolume(volume); }

void soundSource::switchedOn() {
    if (playAtStart) play();
}

/// A button's click is heard to its end, though its menu closes by it.
void soundSource::switchedOff() {
    constexpr double maxClickSeconds = 1;
    if (!spatial)
        for (const auto& s : activeSounds_)
            if (s->file->seconds() < maxClickSeconds) sounds().letPlayOut(*s);
    stop();
}

void soundSource::startSound(const ref<soundClip>& c, float volumeScale, bool isOneShot) {
    if (!c || !c->soundFile_ || !isEnabled() || !object().isActiveInScene()) return;
    activeSounds_.push_back(std::make_shared<sound>(sound{
            .file = c->soundFile_, .volumeScale = volumeScale, .isOneShot = isOneShot, .channel = {}}));
    sounds().addPlaying(*this);
}

// There is one at most, since `play` removes the old one first. The pointer holds until
// `activeSounds_` changes.
soundSource::sound* soundSource::soundOfClip() const {
    const auto s = std::find_if(activeSounds_.begin(), activeSounds_.end(), [](const auto& s) { return !s->isOneShot; });
    return s == activeSounds_.end() ? nullptr : s->get();
}

void soundSource::play() {
    paused_ = false;
    std::erase_if(activeSounds_, [](const auto& s) { return !s->isOneShot; });
    startSound(clip, 1, false);
}

void soundSource::playOnce(ref<soundClip> c) { playOnce(c, 1); }

// A scale above 1 is allowed and can make up for a low volume; `collectAudible` caps the product
// at 1.
void soundSource::playOnce(ref<soundClip> c, float volumeScale) { startSound(c, std::max(volumeScale, 0.f), true); }

// An idle source does not become paused, or a later `playOnce` would begin in silence and stand
// still.
void soundSource::pause() { paused_ = isPlaying(); }

void soundSource::resume() { paused_ = false; }

void soundSource::stop() { paused_ = false, activeSounds_.clear(); }

bool soundSource::isPlaying() const { return !activeSounds_.empty(); }

float soundSource::time() const { return soundOfClip() ? static_cast<float>(soundOfClip()->playbackTime) : 0; }

void soundSource::setTime(float seconds) {
    sound* s = soundOfClip();
    if (!s || !std::isfinite(seconds)) return;
    s->playbackTime = std::clamp(static_cast<double>(seconds), 0.0, s->file->seconds());
    s->channel = nullptr;  // a new one begins there
}

ref<soundSource> playSound(ref<soundClip> clip, vector3 position, float volume) {
    // No object for a clip that failed: its source would never enter the playing list, through
    // which `present` removes temporary objects.
    if (!clip || clip->hasFailed()) return {};
    const auto emitter = world().create("sound");
    if (!emitter) return {};  // the scene is being torn down
    emitter->transform.setPosition(position);
    const auto s = emitter->add<soundSource>();
    s->setVolume(volume);
    s->clip = clip;
    s->isTemporary_ = true;
    // No channel opens before the next `present`, so a pitch or reach set by the caller right
    // after this holds from the first sample.
    s->play();
    return s;
}

void setMasterVolume(float v) { sounds().volume = clamp01(v); }

float masterVolume() { return sounds().volume; }

void setAllSoundsPaused(bool state) { sounds().paused = state; }

bool allSoundsPaused() { return sounds().paused; }

bool openLoudspeakers() { return openSoundDevice(); }

bool soundClip::load(const std::string& path) {
    soundFile_ = probeSoundFile(path);
    if (soundFile_ && isSoundDeviceOpen()) tryPrepareSamples(soundFile_);  // else nobody may ever hear it
    return soundFile_ || failWith("no sound that can be played: " + path);
}

ref<soundClip> soundClip::fromFile(const std::string& path) {
    // "sounds/ding.ogg" gives "ding.ogg". Without a slash, `npos + 1` wraps to 0 and the whole
    // path is the name.
    const ref<soundClip> clip = asset::make<soundClip>(path.substr(path.find_last_of('/') + 1));
    clip->load(path);
    return clip;
}

float soundClip::length() const { return soundFile_ ? static_cast<float>(soundFile_->seconds()) : 0; }

// Asking also begins the decoding, if no device was open when the clip was loaded.
bool soundClip::isReady() const { return !soundFile_ || tryPrepareSamples(soundFile_); }
