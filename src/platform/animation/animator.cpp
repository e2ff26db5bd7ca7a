#include "platform/animation/animator.h"
#include "platform/animation/inside/animationSystem.h"
#include "platform/animation/inside/animatorState.h"

/// Within a thousand kilometres: who has no goal yet may pass the largest number there is.
static bool isValidPosition(vector3 p) { return lengthSquared(p) < 1e12f; }

static float weightFrom(float w) { return clamp01(finiteOrZero(w)); }

animator::animator() : state_(std::make_unique<animatorState>(*this)) {}

animator::~animator() = default;

void animator::created() { initializedState(); }

/// Bones and controller are looked up on first use, which may come before its own creation callback, or on a template.
animatorState& animator::initializedState() const {
    if (!std::exchange(state_->isInitialized, true)) {
        state_->findBones();
        state_->resetFromController();
    }
    return *state_;
}

void animator::switchedOn() { animation().animators.add(*this); }

void animator::switchedOff() { animation().animators.remove(*this); }

void animator::findBones() { initializedState().findBones(); }

void animator::setController(ref<animatorController> c) {
    if (state_->isInitialized) state_->queueLeaveCalls();
    controller.change(c);
    if (state_->isInitialized) state_->resetFromController();
}

void animator::restart() {
    initializedState().queueLeaveCalls();
    state_->resetFromController();
}

void animator::advance(float seconds) { initializedState().update(std::max(seconds, 0.f), true); }

// Parameters

static const float* findParameter(const animatorState& s, int id) {
    const int p = s.machine ? s.machine->findParameter(id) : -1;
    return p < 0 ? nullptr : &s.parameters[p];
}

void animator::setFloat(animatorName n, float v) {
    const int p = initializedState().machine ? initializedState().machine->findParameter(n.id) : -1;
    if (p < 0 || initializedState().parameters[p] == v || !std::isfinite(v)) return;
    initializedState().parameters[p] = v;
    initializedState().isDirty = true;
}

void animator::setFloat(animatorName n, float target, float dampingTime, float deltaTime) {
    const float* p = findParameter(initializedState(), n.id);
    if (!p || *p == target || !std::isfinite(target)) return;
    // nine tenths of the way in that time
    const float next = dampingTime > 0 ? lerp(*p, target, 1 - std::exp(-std::max(deltaTime, 0.f) * 2.3f / dampingTime)) : target;
    setFloat(n, std::fabs(target - next) < 1e-4f ? target : next);
}

void animator::setInteger(animatorName n, int v) { setFloat(n, static_cast<float>(v)); }

void animator::setBool(animatorName n, bool v) { setFloat(n, v); }

void animator::setTrigger(int id) { setFloat(id, 1); }

void animator::resetTrigger(int id) { setFloat(id, 0); }

float animator::getFloat(animatorName n) const {
    const float* p = findParameter(initializedState(), n.id);
    return p ? *p : 0;
}

int animator::getInteger(animatorName n) const { return toInt(getFloat(n)); }

bool animator::getBool(animatorName n) const { return getFloat(n) != 0; }

std::vector<float> animator::values() const {
    const auto& s = initializedState();
    std::vector<float> all;
    if (s.machine)
        for (const int p : s.machine->parametersInFileOrder) all.push_back(s.parameters[p]);
    return all;
}

void animator::setValues(const std::vector<float>& all) {
    const auto* m = initializedState().machine;
    for (std::size_t i = 0; m && i < std::min(all.size(), m->parametersInFileOrder.size()); ++i)
        setFloat(m->parameters[m->parametersInFileOrder[i]].id, all[i]);
}

// States

void animator::crossFade(animatorName state, float seconds, int layer, float normalizedTime) {
    const auto& s = initializedState();
    for (int l = 0; l < layerCount(); ++l) {
        const int to = layer < 0 || layer == l ? stateMachine::findState(s.machine->layers[l], state.id) : -1;
        if (to >= 0) return initializedState().enter(l, to, seconds, normalizedTime);
    }
}

static const animatorState::layer* layerOf(const animatorState& s, int l) {
    return l >= 0 && l < static_cast<int>(s.layers.size()) && s.layers[l].playingCount ? &s.layers[l] : nullptr;
}

int animator::currentState(int l) const {
    const auto* layerState = layerOf(initializedState(), l);
    return layerState ? initializedState().machine->layers[l].states[layerState->playingStates[layerState->playingCount - 1].state].id : 0;
}

