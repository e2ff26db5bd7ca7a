#include "platform/animation/inside/animatorInternals.h"
#include "platform/animation/inside/clipCalls.h"
#include "platform/animation/stateBehavior.h"

void animatorInternals::resetFromController() {
    machine = owner.controller() ? &owner.controller()->machine() : nullptr;
    parameters.clear();
    layers.clear();
    clips.clear();
    targetMatching.isActive = false;
    if (!machine) return;
    for (auto& p : machine->parameters) parameters.push_back(p.initialValue);
    for (auto& text : owner.parameters) {
        const auto [name, value] = stateMachine::parseNamedValue(text);
        if (const int p = machine->findParameterIndex(animatorId(name)); p >= 0) parameters[p] = value;
        else logWarning("its controller has no parameter '" + name + "'", &owner);
    }
    for (auto& l : machine->layers) {
        layer layerState;
        layerState.weight = l.weight;
        layers.push_back(layerState);
    }
    // the calls of the first states wait for the next frame: their object may not have started yet
    const bool wasDeferringCalls = std::exchange(defersCalls, true);
    for (std::size_t i = 0; i < layers.size(); ++i)
        if (!machine->layers[i].states.empty()) enter(static_cast<int>(i), 0, 0, 0);
    defersCalls = wasDeferringCalls;
}

void animatorInternals::queueExitCalls() {
    if (!owner.controller()) return;  // none, or it is gone with its states
    for (std::size_t i = 0; i < layers.size(); ++i)
        if (layers[i].playingCount)
            queueCalls(*machine->layers[i].states[layers[i].newestState().state].definition, static_cast<int>(i), false);
}

/// Calls wait until the states stand, since they may change them.
void animatorInternals::sendQueuedCalls() {
    if (defersCalls) return;
    defersCalls = true;
    for (std::size_t i = 0; i < calls.size(); ++i) {
        const call c = calls[i];
        try {
            if (c.operation) owner.object().send(*c.operation, c.with->empty() ? anyValue() : anyValue(*c.with));
            else if (c.entered) c.behavior->entered(&owner, c.layer);
            else c.behavior->exited(&owner, c.layer);
        } catch (const std::exception& e) { logError(e.what(), &owner); }
    }
    calls.clear();
    defersCalls = false;
}

void animatorInternals::queueCalls(const animatorController::state& s, int layer, bool entered) {
    for (auto& m : entered ? s.entered : s.left) calls.push_back({&m.operation, &m.with});
    for (auto& b : s.behaviors)
        if (b) calls.push_back({nullptr, nullptr, b.get(), entered, layer});
}

/// Cross-fades from whatever plays now.
void animatorInternals::enter(int layerIndex, int state, float fadeTime, float normalizedStart) {
    layer& layerState = layers[layerIndex];
    const auto& states = machine->layers[layerIndex].states;
    isDirty = true;
    fadeTime = finiteOrZero(fadeTime);
    if (layerState.playingCount) {
        layerState.sourceState = layerState.newestState().state;
        queueCalls(*states[layerState.sourceState].definition, layerIndex, false);
    }
    queueCalls(*states[state].definition, layerIndex, true);
    if (layerState.playingCount == static_cast<int>(layerState.playingStates.size())) {  // too many fades at once: the faintest goes
        const auto faintest = std::min_element(layerState.playingStates.begin(), layerState.playingStates.end() - 1,
                [](auto& a, auto& b) { return a.weight < b.weight; });
        layerState.newestState().weight += faintest->weight;
        std::move(faintest + 1, layerState.playingStates.end(), faintest);
        --layerState.playingCount;
    }
    if (layerState.playingCount == 0 || fadeTime <= 0) {
        layerState.playingStates[0] = playingState{state, finiteOrZero(normalizedStart), 1};
        layerState.playingCount = 1;
        layerState.sourceState = state;
        layerState.fadeTime = 0;
    } else {
        for (int i = 0; i < layerState.playingCount; ++i) layerState.playingStates[i].startWeight = layerState.playingStates[i].weight;
        layerState.playingStates[layerState.playingCount++] = playingState{state, finiteOrZero(normalizedStart)};
        layerState.fadeElapsed = 0;
        layerState.fadeTime = fadeTime;
    }
    sendQueuedCalls();
}

