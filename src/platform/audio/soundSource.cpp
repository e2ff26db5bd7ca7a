#include "platform/audio/inside/soundSystem.h"
#include "platform/audio/soundListener.h"
#include "platform/scene/rules.h"

static const faults silence[] = {{[](const soundSource& its) { return its.playAtStart && !its.clip; }, "it has nothing to play: say its clip"}};

void soundSource::setVolume(float v) { volume.change(clamp01(v)); }
void soundSource::created() { setVolume(volume); }
void soundSource::switchedOn() { if (playAtStart) play(); }
/// A button's click is heard to its end, though its menu closes by it.
void soundSource::switchedOff() {
    constexpr double brief = 1;
    if (!spatial) for (const auto& s : sounds_) if (s->file->seconds() < brief) sounds().ringOut(*s);
    stop();
}

void soundSource::begin(const ref<soundClip>& c, float loudness, bool once) {
    if (!c || !c->sound_ || !isEnabled() || !object().isActiveInScene()) return;
    sounds_.push_back(std::make_shared<sound>(sound{.file = c->sound_, .loudness = loudness, .once = once, .channel = {}}));
    sounds().enter(*this);
}
soundSource::sound* soundSource::ofClip() const {
    const auto s = std::find_if(sounds_.begin(), sounds_.end(), [](const auto& s) { return !s->once; });
    return s == sounds_.end() ? nullptr : s->get();
}
void soundSource::play() {
    paused_ = false;
    std::erase_if(sounds_, [](const auto& s) { return !s->once; });
    begin(clip, 1, false);
}
void soundSource::playOnce(ref<soundClip> c) { playOnce(c, 1); }
void soundSource::playOnce(ref<soundClip> c, float loudness) { begin(c, std::max(loudness, 0.f), true); }
void soundSource::pause() { paused_ = isPlaying(); }
void soundSource::resume() { paused_ = false; }
void soundSource::stop() { paused_ = false, sounds_.clear(); }
bool soundSource::isPlaying() const { return !sounds_.empty(); }
float soundSource::time() const { return ofClip() ? static_cast<float>(ofClip()->at) : 0; }
void soundSource::setTime(float seconds) {
    sound* s = ofClip();
    if (!s || !std::isfinite(seconds)) return;
    s->at = std::clamp(static_cast<double>(seconds), 0.0, s->file->seconds());
    s->channel = nullptr;  // a new one begins there
}

ref<soundSource> playSound(ref<soundClip> clip, vector3 place, float volume) {
    if (!clip || clip->hasFailed()) return {};
    const auto passer = world().create("sound");
    if (!passer) return {};                   // the scene is being torn down
    passer->transform.setPosition(place);
    const auto s = passer->add<soundSource>();
    s->setVolume(volume);
    s->clip = clip;
    s->passing_ = true;
    s->play();
    return s;
}

void setMasterVolume(float v) { sounds().volume = clamp01(v); }
float masterVolume() { return sounds().volume; }
void pauseAllSounds(bool state) { sounds().paused = state; }
bool allSoundsPaused() { return sounds().paused; }
bool openLoudspeakers() { return openSoundDevice(); }

bool soundClip::load(const std::string& path) {
    sound_ = openSoundFile(path);
    if (sound_ && isSoundDeviceOpen()) decode(sound_);         // else nobody may ever hear it
    return sound_ || standIn("no sound that can be played: " + path);
}
ref<soundClip> soundClip::fromFile(const std::string& path) {
    const ref<soundClip> clip = asset::make<soundClip>(path.substr(path.find_last_of('/') + 1));
    clip->load(path);
    return clip;
}
float soundClip::length() const { return sound_ ? static_cast<float>(sound_->seconds()) : 0; }
bool soundClip::isReady() const { return !sound_ || decode(sound_); }
