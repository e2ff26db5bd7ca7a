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
    const bool calling = std::exchange(busy, true);  // the calls of the first states wait for the next frame: their object may not have started yet
    for (std::size_t i = 0; i < layers.size(); ++i) if (!machine->layers[i].states.empty()) enter(static_cast<int>(i), 0, 0, 0);
    busy = calling;
}
void animatorState::leaveStates() {
    if (!owner.controller()) return;                 // none, or it is gone with its states
    for (std::size_t i = 0; i < layers.size(); ++i) if (layers[i].count) tell(*machine->layers[i].states[layers[i].newest().state].data, static_cast<int>(i), false);
}

/// Calls wait until the states stand, since they may change them.
void animatorState::sendCalls() {
    if (busy) return;
    busy = true;
    for (std::size_t i = 0; i < calls.size(); ++i) {
        const call c = calls[i];
        try {
            if (c.operation) owner.object().send(*c.operation, c.with->empty() ? argument() : argument(*c.with));
            else if (c.entered) c.behavior->entered(&owner, c.layer);
            else c.behavior->left(&owner, c.layer);
        } catch (const std::exception& e) { logError(e.what(), &owner); }
    }
    calls.clear();
    busy = false;
}
void animatorState::tell(const animatorController::state& s, int layer, bool entered) {
    for (auto& m : entered ? s.entered : s.left) calls.push_back({&m.operation, &m.with});
    for (auto& b : s.behaviors) if (b) calls.push_back({nullptr, nullptr, b.get(), entered, layer});
}

/// Cross-fades from whatever plays now.
void animatorState::enter(int l, int state, float fadeTime, float startAt) {
    layer& run = layers[l];
    const auto& states = machine->layers[l].states;
    changed = true;
    fadeTime = numberOrZero(fadeTime);
    if (run.count) {
        run.current = run.newest().state;
        tell(*states[run.current].data, l, false);
    }
    tell(*states[state].data, l, true);
    if (run.count == static_cast<int>(run.all.size())) {     // too many fades at once: the faintest goes
        const auto least = std::min_element(run.all.begin(), run.all.end() - 1, [](auto& a, auto& b) { return a.weight < b.weight; });
        run.newest().weight += least->weight;
        std::move(least + 1, run.all.end(), least);
        --run.count;
    }
    if (run.count == 0 || fadeTime <= 0) {
        run.all[0] = playing{state, numberOrZero(startAt), 1};
        run.count = 1;
        run.current = state;
        run.fadeTime = 0;
    } else {
        for (int i = 0; i < run.count; ++i) run.all[i].firstWeight = run.all[i].weight;
        run.all[run.count++] = playing{state, numberOrZero(startAt)};
        run.faded = 0;
        run.fadeTime = fadeTime;
    }
    sendCalls();
}
void animatorState::fade(layer& run, float seconds) {
    if (run.fadeTime <= 0) return;
    run.faded += seconds;
    const float part = clamp01(run.faded / run.fadeTime);
    for (int i = 0; i < run.count - 1; ++i) run.all[i].weight = run.all[i].firstWeight * (1 - part);
    run.newest().weight = part;
    if (part < 1) return;
    run.all[0] = run.newest();
    run.count = 1;
    run.fadeTime = 0;
    run.current = run.all[0].state;
    changed = true;                                   // ways that had to wait are open now
}

