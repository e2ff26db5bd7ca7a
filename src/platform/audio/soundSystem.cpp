#include "platform/audio/inside/soundSystem.h"
#include "platform/audio/soundListener.h"
#include "platform/graphics/inside/picture.h"
#include "platform/scene/installed.h"

soundSystem& sounds() { return installed<soundSystem>(); }

void soundSystem::enter(soundSource& s) { if (!std::exchange(s.listed_, true)) playing_.push_back(&s); }

void soundSystem::draw() {
    placeEars();
    std::erase_if(ending_, [](auto& c) { return !c->isEnding(); });
    audible_.clear();
    begun_.clear();
    std::erase_if(playing_, [this](const ref<soundSource>& s) {
        if (!s) return true;
        advance(*s);
        hear(*s);
        s->listed_ = !s->sounds_.empty();
        if (!s->listed_ && s->passing_) world().destroy(&s->object());
        return !s->listed_;
    });
    sendToDevice();
}

void soundSystem::placeEars() {
    const auto first = world().first<soundListener>();
    ears_.clear();
    if (!first) return ::placeEars({}, vector3::forward, vector3::up, volume);
    const transform& t = first->object().transform;
    ears_.push_back(&t);
    for (const camera& c : picture().cameras)
        if (&c.object().transform != &t && c.isOnScreen() && c.object().get<soundListener>()) ears_.push_back(&c.object().transform);
    ::placeEars(t.position(), t.forward(), t.up(), volume);
}
/// The device has one pair of ears: what is nearer to others is heard as if it were so near to the first, and on that side.
vector3 soundSystem::asHeard(vector3 place) const {
    if (ears_.size() < 2) return place;
    const transform& nearest = **std::min_element(ears_.begin(), ears_.end(), [&](auto* a, auto* b) { return distance(a->position(), place) < distance(b->position(), place); });
    return ears_[0]->position() + ears_[0]->directionToWorld(nearest.directionToLocal(place - nearest.position()));
}

/// What hums on and on somewhere in the world stands still with it.
float soundSystem::pitchOf(const soundSource& s, bool once) const {
    const bool standsWithWorld = gameTime().scale <= 0 && s.loop && s.spatial && !once, isPaused = (paused && !s.playsInPause) || s.paused_;
    return !standsWithWorld && !isPaused && std::isfinite(s.pitch) ? std::max(s.pitch, 0.f) : 0;
}

void soundSystem::advance(soundSource& s) {
    std::erase_if(s.sounds_, [&](const shared<soundSource::sound>& v) {
        if (std::exchange(v->fresh, false)) joinItsTwin(v, s);
        else v->at += static_cast<double>(gameTime().realFrameTime) * pitchOf(s, v->once);
        const double length = v->file->seconds();
        if (v->at < length - 1e-5) return false;  // times are sums of frames, with rounding
        if (s.loop && !v->once) {
            v->at = std::fmod(v->at, length);
            return false;
        }
        ringOut(*v);
        return true;
    });
}
void soundSystem::ringOut(soundSource::sound& v) { if (v.channel && v.channel->isEnding()) ending_.emplace_back(v.channel.release()); }
void soundSource::sound::letGo::operator()(soundChannel* c) const {
    c->hush();
    sounds().ending_.emplace_back(c);
}

/// A load of shot hits the same wall nine times in a frame: what would be one sound, only much too loud, is one.
void soundSystem::joinItsTwin(const shared<soundSource::sound>& v, const soundSource& s) {
    constexpr float together = 2;
    if (!s.spatial || (s.loop && !v->once)) return;
    const vector3 place = s.object().transform.position();
    for (const auto& [other, its] : begun_) {
        if (other->file != v->file || distance(its, place) > together) continue;
        other->loudness = std::max(other->loudness, std::exchange(v->loudness, 0));
        return;
    }
    begun_.push_back({v, place});
}

/// How much of a sound arrives at the ears.
float soundSystem::carried(const soundSource& s, vector3 place) const {
    if (!s.spatial) return 1;
    if (ears_.empty()) return 0;
    const float nearby = std::max(s.minDistance, 0.01f), away = distance(ears_[0]->position(), place);
    if (away <= nearby) return 1;
    if (away >= s.maxDistance) return 0;
    const float way = (away - nearby) / (s.maxDistance - nearby);
    return nearby / away * (1 - way * way);  // as in open air, but it does end
}

void soundSystem::hear(const soundSource& s) {
    if (s.sounds_.empty()) return;
    constexpr float faintest = 0.001f;
    const vector3 place = asHeard(s.object().transform.position());
    const float arrives = carried(s, place);
    for (const auto& v : s.sounds_) {
        const float gain = std::min(s.volume() * v->loudness, 1.f) * arrives;
        if (gain >= faintest) audible_.push_back({v.get(), {gain, pitchOf(s, v->once), s.loop && !v->once, s.spatial, place}});
        else v->channel = nullptr;
    }
}

/// Of more sounds than anybody can tell apart, the loud ones play.
void soundSystem::sendToDevice() {
    constexpr std::size_t most = 48;
    if (audible_.size() > most) {
        const auto claim = [](const audible& a) { return a.what->channel ? a.how.gain * 2 : a.how.gain; };  // nobody is cut for one hardly louder
        std::nth_element(audible_.begin(), audible_.begin() + most, audible_.end(), [&](const audible& a, const audible& b) { return claim(a) > claim(b); });
        for (std::size_t i = most; i < audible_.size(); ++i) audible_[i].what->channel = nullptr;
        audible_.resize(most);
    }
    for (const audible& a : audible_) {
        auto& channel = a.what->channel;
        if (!channel && a.how.pitch > 0) channel.reset(soundChannel::open(a.what->file, a.what->at, a.how.loop).release());
        if (channel) channel->set(a.how);
    }
}