bool animator::isInState(animatorName state, int l) const {
    const auto* layerState = layerOf(initializedState(), l);
    return layerState && initializedState().machine->layers[l].states[layerState->settledState].id == state.id;
}

float animator::normalizedTime(int l) const {
    const auto* layerState = layerOf(initializedState(), l);
    if (!layerState) return 0;
    for (int i = 0; i < layerState->playingCount; ++i)
        if (layerState->playingStates[i].state == layerState->settledState) return static_cast<float>(layerState->playingStates[i].time);
    return static_cast<float>(layerState->playingStates[0].time);
}

bool animator::isInTransition(int l) const {
    const auto* layerState = layerOf(initializedState(), l);
    return layerState && layerState->fadeTime > 0;
}

int animator::layerCount() const { return static_cast<int>(initializedState().layers.size()); }

int animator::layerIndex(const std::string& name) const {
    for (int l = 0; l < layerCount(); ++l)
        if (*initializedState().machine->layers[l].name == name) return l;
    return -1;
}

void animator::setLayerWeight(int l, float weight) {
    if (layerOf(initializedState(), l)) initializedState().layers[l].weight = weightFrom(weight);
}

// Bones, root motion

ref<transform> animator::bone(bodyBone b) const {
    return index(b) >= 0 && index(b) < bodyBoneCount ? initializedState().bones[index(b)] : ref<transform>();
}

const rootMotionInfo& animator::motion() const { return initializedState().rootMotion; }

void animator::matchTarget(const targetMatch& wanted) {
    if (initializedState().match.isActive || initializedState().layers.empty() || isInTransition(0)) return;
    if (!isValidPosition(wanted.position) || !isFinite(wanted.orientation)) return;
    auto& p = initializedState().layers[0].newest();
    const double loop = std::floor(p.time);
    if (wanted.to > p.time - loop) initializedState().match = {true, wanted, p.state, loop};
}

bool animator::isMatchingTarget() const { return initializedState().match.isActive; }

void animator::stopMatchingTarget() { initializedState().match.isActive = false; }

// Inverse kinematics

static transform* endBoneOf(const animatorState& s, ikGoal g) { return s.bones[limbStart[clamp(static_cast<int>(g), 0, 3)] + 2].get(); }

static animatorState::goal& goalOf(animatorState& s, ikGoal g) { return s.goals[clamp(static_cast<int>(g), 0, 3)]; }

vector3 animator::ikPosition(ikGoal g) const {
    const auto& goal = goalOf(initializedState(), g);
    const transform* bone = endBoneOf(initializedState(), g);
    return goal.hasPosition ? goal.position : bone ? bone->position() : object().transform.position();
}

rotation animator::ikRotation(ikGoal g) const {
    const auto& goal = goalOf(initializedState(), g);
    const transform* bone = endBoneOf(initializedState(), g);
    return goal.hasRotation ? goal.orientation : bone ? bone->rotation() : object().transform.rotation();
}

void animator::setIkPosition(ikGoal g, vector3 p) {
    if (!isValidPosition(p)) return;
    auto& goal = goalOf(initializedState(), g);
    goal.position = p, goal.hasPosition = true;
}

void animator::setIkRotation(ikGoal g, rotation r) {
    if (!isFinite(r)) return;
    auto& goal = goalOf(initializedState(), g);
    goal.orientation = normalized(r), goal.hasRotation = true;
}

void animator::setIkPositionWeight(ikGoal g, float w) { goalOf(initializedState(), g).positionWeight = weightFrom(w); }

void animator::setIkRotationWeight(ikGoal g, float w) { goalOf(initializedState(), g).rotationWeight = weightFrom(w); }

void animator::setIkGoal(ikGoal g, vector3 p, rotation r, float w) {
    setIkPosition(g, p);
    setIkRotation(g, r);
    setIkPositionWeight(g, w);
    setIkRotationWeight(g, w);
}

void animator::setIkHint(ikHint h, vector3 p, float w) {
    if (isValidPosition(p)) initializedState().hints[clamp(static_cast<int>(h), 0, 3)] = {p, weightFrom(w)};
}

void animator::setLookAtPosition(vector3 p) {
    if (isValidPosition(p)) initializedState().look.position = p, initializedState().look.hasPosition = true;
}

void animator::setLookAtWeight(float weight, float body, float head, float, float clamp) {
    auto& look = initializedState().look;
    look.weight = weightFrom(weight), look.body = weightFrom(body), look.head = weightFrom(head), look.clamp = weightFrom(clamp);
}
