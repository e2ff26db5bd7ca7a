/*
 * Packs poses into a few bytes, picks for an object's owner what is worth sending, and plays
 * received poses back for the others. `poseSampler` compares body and animator with what it last
 * reported and fills a `pose`, which `write` and `read` carry through a packet. `poseTrack::add`
 * queues it by the sender's time, and `applyTo` shows it a little late, between two snapshots.
 * Both ends rely on one key layout: parameters below `firstLayerKey`, layer states from there on,
 * the restart counter at `restartKey`.
 */
#include "platform/network/inside/poses.h"
#include "platform/animation/animator.h"

namespace network {

// A position takes nine bytes, a rotation four: the three smaller parts, from which the fourth follows.

static constexpr float stepsPerMetre = (1 << 23) / (maxCoordinate + 24), stepsPerPart = 511 * 1.41421356f;

// A metre has 8388608 / 1024 = 8192 steps, and adding 1 << 23 makes the number unsigned: 1.5 m
// becomes 12288 + 8388608 = 0x803000, sent as 0x3000, then 0x80. Whatever lies beyond about 1024 m
// is clamped to the edge, so it cannot wrap to the other side.
static void putCoordinate(packetWriter& to, float v) {
    const auto n = static_cast<std::uint32_t>(clamp(roundToInt(v * stepsPerMetre) + (1 << 23), 0, (1 << 24) - 1));
    to.put(static_cast<std::uint16_t>(n)).put(static_cast<std::uint8_t>(n >> 16));
}

static float getCoordinate(packetReader& from) {
    const std::uint32_t low = from.get<std::uint16_t>(), high = from.get<std::uint8_t>();
    return (static_cast<float>(low | high << 16) - (1 << 23)) / stepsPerMetre;
}

/// "Smallest three": beside the largest part none is above 1/√2, so 511 steps reach that far.
static std::uint32_t packed(rotation r) {
    const float parts[] = {r.x, r.y, r.z, r.w};
    const auto largest = static_cast<std::uint32_t>(std::max_element(parts, parts + 4, [](float a, float b) {
        return std::fabs(a) < std::fabs(b);
    }) - parts);
    // A rotation and its negative are the same turn, so all parts are flipped until the largest is
    // positive, and its sign need not be sent.
    const float sign = parts[largest] < 0 ? -1.f : 1.f;
    // Three shifts by ten bits move this index into the top two. The rotation (0, 0, 0, 1) gives
    // index 3, followed by 511 three times.
    std::uint32_t bits = largest;
    for (std::uint32_t i = 0; i < 4; ++i)
        if (i != largest) bits = bits << 10 | static_cast<std::uint32_t>(clamp(roundToInt(parts[i] * sign * stepsPerPart) + 511, 0, 1022));
    return bits;
}

static rotation unpacked(std::uint32_t bits) {
    const std::uint32_t largest = bits >> 30;
    float parts[4] = {}, remainder = 1;
    // Runs backwards, because the part packed last lies in the lowest ten bits.
    for (std::uint32_t i = 4; i-- > 0;) {
        if (i == largest) continue;
        parts[i] = (static_cast<float>(bits & 1023) - 511) / stepsPerPart;
        remainder -= parts[i] * parts[i];
        bits >>= 10;
    }
    // Rounding can bring the three squares to a little more than 1, and the root of a negative
    // remainder would be no number.
    parts[largest] = std::sqrt(std::max(remainder, 0.f));
    return normalized({parts[0], parts[1], parts[2], parts[3]});
}

/// A zigzag varint: small numbers take one byte, larger ones up to five.
static void putVarint(packetWriter& to, std::int32_t v) {
    // The sign moves into the lowest bit: -1 becomes 1, 1 becomes 2, and 100 becomes 200, which is
    // sent as 0xC8 0x01.
    std::uint32_t n = static_cast<std::uint32_t>(v) << 1 ^ static_cast<std::uint32_t>(v >> 31);
    for (; n > 127; n >>= 7) to.put(static_cast<std::uint8_t>(n | 128));
    to.put(static_cast<std::uint8_t>(n));
}

static std::int32_t getVarint(packetReader& from) {
    std::uint32_t n = 0;
    // Five bytes of seven bits cover all 32; if the fifth still announces another one, the loop
    // ends in the exception.
    for (int shift = 0; shift < 35; shift += 7) {
        const std::uint32_t byte = from.get<std::uint8_t>();
        n |= (byte & 127) << shift;
        if (byte < 128) return static_cast<std::int32_t>(n >> 1 ^ (~(n & 1) + 1));
    }
    throw damagedPacket("a number in it does not end");
}

void pose::write(packetWriter& to) const {
    packetWriter payload;
    payload.put(objectNumber);
    putCoordinate(payload, position.x), putCoordinate(payload, position.y), putCoordinate(payload, position.z);
    payload.put(packed(orientation));
    for (const auto& [key, v] : animatorValues) {
        // From 248 bytes, one more key and a number of five bytes lead to 254, which the single
        // length byte can still tell.
        if (payload.bytes.size() > 248) break;  // the rest comes with the next one
        payload.put(key);
        putVarint(payload, v);
    }
    to.put(static_cast<std::uint8_t>(payload.bytes.size())).bytes += payload.bytes;
}

std::string_view pose::takeBytes(packetReader& from) {
    const std::string_view start = from.remaining;
    const std::size_t length = from.get<std::uint8_t>();
    // Number, position and rotation take 2 + 9 + 4 = 15 bytes; `objectNumberOf` and
    // `copyTransformBytes` count on them being there.
    if (length < 15) throw damagedPacket("a pose in it is too short");
    from.take(length);
    return start.substr(0, length + 1);
}

std::uint16_t pose::objectNumberOf(std::string_view bytes) { return packetReader(bytes.substr(1)).get<std::uint16_t>(); }

pose pose::read(packetReader& from) {
    packetReader payload(takeBytes(from).substr(1));
    pose p;
    p.objectNumber = payload.get<std::uint16_t>();
    p.position.x = getCoordinate(payload), p.position.y = getCoordinate(payload), p.position.z = getCoordinate(payload);
    p.orientation = unpacked(payload.get<std::uint32_t>());
    while (!payload.remaining.empty()) {
        const auto key = payload.get<std::uint8_t>();
        p.animatorValues.emplace_back(key, getVarint(payload));
    }
    return p;
}

// The owner sends. A change is repeated for a while, since packets get lost, but not in each of them; and everything is sent now and then.

static constexpr double repeatFor = 0.9, repeatInterval = 0.2, fullPoseInterval = 3, restDelay = 0.15;

static std::vector<std::int32_t> quantizedParameters(const animator& anim) {
    std::vector<std::int32_t> all;
    // 0.537 becomes 54. The clamp comes before the rounding, so that the result fits into 32 bits.
    for (const float v : anim.values()) all.push_back(roundToInt(clamp(v * 100, -1e9f, 1e9f)));
    all.resize(std::min<std::size_t>(all.size(), pose::firstLayerKey));
    return all;
}

bool poseSampler::sampleUnlessResting(const transform& body, const animator* anim, double time, pose& out, bool& hasComeToRest) {
    const vector3 position = body.position();
    const rotation orientation = body.rotation();
    // Measured from the last place that counted as a change, not from the last sample, so a slow
    // drift adds up: at 0.5 mm a sample, the fifth is noticed.
    bool changed = !hasSampled_ || distance(position, position_) > 0.002f || angleBetween(orientation, orientation_) > 0.3f;
    if (changed) position_ = position, orientation_ = orientation;
    // The list holds the parameters, then one state for each layer, then the restart code; the
    // loops below tell them apart by index alone.
    std::vector<std::int32_t> currentValues = anim ? quantizedParameters(*anim) : std::vector<std::int32_t>();
    const std::size_t parameterCount = currentValues.size();
    for (int l = 0; anim && l < std::min(anim->layerCount(), pose::restartKey - pose::firstLayerKey); ++l)
        currentValues.push_back(anim->currentState(l));
    if (anim) currentValues.push_back(restartCode_);
    if (animatorValues_.size() != currentValues.size()) animatorValues_.assign(currentValues.size(), {});
    for (std::size_t i = parameterCount; i + 1 < currentValues.size(); ++i) {
        const int layer = static_cast<int>(i - parameterCount);
        const bool wasInTransition = std::exchange(animatorValues_[i].inTransition, anim->isInTransition(layer));
        // A transition that begins while the state stays as reported counts as a restart, which
        // the state number alone could not show. The counter rises above the low four bits, which
        // hold the layer: from 0, layer 2 gives 18, and once more 34.
        if (animatorValues_[i].inTransition && !wasInTransition && currentValues[i] == animatorValues_[i].reported)
            currentValues.back() = restartCode_ = (restartCode_ / 16 + 1) * 16 + layer;
    }
    for (std::size_t i = 0; i < currentValues.size(); ++i) {
        // Compared with the reported value: from 50, a parameter at 51 is left alone and one at 52
        // is told, while a state counts at any difference. The difference of two 32-bit numbers
        // needs 64 bits.
        if (std::abs(static_cast<std::int64_t>(currentValues[i]) - animatorValues_[i].reported) < (i < parameterCount ? 2 : 1)) continue;
        animatorValues_[i].reported = currentValues[i];
        animatorValues_[i].changedAt = time;
        if (i >= parameterCount) stateChangedAt_ = time;
        changed = true;
    }
    hasSampled_ = true;
    if (changed) lastChangeAt_ = time;
    // True for one sample, 0.15 s after the last change. That sample is still sent, in full; from
    // then on the method returns false until something changes.
    hasComeToRest = !isResting_ && time - lastChangeAt_ > restDelay;
    if (changed) isResting_ = false;
    if (isResting_) return false;
    isResting_ = hasComeToRest;
    const bool isFull = hasComeToRest || time - fullPoseSentAt_ > fullPoseInterval;
    if (isFull) fullPoseSentAt_ = time;
    out.position = position;
    out.orientation = orientation;
    out.animatorValues.clear();
    for (std::size_t i = 0; i < animatorValues_.size(); ++i) {
        trackedValue& v = animatorValues_[i];
        // A value that changed at 10.0 after a long silence goes out at once, then about every 0.2
        // s until 10.9, as long as poses are sent. For 0.07 s after a state change the interval
        // does not apply, and recent changes are in each pose.
        if (!isFull && (time - v.changedAt > repeatFor || (time - stateChangedAt_ > 0.07 && time - v.sentAt < repeatInterval))) continue;
        v.sentAt = time;
        // With three parameters and two layers, the indices 0 to 5 become the keys 0, 1, 2, 240,
        // 241 and 254.
        out.animatorValues.emplace_back(static_cast<std::uint8_t>(i < parameterCount      ? i
                                                        : i + 1 == animatorValues_.size() ? pose::restartKey
                                                                                          : pose::firstLayerKey + i - parameterCount),
                v.reported);
    }
    return true;
}

// What others see

static constexpr float longestExtrapolation = 0.25f;  // at the old speed, while no packet comes
static constexpr float teleportDistance = 5;          // metres between two poses: nobody walks that

void poseTrack::add(const pose& p, double sentAt, double arrivedAt, bool isResting) {
    // The smallest difference belongs to the quickest packet. Rising by half a millisecond with
    // each pose lets it follow clocks that drift: 5.000 and a packet with 5.040 give 5.0005. Poses
    // dropped below as late or repeated still count here.
    clockOffset_ = std::min(clockOffset_ + 0.0005, arrivedAt - sentAt);
    if (!snapshots_.empty() && sentAt <= snapshots_.back().sentAt) return;
    const bool wasResting = std::exchange(isResting_, isResting);
    // The gap is how far playback had run past the newest pose when this one came. With that pose
    // sent at 2.0, an offset of 5.0 and a delay of 0.1, an arrival at 7.35 makes 0.25 s.
    if (!wasResting && !snapshots_.empty() && distance(p.position, snapshots_.back().value.position) > 0.1f)
        longestGap_ = std::max(longestGap_, arrivedAt - clockOffset_ - interpolationDelay_ - snapshots_.back().sentAt);
    snapshots_.push_back({sentAt, p});
    if (snapshots_.size() > 40) advance();  // after a long frame: only the path is lost
}

// Needs two snapshots. The front is the pose passed last, and its animator values are stored as it
// gets there, so none are skipped when several poses pass in one frame.
void poseTrack::advance() {
    const snapshot from = std::move(snapshots_.front());
    snapshots_.pop_front();
    const snapshot& to = snapshots_.front();
    const double duration = to.sentAt - from.sentAt;
    const vector3 movement = to.value.position - from.value.position;
    velocity_ =
            duration > 1e-3 && duration < 1 && length(movement) < teleportDistance ? movement / static_cast<float>(duration) : vector3();
    storeAnimatorValues(to.value);
}

void poseTrack::storeAnimatorValues(const pose& p) {
    for (const auto& [key, v] : p.animatorValues) {
        if (key < pose::firstLayerKey) parameters_[key] = v;
        else if (key == pose::restartKey) {
            // -1 means that no code has come yet. 18 asks for layer 2, key 242. The sampler puts
            // this key last, because a new state replaces the whole entry and would clear
            // `mustRestart`.
            const auto before = std::exchange(restartCode_, v);
            // who has just come saw nothing of it
            if (before >= 0 && before != v) states_[static_cast<std::uint8_t>(pose::firstLayerKey + (v & 15))].mustRestart = true;
        } else if (wantedState& w = states_[key]; w.state != v) w = {v};
    }
    parametersChanged_ = true;
}

void poseTrack::applyTo(transform& body, animator* anim, double now, float interpolationDelay) {
    if (snapshots_.empty()) return;
    interpolationDelay_ = interpolationDelay;
    // In the sender's time: at 12.0, with an offset of 5.0 and a delay of 0.1, the pose of 6.9 is
    // due.
    const double playbackTime = now - clockOffset_ - interpolationDelay;
    if (!std::exchange(hasBeenApplied_, true)) storeAnimatorValues(snapshots_.front().value);
    while (snapshots_.size() > 1 && snapshots_[1].sentAt <= playbackTime) advance();
    const snapshot& from = snapshots_.front();
    vector3 position = from.value.position;
    rotation orientation = from.value.orientation;
    if (snapshots_.size() == 1) position += velocity_ * clamp(static_cast<float>(playbackTime - from.sentAt), 0, longestExtrapolation);
    else if (const snapshot& to = snapshots_[1]; to.sentAt - from.sentAt < 1 && distance(position, to.value.position) < teleportDistance) {
        // Between 6.8 and 7.0, a playback time of 6.95 gives 0.75. Poses a second or more apart,
        // or too far from each other, are not blended: the older one holds until the newer is due.
        const auto fraction = static_cast<float>((playbackTime - from.sentAt) / (to.sentAt - from.sentAt));
        position = lerp(position, to.value.position, fraction);
        orientation = lerp(orientation, to.value.orientation, fraction);
    }
    body.setPosition(position);
    body.setRotation(orientation);
    if (anim) driveAnimator(*anim, now);
}

bool poseTrack::isOverdue(double now, float interpolationDelay) const {
    return !isResting_ && snapshots_.size() == 1
            && now - clockOffset_ - interpolationDelay - snapshots_.front().sentAt > longestExtrapolation;
}

/// Parameters lead to most states; what code begins by name has to be begun here, too.
void poseTrack::driveAnimator(animator& anim, double now) {
    if (std::exchange(parametersChanged_, false)) {
        std::vector<float> all = anim.values();
        for (const auto& [key, v] : parameters_)
            if (key < all.size()) all[key] = static_cast<float>(v) / 100;
        anim.setValues(all);
    }
    for (auto& [key, wanted] : states_) {
        const int layer = key - pose::firstLayerKey;
        const bool isShown = anim.currentState(layer) == wanted.state;
        // Remembers that this animator has reached the state once, which decides below how
        // patiently a difference is borne.
        wanted.wasShown |= isShown;
        if (std::exchange(wanted.mustRestart, false) && layer < anim.layerCount()) {
            anim.crossFade(animatorName(wanted.state), 0.12f, layer);
            wanted.differsSince = -1;
        } else if (layer >= anim.layerCount() || isShown || (wanted.wasShown && anim.isInTransition(layer))) wanted.differsSince = -1;
        else if (wanted.differsSince < 0) wanted.differsSince = now;
        else if (now - wanted.differsSince > (wanted.wasShown ? 0.15 : 0.03)) {  // the owner's may have ended by now, too
            // A state never shown here is begun after 0.03 s. One that was shown and left gets
            // 0.15 s, and a transition under way restarts that wait.
            anim.crossFade(animatorName(wanted.state), 0.12f, layer);
            wanted.differsSince = now;
        }
    }
}

}