bool animatorState::holds(const std::vector<stateMachine::condition>& all) const {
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
void animatorState::takeWays(int l) {
    layer& run = layers[l];
    const auto& data = machine->layers[l];
    const auto take = [&](const stateMachine::way& w) {
        for (auto& c : w.when) if (machine->parameters[c.parameter].isTrigger) parameters[c.parameter] = 0;
        enter(l, w.to, w.over, w.startAt);
    };
    for (auto& w : data.fromAnywhere) {
        if (!holds(w.when)) continue;
        if (w.to != run.newest().state) return take(w);
        break;                                        // whoever stands behind it has to wait, or both would take turns
    }
    if (run.fadeTime > 0) return;
    for (auto& w : data.states[run.current].ways) if (run.newest().time >= w.after && holds(w.when)) return take(w);
}

/// Gradient band interpolation: 1 - (p - p_i)·(p_j - p_i) / |p_j - p_i|², the least of it over all other parts j, within 0 and 1.
static float share(const stateMachine::motion& part, vector2 point) {
    const vector2 from = point - part.at;
    float most = 0;
    for (const vector2 way : part.away) most = std::max(most, dot(from, way));
    return std::max(1 - most, 0.f);
}
void animatorState::collect(const stateMachine::motion& m, float weight) {
    if (m.clip) {
        clips.push_back({m.clip.get(), body && m.clip->movesBody() ? &m.clip->bakedFor(*body, m.mirrored) : nullptr, weight, m.speed});
        return;
    }
    if (m.of.empty()) return;
    const float x = m.by < 0 ? 0 : parameters[m.by];
    if (m.and_ >= 0) {
        const vector2 point{x, parameters[m.and_]};
        float sum = 0;
        for (auto& part : m.of) sum += share(part, point);
        if (sum <= 0) return collect(m.of[0], weight);
        for (auto& part : m.of) if (const float s = share(part, point) / sum; s > 0.001f) collect(part, weight * s);
        return;
    }
    std::size_t after = 0;                            // they stand in order
    while (after < m.of.size() && m.of[after].at.x <= x) ++after;
    if (after == 0 || after == m.of.size()) return collect(m.of[after ? after - 1 : 0], weight);
    const float part = inverseLerp(m.of[after - 1].at.x, m.of[after].at.x, x);
    if (part < 1) collect(m.of[after - 1], weight * (1 - part));
    if (part > 0) collect(m.of[after], weight * part);
}

/// The clips of a state, and how long it takes to go round. All of a blend go round together, so that feet meet the
/// ground at the same time; those that do not step adapt.
void animatorState::mix(playing& p, const stateMachine::motion& motion) {
    p.firstClip = p.heaviest = static_cast<int>(clips.size());
    collect(motion, 1);
    p.clipCount = static_cast<int>(clips.size()) - p.firstClip;
    float steppingLength = 0, stepping = 0, length = 0;
    for (int i = p.firstClip; i < p.firstClip + p.clipCount; ++i) {
        blendedClip& c = clips[i];
        const float one = c.weight * c.clip->length / std::max(std::fabs(c.speed), 1e-3f);
        length += one;
        if (c.clip->steps) steppingLength += one, stepping += c.weight;
        if (c.weight > clips[p.heaviest].weight) p.heaviest = i;
    }
    p.length = stepping > 0.02f ? steppingLength / stepping : length > 0 ? length : 1;
    for (int i = p.firstClip; i < p.firstClip + p.clipCount; ++i) clips[i].weight *= p.weight;
}
/// `now - floor(now)`, without the call that it takes.
static double withinRound(double now) {
    const double part = now - static_cast<double>(static_cast<std::int64_t>(now));
    return part < 0 ? part + 1 : part;
}
void animatorState::play(playing& p, float seconds) {
    const float moved = std::min(seconds / p.length, mostRounds);
    const double before = p.time;
    p.time += moved;
    const auto timeOf = [](const blendedClip& c, double time) { return c.speed < 0 ? 1 - time : time; };
    for (int i = p.firstClip; i < p.firstClip + p.clipCount; ++i) {
        blendedClip& c = clips[i];
        const double now = timeOf(c, p.time);
        c.time = static_cast<float>(c.clip->loops ? withinRound(now) : now);
        c.moved = c.speed < 0 ? -moved : moved;
    }
    if (!p.clipCount || !owner.sendsEvents) return;
    const blendedClip& c = clips[p.heaviest];         // it alone speaks for a blend
    callsBetween(*c.clip, timeOf(c, before), timeOf(c, p.time), [this](auto& call) { calls.push_back({&call.operation, &call.with}); });
}
/// As long as no parameter changes and nothing fades, only the time goes on.
void animatorState::advance(float seconds) {
    seconds *= std::max(numberOrZero(owner.speed), 0.f);
    const bool calling = std::exchange(busy, true), stirred = changed;
    if (seconds > 0) changed = false;                 // what changes from here on counts in the next frame
    bool fades = false;
    for (int l = 0; l < static_cast<int>(layers.size()); ++l) {
        if (layers[l].rests && !stirred) continue;
        const auto& states = machine->layers[l].states;
        if (seconds > 0 && !states.empty() && (stirred || states[layers[l].current].hasTimedWay)) takeWays(l);
        fades = fades || layers[l].fadeTime > 0;
    }
    if (stirred || changed || fades) {
        clips.clear();
        for (std::size_t l = 0; l < layers.size(); ++l) {
            layer& run = layers[l];
            fade(run, seconds);
            run.firstClip = static_cast<int>(clips.size());
            for (int i = 0; i < run.count; ++i) mix(run.all[i], machine->layers[l].states[run.all[i].state].plays);
            run.clipCount = static_cast<int>(clips.size()) - run.firstClip;
            run.rests = run.clipCount == 0 && run.fadeTime <= 0 && (run.count == 0 || !machine->layers[l].states[run.current].hasTimedWay);
        }
    }
    for (layer& run : layers) if (!run.rests) for (int i = 0; i < run.count; ++i) play(run.all[i], seconds);
    busy = calling;
}
