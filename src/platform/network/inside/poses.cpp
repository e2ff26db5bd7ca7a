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

static constexpr double repeatFor = 0.9, repeatInterval = 0.2, wholeInterval = 3, restDelay = 0.15;

static std::vector<std::int32_t> valuesOf(const animator& anim) {
    std::vector<std::int32_t> all;
    for (const float v : anim.values()) all.push_back(roundToInt(clamp(v * 100, -1e9f, 1e9f)));
    all.resize(std::min<std::size_t>(all.size(), pose::firstLayer));
    return all;
}
bool poseSource::sample(const transform& body, const animator* anim, double time, pose& out, bool& hasComeToRest) {
    const vector3 place = body.position();
    const rotation turn = body.rotation();
    bool changed = !known_ || distance(place, place_) > 0.002f || angleBetween(turn, turn_) > 0.3f;
    if (changed) place_ = place, turn_ = turn;
    std::vector<std::int32_t> now = anim ? valuesOf(*anim) : std::vector<std::int32_t>();
    const std::size_t parameters = now.size();
    for (int l = 0; anim && l < std::min(anim->layerCount(), pose::restarts - pose::firstLayer); ++l) now.push_back(anim->currentState(l));
    if (anim) now.push_back(restarts_);
    if (values_.size() != now.size()) values_.assign(now.size(), {});
    for (std::size_t i = parameters; i + 1 < now.size(); ++i) {
        const int layer = static_cast<int>(i - parameters);
        const bool faded = std::exchange(values_[i].fades, anim->isInTransition(layer));
        if (values_[i].fades && !faded && now[i] == values_[i].now) now.back() = restarts_ = (restarts_ / 16 + 1) * 16 + layer;
    }
    for (std::size_t i = 0; i < now.size(); ++i) {
        if (std::abs(static_cast<std::int64_t>(now[i]) - values_[i].now) < (i < parameters ? 2 : 1)) continue;
        values_[i].now = now[i];
        values_[i].changedAt = time;
        if (i >= parameters) stateChangedAt_ = time;
        changed = true;
    }
    known_ = true;
    if (changed) movedAt_ = time;
    hasComeToRest = !rests_ && time - movedAt_ > restDelay;
    if (changed) rests_ = false;
    if (rests_) return false;
    rests_ = hasComeToRest;
    const bool whole = hasComeToRest || time - wholeSentAt_ > wholeInterval;
    if (whole) wholeSentAt_ = time;
    out.place = place;
    out.turn = turn;
    out.values.clear();
    for (std::size_t i = 0; i < values_.size(); ++i) {
        value& v = values_[i];
        if (!whole && (time - v.changedAt > repeatFor || (time - stateChangedAt_ > 0.07 && time - v.sentAt < repeatInterval))) continue;
        v.sentAt = time;
        out.values.emplace_back(static_cast<std::uint8_t>(i < parameters ? i : i + 1 == values_.size() ? pose::restarts : pose::firstLayer + i - parameters), v.now);
    }
    return true;
}

// What others see

static constexpr float longestExtrapolation = 0.25f;        // at the old speed, while no packet comes
static constexpr float teleportDistance = 5;              // metres between two poses: nobody walks that

void poseTrack::add(const pose& p, double sent, double arrived, bool rests) {
    clockOffset_ = std::min(clockOffset_ + 0.0005, arrived - sent);
    if (!snapshots_.empty() && sent <= snapshots_.back().at) return;
    const bool rested = std::exchange(rests_, rests);
    if (!rested && !snapshots_.empty() && distance(p.place, snapshots_.back().value.place) > 0.1f) gap_ = std::max(gap_, arrived - clockOffset_ - interpolationDelay_ - snapshots_.back().at);
    snapshots_.push_back({sent, p});
    if (snapshots_.size() > 40) advance();           // a long frame: nothing is lost but the way
}
void poseTrack::advance() {
    const snapshot from = std::move(snapshots_.front());
    snapshots_.pop_front();
    const snapshot& to = snapshots_.front();
    const double took = to.at - from.at;
    const vector3 way = to.value.place - from.value.place;
    speed_ = took > 1e-3 && took < 1 && length(way) < teleportDistance ? way / static_cast<float>(took) : vector3();
    applyValues(to.value);
}
void poseTrack::applyValues(const pose& p) {
    for (const auto& [which, v] : p.values) {
        if (which < pose::firstLayer) values_[which] = v;
        else if (which == pose::restarts) {
            const auto before = std::exchange(restarts_, v);
            if (before >= 0 && before != v) states_[static_cast<std::uint8_t>(pose::firstLayer + (v & 15))].restart = true;      // who has just come saw nothing of it
        }
        else if (wantedState& w = states_[which]; w.state != v) w = {v};
    }
    changed_ = true;
}
void poseTrack::show(transform& body, animator* anim, double now, float interpolationDelay) {
    if (snapshots_.empty()) return;
    interpolationDelay_ = interpolationDelay;
    const double at = now - clockOffset_ - interpolationDelay;
    if (!std::exchange(shown_, true)) applyValues(snapshots_.front().value);
    while (snapshots_.size() > 1 && snapshots_[1].at <= at) advance();
    const snapshot& from = snapshots_.front();
    vector3 place = from.value.place;
    rotation turn = from.value.turn;
    if (snapshots_.size() == 1) place += speed_ * clamp(static_cast<float>(at - from.at), 0, longestExtrapolation);
    else if (const snapshot& to = snapshots_[1]; to.at - from.at < 1 && distance(place, to.value.place) < teleportDistance) {
        const auto part = static_cast<float>((at - from.at) / (to.at - from.at));
        place = lerp(place, to.value.place, part);
        turn = lerp(turn, to.value.turn, part);
    }
    body.setPosition(place);
    body.setRotation(turn);
    if (anim) driveAnimator(*anim, now);
}

bool poseTrack::isSilent(double now, float interpolationDelay) const {
    return !rests_ && snapshots_.size() == 1 && now - clockOffset_ - interpolationDelay - snapshots_.front().at > longestExtrapolation;
}
/// Parameters lead to most states; what code begins by name has to be begun here, too.
void poseTrack::driveAnimator(animator& anim, double now) {
    if (std::exchange(changed_, false)) {
        std::vector<float> all = anim.values();
        for (const auto& [which, v] : values_) if (which < all.size()) all[which] = static_cast<float>(v) / 100;
        anim.setValues(all);
    }
    for (auto& [which, wanted] : states_) {
        const int layer = which - pose::firstLayer;
        const bool isThere = anim.currentState(layer) == wanted.state;
        wanted.wasShown |= isThere;
        if (std::exchange(wanted.restart, false) && layer < anim.layerCount()) {
            anim.crossFade(animatorName(wanted.state), 0.12f, layer);
            wanted.since = -1;
        } else if (layer >= anim.layerCount() || isThere || (wanted.wasShown && anim.isInTransition(layer))) wanted.since = -1;
        else if (wanted.since < 0) wanted.since = now;
        else if (now - wanted.since > (wanted.wasShown ? 0.15 : 0.03)) {      // what is over here may be so there, too
            anim.crossFade(animatorName(wanted.state), 0.12f, layer);
            wanted.since = now;
        }
    }
}

}
