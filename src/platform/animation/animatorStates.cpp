#include "platform/animation/inside/animatorState.h"
#include "platform/animation/inside/clipCalls.h"
#include "platform/animation/stateBehavior.h"

void animatorState::useController() {
    machine = owner.controller() ? &owner.controller()->machine() : nullptr;
    parameters.clear();
    layers.clear();
    clips.clear();
    match.on = false;
    if (!machine) return;
    for (auto& p : machine->parameters) parameters.push_back(p.first);
    for (auto& text : owner.parameters) {
        const auto [name, value] = stateMachine::readValue(text);
        if (const int p = machine->findParameter(animatorId(name)); p >= 0) parameters[p] = value;
        else logWarning("its controller has no parameter '" + name + "'", &owner);
    }
    for (auto& l : machine->layers) {
        layer run;
        run.weight = l.weight;
        layers.push_back(run);
    }
    const bool heldCalls = std::exchange(holdsCalls, true);  // the calls of the first states wait for the next frame: their object may not have started yet
    for (std::size_t i = 0; i < layers.size(); ++i) if (!machine->layers[i].states.empty()) enter(static_cast<int>(i), 0, 0, 0);
    holdsCalls = heldCalls;
}
void animatorState::leaveStates() {
    if (!owner.controller()) return;                 // none, or it is gone with its states
    for (std::size_t i = 0; i < layers.size(); ++i) if (layers[i].count) queueCalls(*machine->layers[i].states[layers[i].newest().state].data, static_cast<int>(i), false);
}

/// Calls wait until the states stand, since they may change them.
void animatorState::sendCalls() {
    if (holdsCalls) return;
    holdsCalls = true;
    for (std::size_t i = 0; i < calls.size(); ++i) {
        const call c = calls[i];
        try {
            if (c.operation) owner.object().send(*c.operation, c.with->empty() ? argument() : argument(*c.with));
            else if (c.entered) c.behavior->entered(&owner, c.layer);
            else c.behavior->left(&owner, c.layer);
        } catch (const std::exception& e) { logError(e.what(), &owner); }
    }
    calls.clear();
    holdsCalls = false;
}
void animatorState::queueCalls(const animatorController::state& s, int layer, bool entered) {
    for (auto& m : entered ? s.entered : s.left) calls.push_back({&m.operation, &m.with});
    for (auto& b : s.behaviors) if (b) calls.push_back({nullptr, nullptr, b.get(), entered, layer});
}

/// Cross-fades from whatever plays now.
void animatorState::enter(int l, int state, float fadeTime, float startAt) {
    layer& run = layers[l];
    const auto& states = machine->layers[l].states;
    isDirty = true;
    fadeTime = finiteOrZero(fadeTime);
    if (run.count) {
        run.current = run.newest().state;
        queueCalls(*states[run.current].data, l, false);
    }
    queueCalls(*states[state].data, l, true);
    if (run.count == static_cast<int>(run.playingStates.size())) {     // too many fades at once: the faintest goes
        const auto faintest = std::min_element(run.playingStates.begin(), run.playingStates.end() - 1, [](auto& a, auto& b) { return a.weight < b.weight; });
        run.newest().weight += faintest->weight;
        std::move(faintest + 1, run.playingStates.end(), faintest);
        --run.count;
    }
    if (run.count == 0 || fadeTime <= 0) {
        run.playingStates[0] = playing{state, finiteOrZero(startAt), 1};
        run.count = 1;
        run.current = state;
        run.fadeTime = 0;
    } else {
        for (int i = 0; i < run.count; ++i) run.playingStates[i].firstWeight = run.playingStates[i].weight;
        run.playingStates[run.count++] = playing{state, finiteOrZero(startAt)};
        run.fadeElapsed = 0;
        run.fadeTime = fadeTime;
    }
    sendCalls();
}
void animatorState::updateFade(layer& run, float seconds) {
    if (run.fadeTime <= 0) return;
    run.fadeElapsed += seconds;
    const float part = clamp01(run.fadeElapsed / run.fadeTime);
    for (int i = 0; i < run.count - 1; ++i) run.playingStates[i].weight = run.playingStates[i].firstWeight * (1 - part);
    run.newest().weight = part;
    if (part < 1) return;
    run.playingStates[0] = run.newest();
    run.count = 1;
    run.fadeTime = 0;
    run.current = run.playingStates[0].state;
    isDirty = true;                                   // transitions that had to wait may start now
}

bool animatorState::areMet(const std::vector<stateMachine::condition>& all) const {
    return std::all_of(all.begin(), all.end(), [this](const stateMachine::condition& c) {
        const float v = parameters[c.parameter];
        switch (c.test) {
        case stateMachine::condition::above: return v > c.value;
        case stateMachine::condition::below: return v < c.value;
        case stateMachine::condition::equal: return v == c.value;
        default: return v != c.value;
        }
    });
}
void animatorState::checkTransitions(int l) {
    layer& run = layers[l];
    const auto& data = machine->layers[l];
    const auto start = [&](const stateMachine::transition& w) {
        for (auto& c : w.conditions) if (machine->parameters[c.parameter].isTrigger) parameters[c.parameter] = 0;
        enter(l, w.to, w.fadeTime, w.startAt);
    };
    for (auto& w : data.fromAnywhere) {
        if (!areMet(w.conditions)) continue;
        if (w.to != run.newest().state) return start(w);
        break;                                        // whoever stands behind it has to wait, or both would take turns
    }
    if (run.fadeTime > 0) return;
    for (auto& w : data.states[run.current].transitions) if (run.newest().time >= w.minRounds && areMet(w.conditions)) return start(w);
}

