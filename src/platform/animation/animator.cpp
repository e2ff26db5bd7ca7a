#include "platform/animation/animator.h"
#include "platform/animation/inside/animationSystem.h"
#include "platform/animation/inside/animatorInternals.h"

/// Within a thousand kilometres: who has no goal yet may pass the largest number there is.
static bool isValidPosition(vector3 p) { return lengthSquared(p) < 1e12f; }

static float validWeight(float w) { return clamp01(finiteOrZero(w)); }

animator::animator() : internals_(std::make_unique<animatorInternals>(*this)) {}

animator::~animator() = default;

void animator::created() { initializedInternals(); }

/// Bones and controller are looked up on first use, which may come before its own creation callback, or on a template.
animatorInternals& animator::initializedInternals() const {
    if (!std::exchange(internals_->isInitialized, true)) {
        internals_->findBones();
        internals_->resetFromController();
    }
    return *internals_;
}

void animator::switchedOn() { animation().animators.add(*this); }

void animator::switchedOff() { animation().animators.remove(*this); }

void animator::findBones() { initializedInternals().findBones(); }

void animator::setController(ref<animatorController> c) {
    if (internals_->isInitialized) internals_->queueExitCalls();
    controller.change(c);
    if (internals_->isInitialized) internals_->resetFromController();
}

void animator::restart() {
    initializedInternals().queueExitCalls();
    internals_->resetFromController();
}

void animator::advance(float seconds) { initializedInternals().update(std::max(seconds, 0.f), true); }

// Parameters

static const float* findParameterValue(const animatorInternals& s, int id) {
    const int p = s.machine ? s.machine->findParameterIndex(id) : -1;
    return p < 0 ? nullptr : &s.parameters[p];
}

void animator::setFloat(animatorName n, float value) {
    const int p = initializedInternals().machine ? initializedInternals().machine->findParameterIndex(n.id) : -1;
    if (p < 0 || initializedInternals().parameters[p] == value || !std::isfinite(value)) return;
    initializedInternals().parameters[p] = value;
    initializedInternals().isDirty = true;
}

void animator::setFloat(animatorName n, float target, float dampingTime, float deltaTime) {
    const float* value = findParameterValue(initializedInternals(), n.id);
    if (!value || *value == target || !std::isfinite(target)) return;
    // nine tenths of the way in that time
    const float next = dampingTime > 0 ? lerp(*value, target, 1 - std::exp(-std::max(deltaTime, 0.f) * 2.3f / dampingTime)) : target;
    setFloat(n, std::fabs(target - next) < 1e-4f ? target : next);
}

void animator::setInteger(animatorName n, int value) { setFloat(n, static_cast<float>(value)); }

void animator::setBool(animatorName n, bool value) { setFloat(n, value); }

void animator::setTrigger(int id) { setFloat(id, 1); }

void animator::resetTrigger(int id) { setFloat(id, 0); }

float animator::getFloat(animatorName n) const {
    const float* value = findParameterValue(initializedInternals(), n.id);
    return value ? *value : 0;
}

int animator::getInteger(animatorName n) const { return toInt(getFloat(n)); }

bool animator::getBool(animatorName n) const { return getFloat(n) != 0; }

std::vector<float> animator::values() const {
    const auto& s = initializedInternals();
    std::vector<float> all;
    if (s.machine)
        for (const int p : s.machine->parametersInFileOrder) all.push_back(s.parameters[p]);
    return all;
}

void animator::setValues(const std::vector<float>& all) {
    const auto* m = initializedInternals().machine;
    for (std::size_t i = 0; m && i < std::min(all.size(), m->parametersInFileOrder.size()); ++i)
        setFloat(m->parameters[m->parametersInFileOrder[i]].id, all[i]);
}

// States

void animator::crossFade(animatorName state, float seconds, int layer, float normalizedTime) {
    const auto& s = initializedInternals();
    for (int l = 0; l < layerCount(); ++l) {
        const int stateIndex = layer < 0 || layer == l ? stateMachine::findStateIndex(s.machine->layers[l], state.id) : -1;
        if (stateIndex >= 0) return initializedInternals().enter(l, stateIndex, seconds, normalizedTime);
    }
}

static const animatorInternals::layer* playingLayer(const animatorInternals& s, int l) {
    return l >= 0 && l < static_cast<int>(s.layers.size()) && s.layers[l].playingCount ? &s.layers[l] : nullptr;
}

int animator::currentState(int layer) const {
    const auto* layerState = playingLayer(initializedInternals(), layer);
    return layerState
            ? initializedInternals().machine->layers[layer].states[layerState->playingStates[layerState->playingCount - 1].state].id
            : 0;
}

bool animator::isInState(animatorName state, int layer) const {
    const auto* layerState = playingLayer(initializedInternals(), layer);
    return layerState && initializedInternals().machine->layers[layer].states[layerState->sourceState].id == state.id;
}

