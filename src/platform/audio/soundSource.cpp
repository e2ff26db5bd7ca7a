#include "platform/audio/inside/soundSystem.h"
#include "platform/audio/soundListener.h"
#include "platform/storage/files.h"

void soundSource::setVolume(float v) { volume.change(clamp01(v)); }
void soundSource::created() { setVolume(volume); }
void soundSource::switchedOn() { if (playAtStart) play(); }
void soundSource::switchedOff() { sounds().stop(*this); }

void soundSource::play() {
    paused_ = false;
    sounds().stop(*this, false);
    if (isEnabled() && object().isActiveInScene()) sounds().play(*this, clip, 1, false);
}
void soundSource::playOnce(ref<soundClip> c) { playOnce(c, 1); }
void soundSource::playOnce(ref<soundClip> c, float loudness) {
    if (isEnabled() && object().isActiveInScene()) sounds().play(*this, c, std::max(loudness, 0.f), true);
}
void soundSource::pause() { paused_ = true; }
void soundSource::resume() { paused_ = false; }
void soundSource::stop() { paused_ = false, sounds().stop(*this); }
bool soundSource::isPlaying() const { return sounds().isPlaying(*this); }
float soundSource::time() const { return static_cast<float>(sounds().time(*this)); }
void soundSource::setTime(float seconds) { sounds().setTime(*this, seconds); }

void setMasterVolume(float v) { sounds().volume = clamp01(v); }
float masterVolume() { return sounds().volume; }
void pauseAllSounds(bool state) { sounds().paused = state; }
bool allSoundsPaused() { return sounds().paused; }
bool openLoudspeakers() { return openSoundDevice(); }

bool soundClip::load(const std::string& path) {
    sound_ = openSoundFile(path);
    return sound_ || standIn("no sound that can be played: " + path);
}
ref<soundClip> soundClip::fromFile(const std::string& path) {
    const ref<soundClip> clip = asset::make<soundClip>(path.substr(path.find_last_of('/') + 1));
    clip->load(path);
    return clip;
}
float soundClip::length() const { return sound_ ? static_cast<float>(sound_->seconds()) : 0; }
bool soundClip::isReady() const { return !sound_ || sound_->ready; }
