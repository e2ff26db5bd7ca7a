#include "platform/audio/inside/soundSystem.h"
#include "platform/audio/soundListener.h"

soundSystem& sounds() {
    static soundSystem& s = *[] {
        auto* s = new soundSystem;  // lives as long as the program
        world().install(*s);
        return s;
    }();
    return s;
}

void soundSystem::play(soundSource& who, const ref<soundClip>& clip, float loudness, bool once) {
    if (!once) stop(who, false);
    if (clip && clip->sound_) voices_.push_back({.who = &who, .file = clip->sound_, .loudness = loudness, .once = once, .channel = {}});
}
void soundSystem::stop(const soundSource& who, bool onceToo) {
    std::erase_if(voices_, [&](auto& v) { return v.who == &who && (onceToo || !v.once); });
}
bool soundSystem::isPlaying(const soundSource& who) const {
    return std::any_of(voices_.begin(), voices_.end(), [&](auto& v) { return v.who == &who; });
}
soundSystem::voice* soundSystem::clipOf(const soundSource& who) {
    const auto v = std::find_if(voices_.begin(), voices_.end(), [&](auto& v) { return v.who == &who && !v.once; });
    return v == voices_.end() ? nullptr : &*v;
}
double soundSystem::time(const soundSource& who) const {
    const voice* v = const_cast<soundSystem*>(this)->clipOf(who);
    return v ? v->at : 0;
}
void soundSystem::setTime(const soundSource& who, double seconds) {
    voice* v = clipOf(who);
    if (!v || !std::isfinite(seconds)) return;
    v->at = std::clamp(seconds, 0.0, v->file->seconds());
    v->channel = nullptr;  // a new one begins there
}

void soundSystem::draw() {
    const auto ears = world().first<soundListener>();
    ears_.reset();
    if (ears) {
        const transform& t = ears->object().transform;
        ears_ = t.position();
        placeEars(*ears_, t.forward(), t.up(), volume);
    } else placeEars({}, vector3::forward, vector3::up, volume);

    std::erase_if(ending_, [](auto& c) { return c->hasEnded(); });
    const float seconds = paused ? 0 : gameTime().realFrameTime;
    std::erase_if(voices_, [&](voice& v) {
        if (advance(v, seconds)) return false;
        if (v.channel && !v.channel->hasEnded()) ending_.push_back(std::move(v.channel));
        return true;
    });
}

bool soundSystem::advance(voice& v, float seconds) {
    if (!v.who) return false;
    const soundSource& s = *v.who;
    const float pitch = !s.paused_ && s.pitch > 0 && std::isfinite(s.pitch) ? s.pitch : 0;
    if (!std::exchange(v.fresh, false)) v.at += static_cast<double>(seconds) * pitch;
    const double length = v.file->seconds();
    if (v.at >= length - 1e-5) {  // times are sums of frames, with rounding
        if (v.once || !s.loop) return false;
        v.at = std::fmod(v.at, length);
    }
    const vector3 place = s.object().transform.position();
    sendToDevice(v, std::min(s.volume() * v.loudness, 1.f) * carried(s, place), paused ? 0 : pitch, place);
    return true;
}

/// How much of a sound arrives at the ears.
float soundSystem::carried(const soundSource& s, vector3 place) const {
    if (!s.spatial) return 1;
    if (!ears_) return 0;
    const float nearby = std::max(s.minDistance, 0.01f), away = distance(*ears_, place);
    if (away <= nearby) return 1;
    if (away >= s.maxDistance) return 0;
    const float way = (away - nearby) / (s.maxDistance - nearby);
    return nearby / away * (1 - way * way);  // as in open air, but it does end
}

void soundSystem::sendToDevice(voice& v, float gain, float pitch, vector3 place) {
    constexpr float audible = 0.001f;
    const soundSource& s = *v.who;
    const bool loop = s.loop && !v.once;
    if (gain < audible) v.channel = nullptr;
    else if (!v.channel && pitch > 0 && roomFor(gain)) v.channel = soundChannel::open(v.file, v.at, loop);
    if (v.channel) v.channel->set({gain, pitch, loop, s.spatial, place});
    v.gain = gain;
}

/// Of more sounds than anybody can tell apart, the loud ones play.
bool soundSystem::roomFor(float gain) {
    constexpr int most = 48;
    voice* quietest = nullptr;
    int open = 0;
    for (voice& v : voices_) {
        if (!v.channel) continue;
        ++open;
        if (!quietest || v.gain < quietest->gain) quietest = &v;
    }
    if (open < most) return true;
    if (quietest->gain * 2 > gain) return false;
    quietest->channel = nullptr;
    return true;
}
