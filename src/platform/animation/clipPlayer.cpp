/*
 * Plays named clips on an object by keeping a time and a weight for each and mixing their poses by
 * weight. Starting a clip always goes through crossFade, which only sets goals; advance then moves
 * times and weights frame by frame, adds up the poses, writes them and at last sends the calls
 * passed on the way. States are created when a clip is first looked up, so until then the player
 * has nothing to stop, rewind or advance.
 */
#include "platform/animation/clipPlayer.h"
#include "platform/animation/inside/animationSystem.h"
#include "platform/animation/inside/clipCalls.h"
#include "platform/animation/inside/objectPoses.h"

// Weight moves toward targetWeight by fadeRate per second. Being stopped leaves the weight as it
// is; crossFade clears it before the clip plays again.
struct clipPlayer::clipState {
    ref<animationClip> clip;
    std::string name;
    float speed = 1, time = 0;  // seconds
    float weight = 0, targetWeight = 0, fadeRate = 0;
    bool isPlaying = false;
};

struct clipPlayer::inner {
    std::vector<clipState> states;
    objectPoses movedParts;
};

clipPlayer::clipPlayer() : inner_(std::make_unique<inner>()) {}

// Defined here because unique_ptr needs the complete type of inner to delete it.
clipPlayer::~clipPlayer() = default;

void clipPlayer::start() {
    if (playAtStart) play();
}

void clipPlayer::switchedOn() { animation().clipPlayers.add(*this); }

void clipPlayer::switchedOff() { animation().clipPlayers.remove(*this); }

// Brings states up to the length of clips first, so clips appended later are found, while an entry
// that already has a state keeps its clip and name. An empty entry takes its place but never
// matches. Of two clips with the same name the first wins. Growing the vector may move the states,
// so a pointer from here must not be kept across another lookup.
clipPlayer::clipState* clipPlayer::find(const std::string& name) const {
    auto& states = inner_->states;
    for (std::size_t i = states.size(); i < clips.size(); ++i) states.push_back({clips[i], clips[i] ? clips[i]->name() : ""});
    const auto found = std::find_if(states.begin(), states.end(), [&](clipState& state) { return state.clip && state.name == name; });
    return found == states.end() ? nullptr : &*found;
}

void clipPlayer::play() {
    if (!clips.empty() && clips[0]) play(clips[0]->name());
}

void clipPlayer::crossFade(const std::string& clip, float seconds) {
    seconds = finiteOrZero(seconds);
    clipState* target = find(clip);
    if (!target) return;
    for (clipState& state : inner_->states) {
        state.targetWeight = &state == target ? 1 : 0;
        // A fade of 0.3 seconds gives about 3.3 per second. Without a fade the others stop at once
        // and the target gets its full weight below.
        state.fadeRate = seconds > 0 ? 1 / seconds : 1e6f;
        if (seconds <= 0 || !state.isPlaying) state.weight = 0;
        if (seconds <= 0 && &state != target) state.isPlaying = false;
    }
    // With nothing visible to fade from, the target starts at full weight.
    if (seconds <= 0 || std::none_of(inner_->states.begin(), inner_->states.end(), [](clipState& state) {
            return state.isPlaying && state.weight > 0;
        }))
        target->weight = 1;
    const float length = target->clip->length;
    // Only a clip at the end it is heading for starts over. At speed -1 a fresh clip stands at 0,
    // its finish, and so begins at its length.
    if (!target->isPlaying && !target->clip->loops && target->speed != 0
            && (target->speed > 0 ? target->time >= length : target->time <= 0))
        target->time = target->speed > 0 ? 0 : length;
    target->isPlaying = true;
}

void clipPlayer::stop() {
    for (clipState& state : inner_->states) state.isPlaying = false, state.time = 0;
}

void clipPlayer::stop(const std::string& clip) {
    if (auto* state = find(clip)) state->isPlaying = false, state->time = 0;
}

void clipPlayer::rewind() {
    for (clipState& state : inner_->states) state.time = 0;
}

bool clipPlayer::isPlaying() const {
    return std::any_of(inner_->states.begin(), inner_->states.end(), [](clipState& state) { return state.isPlaying; });
}

bool clipPlayer::isPlaying(const std::string& clip) const {
    const auto* state = find(clip);
    return state && state->isPlaying;
}

bool clipPlayer::hasClip(const std::string& clip) const { return find(clip); }

float clipPlayer::length(const std::string& clip) const {
    const auto* state = find(clip);
    return state ? state->clip->length() : 0;
}

float clipPlayer::speed(const std::string& clip) const {
    const auto* state = find(clip);
    return state ? state->speed : 1;
}

float clipPlayer::time(const std::string& clip) const {
    const auto* state = find(clip);
    return state ? state->time : 0;
}

float clipPlayer::normalizedTime(const std::string& clip) const {
    const auto* state = find(clip);
    return state ? state->time / state->clip->length : 0;
}

void clipPlayer::setSpeed(const std::string& clip, float v) {
    if (auto* state = find(clip)) state->speed = finiteOrZero(v);
}

// Neither starts nor stops the clip, and calls between the old time and the new are not sent.
void clipPlayer::setTime(const std::string& clip, float seconds) {
    if (auto* state = find(clip)) state->time = clamp(finiteOrZero(seconds), 0, state->clip->length);
}

void clipPlayer::setNormalizedTime(const std::string& clip, float v) { setTime(clip, v * length(clip)); }

void clipPlayer::advance(float seconds) {
    // Collected now and sent after the poses are written, so receivers find the objects in place
    // and may start clips without growing the states while the loop walks them.
    std::vector<std::pair<const std::string*, const std::string*>> calls;
    bool anyPlaying = false;
    for (clipState& state : inner_->states) {
        if (!state.isPlaying) continue;
        anyPlaying = true;
        const float length = state.clip->length, previousFraction = state.time / length;
        // A clip of 2 seconds moves by at most 200 in a frame, which bounds the work of finding
        // its calls.
        state.time += clamp(seconds * state.speed, -maxLoopsPerFrame * length, maxLoopsPerFrame * length);
        state.weight = moveToward(state.weight, state.targetWeight, state.fadeRate * seconds);
        // The range of calls leaves out its upper end, so a call at 1 would be missed without
        // going slightly past it. The test of the previous fraction keeps it from being sent
        // again.
        const bool reachesEnd = !state.clip->loops && state.time >= length && previousFraction < 1;
        // the calls at its end, too
        forEachCallBetween(*state.clip, previousFraction, reachesEnd ? 1.001f : state.time / length, [&](auto& c) {
            calls.push_back({&c.operation, &c.with});
        });
        // Wrapped only after the calls are found: going from 1.9 to 2.1 in a clip of 2 seconds
        // must read as 0.95 to 1.05 for a call at 0 to be met.
        if (state.clip->loops) state.time = wrap(state.time, length);
        else if (state.time >= length || state.time <= 0)
            state.isPlaying = state.speed == 0 || (state.speed > 0 ? state.time < length : state.time > 0);
        state.time = clamp(state.time, 0, length);
        inner_->movedParts.addWeightedPose(object(), *state.clip, state.time / length, state.weight);
        // Faded out, it stops but keeps its time, from which a later crossFade goes on.
        if (state.targetWeight == 0 && state.weight == 0) state.isPlaying = false;
    }
    if (!anyPlaying) return;
    inner_->movedParts.writeParts();
    for (auto [operation, with] : calls) object().send(*operation, with->empty() ? anyValue() : anyValue(*with));
}