void animatorInternals::updateFade(layer& layerState, float seconds) {
    if (layerState.fadeTime <= 0) return;
    layerState.fadeElapsed += seconds;
    const float fraction = clamp01(layerState.fadeElapsed / layerState.fadeTime);
    for (int i = 0; i < layerState.playingCount - 1; ++i)
        layerState.playingStates[i].weight = layerState.playingStates[i].startWeight * (1 - fraction);
    layerState.newestState().weight = fraction;
    if (fraction < 1) return;
    layerState.playingStates[0] = layerState.newestState();
    layerState.playingCount = 1;
    layerState.fadeTime = 0;
    layerState.sourceState = layerState.playingStates[0].state;
    isDirty = true;  // transitions that had to wait may start now
}

bool animatorInternals::areMet(const std::vector<stateMachine::condition>& conditions) const {
    return std::all_of(conditions.begin(), conditions.end(), [this](const stateMachine::condition& c) {
        const float v = parameters[c.parameterIndex];
        switch (c.test) {
        case stateMachine::condition::above: return v > c.value;
        case stateMachine::condition::below: return v < c.value;
        case stateMachine::condition::equal: return v == c.value;
        default: return v != c.value;
        }
    });
}

void animatorInternals::checkTransitions(int layerIndex) {
    layer& layerState = layers[layerIndex];
    const auto& machineLayer = machine->layers[layerIndex];
    const auto start = [&](const stateMachine::transition& transition) {
        for (auto& c : transition.conditions)
            if (machine->parameters[c.parameterIndex].isTrigger) parameters[c.parameterIndex] = 0;
        enter(layerIndex, transition.targetIndex, transition.fadeTime, transition.normalizedStart);
    };
    for (auto& transition : machineLayer.anyStateTransitions) {
        if (!areMet(transition.conditions)) continue;
        if (transition.targetIndex != layerState.newestState().state) return start(transition);
        break;  // it is there already; the transitions listed after it wait, or both states would take turns
    }
    if (layerState.fadeTime > 0) return;
    for (auto& transition : machineLayer.states[layerState.sourceState].transitions)
        if (layerState.newestState().normalizedTime >= transition.exitTime && areMet(transition.conditions)) return start(transition);
}

/// Gradient band interpolation: 1 - (p - p_i)·(p_j - p_i) / |p_j - p_i|², the least of it over all other parts j, within 0 and 1.
static float bandWeight(const stateMachine::motion& child, vector2 point) {
    const vector2 offset = point - child.blendPosition;
    float furthest = 0;
    for (const vector2 axis : child.neighbourAxes) furthest = std::max(furthest, dot(offset, axis));
    return std::max(1 - furthest, 0.f);
}

void animatorInternals::addClips(const stateMachine::motion& m, float weight) {
    if (m.clip) {
        clips.push_back({m.clip.get(), skeleton && m.clip->movesBody() ? &m.clip->bakedFor(*skeleton, m.mirrored) : nullptr, weight,
                m.speed});
        return;
    }
    if (m.children.empty()) return;
    const float x = m.xParameter < 0 ? 0 : parameters[m.xParameter];
    if (m.yParameter >= 0) {
        const vector2 point{x, parameters[m.yParameter]};
        float sum = 0;
        for (auto& child : m.children) sum += bandWeight(child, point);
        if (sum <= 0) return addClips(m.children[0], weight);
        for (auto& child : m.children)
            if (const float share = bandWeight(child, point) / sum; share > 0.001f) addClips(child, weight * share);
        return;
    }
    std::size_t next = 0;  // they stand in order
    while (next < m.children.size() && m.children[next].blendPosition.x <= x) ++next;
    if (next == 0 || next == m.children.size()) return addClips(m.children[next ? next - 1 : 0], weight);
    const float fraction = inverseLerp(m.children[next - 1].blendPosition.x, m.children[next].blendPosition.x, x);
    if (fraction < 1) addClips(m.children[next - 1], weight * (1 - fraction));
    if (fraction > 0) addClips(m.children[next], weight * fraction);
}