/// Gradient band interpolation: 1 - (p - p_i)·(p_j - p_i) / |p_j - p_i|², the least of it over all other parts j, within 0 and 1.
static float bandWeight(const stateMachine::motion& part, vector2 point) {
    const vector2 from = point - part.at;
    float furthest = 0;
    for (const vector2 axis : part.neighbourAxes) furthest = std::max(furthest, dot(from, axis));
    return std::max(1 - furthest, 0.f);
}
void animatorState::addClips(const stateMachine::motion& m, float weight) {
    if (m.clip) {
        clips.push_back({m.clip.get(), skeleton && m.clip->movesBody() ? &m.clip->bakedFor(*skeleton, m.mirrored) : nullptr, weight, m.speed});
        return;
    }
    if (m.children.empty()) return;
    const float x = m.xParameter < 0 ? 0 : parameters[m.xParameter];
    if (m.yParameter >= 0) {
        const vector2 point{x, parameters[m.yParameter]};
        float sum = 0;
        for (auto& part : m.children) sum += bandWeight(part, point);
        if (sum <= 0) return addClips(m.children[0], weight);
        for (auto& part : m.children) if (const float s = bandWeight(part, point) / sum; s > 0.001f) addClips(part, weight * s);
        return;
    }
    std::size_t next = 0;                            // they stand in order
    while (next < m.children.size() && m.children[next].at.x <= x) ++next;
    if (next == 0 || next == m.children.size()) return addClips(m.children[next ? next - 1 : 0], weight);
    const float part = inverseLerp(m.children[next - 1].at.x, m.children[next].at.x, x);
    if (part < 1) addClips(m.children[next - 1], weight * (1 - part));
    if (part > 0) addClips(m.children[next], weight * part);
}

/// The clips of a state, and how long it takes to go round. All of a blend go round together, so that feet meet the
/// ground at the same time; those that do not step adapt.
void animatorState::updateClips(playing& p, const stateMachine::motion& motion) {
    p.firstClip = p.heaviestClip = static_cast<int>(clips.size());
    addClips(motion, 1);
    p.clipCount = static_cast<int>(clips.size()) - p.firstClip;
    float steppingLength = 0, stepping = 0, length = 0;
    for (int i = p.firstClip; i < p.firstClip + p.clipCount; ++i) {
        blendedClip& c = clips[i];
        const float duration = c.weight * c.clip->length / std::max(std::fabs(c.speed), 1e-3f);
        length += duration;
        if (c.clip->steps) steppingLength += duration, stepping += c.weight;
        if (c.weight > clips[p.heaviestClip].weight) p.heaviestClip = i;
    }
    p.length = stepping > 0.02f ? steppingLength / stepping : length > 0 ? length : 1;
    for (int i = p.firstClip; i < p.firstClip + p.clipCount; ++i) clips[i].weight *= p.weight;
}
/// `time - floor(time)`, without the call that it takes.
static double withinRound(double now) {
    const double part = now - static_cast<double>(static_cast<std::int64_t>(now));
    return part < 0 ? part + 1 : part;
}
void animatorState::play(playing& p, float seconds) {
    const float moved = std::min(seconds / p.length, maxRounds);
    const double before = p.time;
    p.time += moved;
    const auto timeOf = [](const blendedClip& c, double time) { return c.speed < 0 ? 1 - time : time; };
    for (int i = p.firstClip; i < p.firstClip + p.clipCount; ++i) {
        blendedClip& c = clips[i];
        const double now = timeOf(c, p.time);
        c.time = static_cast<float>(c.clip->loops ? withinRound(now) : now);
        c.advanced = c.speed < 0 ? -moved : moved;
    }
    if (!p.clipCount || !owner.sendsEvents) return;
    const blendedClip& c = clips[p.heaviestClip];         // it alone speaks for a blend
    forEachCallBetween(*c.clip, timeOf(c, before), timeOf(c, p.time), [this](auto& call) { calls.push_back({&call.operation, &call.with}); });
}
/// As long as no parameter changes and nothing fades, only the time goes on.
void animatorState::advance(float seconds) {
    seconds *= std::max(finiteOrZero(owner.speed), 0.f);
    const bool heldCalls = std::exchange(holdsCalls, true), wasDirty = isDirty;
    if (seconds > 0) isDirty = false;                 // what changes from here on counts in the next frame
    bool fades = false;
    for (int l = 0; l < static_cast<int>(layers.size()); ++l) {
        if (layers[l].isIdle && !wasDirty) continue;
        const auto& states = machine->layers[l].states;
        if (seconds > 0 && !states.empty() && (wasDirty || states[layers[l].current].hasTimedTransition)) checkTransitions(l);
        fades = fades || layers[l].fadeTime > 0;
    }
    if (wasDirty || isDirty || fades) {
        clips.clear();
        for (std::size_t l = 0; l < layers.size(); ++l) {
            layer& run = layers[l];
            updateFade(run, seconds);
            run.firstClip = static_cast<int>(clips.size());
            for (int i = 0; i < run.count; ++i) updateClips(run.playingStates[i], machine->layers[l].states[run.playingStates[i].state].played);
            run.clipCount = static_cast<int>(clips.size()) - run.firstClip;
            run.isIdle = run.clipCount == 0 && run.fadeTime <= 0 && (run.count == 0 || !machine->layers[l].states[run.current].hasTimedTransition);
        }
    }
    for (layer& run : layers) if (!run.isIdle) for (int i = 0; i < run.count; ++i) play(run.playingStates[i], seconds);
    holdsCalls = heldCalls;
}