float animator::normalizedTime(int layer) const {
    const auto* layerState = playingLayer(initializedInternals(), layer);
    if (!layerState) return 0;
    for (int i = 0; i < layerState->playingCount; ++i)
        if (layerState->playingStates[i].state == layerState->sourceState)
            return static_cast<float>(layerState->playingStates[i].normalizedTime);
    return static_cast<float>(layerState->playingStates[0].normalizedTime);
}

bool animator::isInTransition(int layer) const {
    const auto* layerState = playingLayer(initializedInternals(), layer);
    return layerState && layerState->fadeTime > 0;
}

int animator::layerCount() const { return static_cast<int>(initializedInternals().layers.size()); }

int animator::layerIndex(const std::string& name) const {
    for (int l = 0; l < layerCount(); ++l)
        if (*initializedInternals().machine->layers[l].name == name) return l;
    return -1;
}

void animator::setLayerWeight(int layer, float weight) {
    if (playingLayer(initializedInternals(), layer)) initializedInternals().layers[layer].weight = validWeight(weight);
}

// Bones, root motion

ref<transform> animator::bone(bodyBone b) const {
    return boneIndex(b) >= 0 && boneIndex(b) < bodyBoneCount ? initializedInternals().bones[boneIndex(b)] : ref<transform>();
}

const rootMotionInfo& animator::motion() const { return initializedInternals().rootMotion; }

void animator::matchTarget(const targetMatch& wanted) {
    if (initializedInternals().targetMatching.isActive || initializedInternals().layers.empty() || isInTransition(0)) return;
    if (!isValidPosition(wanted.position) || !isFinite(wanted.orientation)) return;
    auto& newestState = initializedInternals().layers[0].newestState();
    const double matchedLoop = std::floor(newestState.normalizedTime);
    if (wanted.to > newestState.normalizedTime - matchedLoop)
        initializedInternals().targetMatching = {true, wanted, newestState.state, matchedLoop};
}

bool animator::isMatchingTarget() const { return initializedInternals().targetMatching.isActive; }

void animator::stopMatchingTarget() { initializedInternals().targetMatching.isActive = false; }

// Inverse kinematics

static transform* endBoneOf(const animatorInternals& s, ikGoal g) {
    return s.bones[limbRootBone[clamp(static_cast<int>(g), 0, 3)] + 2].get();
}

static animatorInternals::goal& goalOf(animatorInternals& s, ikGoal g) { return s.goals[clamp(static_cast<int>(g), 0, 3)]; }

vector3 animator::ikPosition(ikGoal g) const {
    const auto& goal = goalOf(initializedInternals(), g);
    const transform* bone = endBoneOf(initializedInternals(), g);
    return goal.hasPosition ? goal.position : bone ? bone->position() : object().transform.position();
}

rotation animator::ikRotation(ikGoal g) const {
    const auto& goal = goalOf(initializedInternals(), g);
    const transform* bone = endBoneOf(initializedInternals(), g);
    return goal.hasRotation ? goal.orientation : bone ? bone->rotation() : object().transform.rotation();
}

void animator::setIkPosition(ikGoal g, vector3 inWorld) {
    if (!isValidPosition(inWorld)) return;
    auto& goal = goalOf(initializedInternals(), g);
    goal.position = inWorld, goal.hasPosition = true;
}

void animator::setIkRotation(ikGoal g, rotation inWorld) {
    if (!isFinite(inWorld)) return;
    auto& goal = goalOf(initializedInternals(), g);
    goal.orientation = normalized(inWorld), goal.hasRotation = true;
}

void animator::setIkPositionWeight(ikGoal g, float w) { goalOf(initializedInternals(), g).positionWeight = validWeight(w); }

void animator::setIkRotationWeight(ikGoal g, float w) { goalOf(initializedInternals(), g).rotationWeight = validWeight(w); }

void animator::setIkGoal(ikGoal g, vector3 position, rotation r, float weight) {
    setIkPosition(g, position);
    setIkRotation(g, r);
    setIkPositionWeight(g, weight);
    setIkRotationWeight(g, weight);
}

void animator::setIkHint(ikHint h, vector3 position, float weight) {
    if (isValidPosition(position)) initializedInternals().hints[clamp(static_cast<int>(h), 0, 3)] = {position, validWeight(weight)};
}

void animator::setLookAtPosition(vector3 inWorld) {
    if (isValidPosition(inWorld)) initializedInternals().look.position = inWorld, initializedInternals().look.hasPosition = true;
}

void animator::setLookAtWeight(float weight, float body, float head, float, float clamp) {
    auto& look = initializedInternals().look;
    look.weight = validWeight(weight), look.bodyWeight = validWeight(body), look.headWeight = validWeight(head),
    look.clampWeight = validWeight(clamp);
}