/// The clips of a state, and how long it takes to go round. All of a blend go round together, so that feet meet the
/// ground at the same time; those that do not step adapt.
void animatorInternals::collectClips(playingState& p, const stateMachine::motion& motion) {
    p.firstClip = p.heaviestClip = static_cast<int>(clips.size());
    addClips(motion, 1);
    p.clipCount = static_cast<int>(clips.size()) - p.firstClip;
    float steppingDuration = 0, steppingWeight = 0, blendDuration = 0;
    for (int i = p.firstClip; i < p.firstClip + p.clipCount; ++i) {
        blendedClip& c = clips[i];
        const float weightedDuration = c.weight * c.clip->length / std::max(std::fabs(c.speed), 1e-3f);
        blendDuration += weightedDuration;
        if (c.clip->steps) steppingDuration += weightedDuration, steppingWeight += c.weight;
        if (c.weight > clips[p.heaviestClip].weight) p.heaviestClip = i;
    }
    p.loopDuration = steppingWeight > 0.02f ? steppingDuration / steppingWeight : blendDuration > 0 ? blendDuration : 1;
    for (int i = p.firstClip; i < p.firstClip + p.clipCount; ++i) clips[i].weight *= p.weight;
}

/// `time - floor(time)`, without the call that it takes.
static double fract(double time) {
    const double fraction = time - static_cast<double>(static_cast<std::int64_t>(time));
    return fraction < 0 ? fraction + 1 : fraction;
}

void animatorInternals::advanceState(playingState& p, float seconds) {
    const float progressPerFrame = std::min(seconds / p.loopDuration, maxLoopsPerFrame);
    const double previousTime = p.normalizedTime;
    p.normalizedTime += progressPerFrame;
    const auto clipTime = [](const blendedClip& c, double time) { return c.speed < 0 ? 1 - time : time; };
    for (int i = p.firstClip; i < p.firstClip + p.clipCount; ++i) {
        blendedClip& c = clips[i];
        const double normalizedTime = clipTime(c, p.normalizedTime);
        c.normalizedTime = static_cast<float>(c.clip->loops ? fract(normalizedTime) : normalizedTime);
        c.progressPerFrame = c.speed < 0 ? -progressPerFrame : progressPerFrame;
    }
    if (!p.clipCount || !owner.sendsEvents) return;
    const blendedClip& c = clips[p.heaviestClip];  // it alone speaks for a blend
    forEachCallBetween(*c.clip, clipTime(c, previousTime), clipTime(c, p.normalizedTime), [this](auto& call) {
        calls.push_back({&call.operation, &call.with});
    });
}

/// As long as no parameter changes and nothing fades, only the time goes on.
void animatorInternals::advance(float seconds) {
    seconds *= std::max(finiteOrZero(owner.speed), 0.f);
    const bool wasDeferringCalls = std::exchange(defersCalls, true), wasDirty = isDirty;
    if (seconds > 0) isDirty = false;  // what changes from here on counts in the next frame
    bool isFading = false;
    for (int l = 0; l < static_cast<int>(layers.size()); ++l) {
        if (layers[l].isIdle && !wasDirty) continue;
        const auto& states = machine->layers[l].states;
        if (seconds > 0 && !states.empty() && (wasDirty || states[layers[l].sourceState].hasTimedTransition)) checkTransitions(l);
        isFading = isFading || layers[l].fadeTime > 0;
    }
    if (wasDirty || isDirty || isFading) {
        clips.clear();
        for (std::size_t l = 0; l < layers.size(); ++l) {
            layer& layerState = layers[l];
            updateFade(layerState, seconds);
            layerState.firstClip = static_cast<int>(clips.size());
            for (int i = 0; i < layerState.playingCount; ++i)
                collectClips(layerState.playingStates[i], machine->layers[l].states[layerState.playingStates[i].state].playedMotion);
            layerState.clipCount = static_cast<int>(clips.size()) - layerState.firstClip;
            layerState.isIdle = layerState.clipCount == 0 && layerState.fadeTime <= 0
                    && (layerState.playingCount == 0 || !machine->layers[l].states[layerState.sourceState].hasTimedTransition);
        }
    }
    for (layer& layerState : layers)
        if (!layerState.isIdle)
            for (int i = 0; i < layerState.playingCount; ++i) advanceState(layerState.playingStates[i], seconds);
    defersCalls = wasDeferringCalls;
}
