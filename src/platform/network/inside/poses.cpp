#include "platform/network/inside/poses.h"
#include "platform/animation/animator.h"

namespace network {

// A place takes nine bytes, a turn four: the three smaller parts, from which the fourth follows.

static constexpr float placeSteps = (1 << 23) / (roomSize + 24), turnSteps = 511 * 1.41421356f;

static void put24(packetWriter& to, float v) {
    const auto n = static_cast<std::uint32_t>(clamp(roundToInt(v * placeSteps) + (1 << 23), 0, (1 << 24) - 1));
    to.put(static_cast<std::uint16_t>(n)).put(static_cast<std::uint8_t>(n >> 16));
}
static float get24(packetReader& from) {
    const std::uint32_t low = from.get<std::uint16_t>(), high = from.get<std::uint8_t>();
    return (static_cast<float>(low | high << 16) - (1 << 23)) / placeSteps;
}
/// "Smallest three": beside the largest part none is above 1/√2, so 511 steps reach that far.
static std::uint32_t packed(rotation r) {
    const float parts[] = {r.x, r.y, r.z, r.w};
    const auto largest = static_cast<std::uint32_t>(std::max_element(parts, parts + 4, [](float a, float b) { return std::fabs(a) < std::fabs(b); }) - parts);
    const float sign = parts[largest] < 0 ? -1.f : 1.f;
    std::uint32_t all = largest;
    for (std::uint32_t i = 0; i < 4; ++i) if (i != largest) all = all << 10 | static_cast<std::uint32_t>(clamp(roundToInt(parts[i] * sign * turnSteps) + 511, 0, 1022));
    return all;
}
static rotation unpacked(std::uint32_t all) {
    const std::uint32_t largest = all >> 30;
    float parts[4] = {}, rest = 1;
    for (std::uint32_t i = 4; i-- > 0;) {
        if (i == largest) continue;
        parts[i] = (static_cast<float>(all & 1023) - 511) / turnSteps;
        rest -= parts[i] * parts[i];
        all >>= 10;
    }
    parts[largest] = std::sqrt(std::max(rest, 0.f));
    return normalized({parts[0], parts[1], parts[2], parts[3]});
}
/// A zigzag varint: small numbers take one byte, larger ones up to five.
static void putValue(packetWriter& to, std::int32_t v) {
    std::uint32_t n = static_cast<std::uint32_t>(v) << 1 ^ static_cast<std::uint32_t>(v >> 31);
    for (; n > 127; n >>= 7) to.put(static_cast<std::uint8_t>(n | 128));
    to.put(static_cast<std::uint8_t>(n));
}
static std::int32_t getValue(packetReader& from) {
    std::uint32_t n = 0;
    for (int shift = 0; shift < 35; shift += 7) {
        const std::uint32_t byte = from.get<std::uint8_t>();
        n |= (byte & 127) << shift;
        if (byte < 128) return static_cast<std::int32_t>(n >> 1 ^ (~(n & 1) + 1));
    }
    throw damagedPacket("a number in it does not end");
}

void pose::write(packetWriter& to) const {
    packetWriter own;
    own.put(number);
    put24(own, place.x), put24(own, place.y), put24(own, place.z);
    own.put(packed(turn));
    for (const auto& [which, v] : values) {
        if (own.bytes.size() > 248) break;    // the rest comes with the next one
        own.put(which);
        putValue(own, v);
    }
    to.put(static_cast<std::uint8_t>(own.bytes.size())).bytes += own.bytes;
}
std::string_view pose::next(packetReader& from) {
    const std::string_view start = from.left;
    const std::size_t length = from.get<std::uint8_t>();
    if (length < 15) throw damagedPacket("a pose in it is too short");
    from.take(length);
    return start.substr(0, length + 1);
}
std::uint16_t pose::numberOf(std::string_view bytes) { return packetReader(bytes.substr(1)).get<std::uint16_t>(); }
pose pose::read(packetReader& from) {
    packetReader own(next(from).substr(1));
    pose p;
    p.number = own.get<std::uint16_t>();
    p.place.x = get24(own), p.place.y = get24(own), p.place.z = get24(own);
    p.turn = unpacked(own.get<std::uint32_t>());
    while (!own.left.empty()) {
        const auto which = own.get<std::uint8_t>();
        p.values.emplace_back(which, getValue(own));
    }
    return p;
}

// What its owner tells. What changed is told for a while, since packets are lost, but not in each of them; and everything now and then.

static constexpr double repeated = 0.9, spaced = 0.2, refreshed = 3, calm = 0.15;

static std::vector<std::int32_t> valuesOf(const animator& moves) {
    std::vector<std::int32_t> all;
    for (const float v : moves.values()) all.push_back(roundToInt(clamp(v * 100, -1e9f, 1e9f)));
    all.resize(std::min<std::size_t>(all.size(), pose::firstLayer));
    return all;
}
bool poseSource::look(const transform& body, const animator* moves, double time, pose& tell, bool& hasComeToRest) {
    const vector3 place = body.position();
    const rotation turn = body.rotation();
    bool changed = !known_ || distance(place, place_) > 0.002f || angleBetween(turn, turn_) > 0.3f;
    if (changed) place_ = place, turn_ = turn;
    std::vector<std::int32_t> now = moves ? valuesOf(*moves) : std::vector<std::int32_t>();
    const std::size_t parameters = now.size();
    for (int l = 0; moves && l < std::min(moves->layerCount(), pose::again - pose::firstLayer); ++l) now.push_back(moves->currentState(l));
    if (moves) now.push_back(again_);
    if (values_.size() != now.size()) values_.assign(now.size(), {});
    for (std::size_t i = parameters; i + 1 < now.size(); ++i) {
        const int layer = static_cast<int>(i - parameters);
        const bool faded = std::exchange(values_[i].fades, moves->isInTransition(layer));
        if (values_[i].fades && !faded && now[i] == values_[i].now) now.back() = again_ = (again_ / 16 + 1) * 16 + layer;
    }
    for (std::size_t i = 0; i < now.size(); ++i) {
        if (std::abs(static_cast<std::int64_t>(now[i]) - values_[i].now) < (i < parameters ? 2 : 1)) continue;
        values_[i].now = now[i];
        values_[i].changed = time;
        if (i >= parameters) news_ = time;
        changed = true;
    }
    known_ = true;
    if (changed) moved_ = time;
    hasComeToRest = !rests_ && time - moved_ > calm;
    if (changed) rests_ = false;
    if (rests_) return false;
    rests_ = hasComeToRest;
    const bool whole = hasComeToRest || time - whole_ > refreshed;
    if (whole) whole_ = time;
    tell.place = place;
    tell.turn = turn;
    tell.values.clear();
    for (std::size_t i = 0; i < values_.size(); ++i) {
        value& v = values_[i];
        if (!whole && (time - v.changed > repeated || (time - news_ > 0.07 && time - v.told < spaced))) continue;
        v.told = time;
        tell.values.emplace_back(static_cast<std::uint8_t>(i < parameters ? i : i + 1 == values_.size() ? pose::again : pose::firstLayer + i - parameters), v.now);
    }
    return true;
}

// What others see

static constexpr float goesOn = 0.25f;        // at the old speed, while no packet comes
static constexpr float leap = 5;              // metres between two poses: nobody walks that

void poseTrack::add(const pose& p, double sent, double arrived, bool rests) {
    delay_ = std::min(delay_ + 0.0005, arrived - sent);
    if (!known_.empty() && sent <= known_.back().at) return;
    const bool rested = std::exchange(rests_, rests);
    if (!rested && !known_.empty() && distance(p.place, known_.back().is.place) > 0.1f) gap_ = std::max(gap_, arrived - delay_ - late_ - known_.back().at);
    known_.push_back({sent, p});
    if (known_.size() > 40) goOn();           // a long frame: nothing is lost but the way
}
void poseTrack::goOn() {
    const moment from = std::move(known_.front());
    known_.pop_front();
    const moment& to = known_.front();
    const double took = to.at - from.at;
    const vector3 way = to.is.place - from.is.place;
    speed_ = took > 1e-3 && took < 1 && length(way) < leap ? way / static_cast<float>(took) : vector3();
    take(to.is);
}
void poseTrack::take(const pose& p) {
    for (const auto& [which, v] : p.values) {
        if (which < pose::firstLayer) values_[which] = v;
        else if (which == pose::again) {
            const auto before = std::exchange(again_, v);
            if (before >= 0 && before != v) states_[static_cast<std::uint8_t>(pose::firstLayer + (v & 15))].again = true;      // who has just come saw nothing of it
        }
        else if (wish& w = states_[which]; w.state != v) w = {v};
    }
    changed_ = true;
}
void poseTrack::show(transform& body, animator* moves, double now, float late) {
    if (known_.empty()) return;
    late_ = late;
    const double at = now - delay_ - late;
    if (!std::exchange(shown_, true)) take(known_.front().is);
    while (known_.size() > 1 && known_[1].at <= at) goOn();
    const moment& from = known_.front();
    vector3 place = from.is.place;
    rotation turn = from.is.turn;
    if (known_.size() == 1) place += speed_ * clamp(static_cast<float>(at - from.at), 0, goesOn);
    else if (const moment& to = known_[1]; to.at - from.at < 1 && distance(place, to.is.place) < leap) {
        const auto part = static_cast<float>((at - from.at) / (to.at - from.at));
        place = lerp(place, to.is.place, part);
        turn = lerp(turn, to.is.turn, part);
    }
    body.setPosition(place);
    body.setRotation(turn);
    if (moves) follow(*moves, now);
}
bool poseTrack::isSilent(double now, float late) const { return !rests_ && known_.size() == 1 && now - delay_ - late - known_.front().at > goesOn; }
/// Parameters lead to most states; what code begins by name has to be begun here, too.
void poseTrack::follow(animator& moves, double now) {
    if (std::exchange(changed_, false)) {
        std::vector<float> all = moves.values();
        for (const auto& [which, v] : values_) if (which < all.size()) all[which] = static_cast<float>(v) / 100;
        moves.setValues(all);
    }
    for (auto& [which, wanted] : states_) {
        const int layer = which - pose::firstLayer;
        const bool isThere = moves.currentState(layer) == wanted.state;
        wanted.wasShown |= isThere;
        if (std::exchange(wanted.again, false) && layer < moves.layerCount()) {
            moves.crossFade(animatorName(wanted.state), 0.12f, layer);
            wanted.since = -1;
        } else if (layer >= moves.layerCount() || isThere || (wanted.wasShown && moves.isInTransition(layer))) wanted.since = -1;
        else if (wanted.since < 0) wanted.since = now;
        else if (now - wanted.since > (wanted.wasShown ? 0.15 : 0.03)) {      // what is over here may be so there, too
            moves.crossFade(animatorName(wanted.state), 0.12f, layer);
            wanted.since = now;
        }
    }
}

}
