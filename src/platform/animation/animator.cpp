#include "platform/animation/animator.h"
#include "platform/animation/inside/animationSystem.h"
#include "platform/animation/inside/animatorState.h"

/// Within a thousand kilometres: whoever has no goal yet may say so with the end of all numbers.
static bool isValidPosition(vector3 p) { return lengthSquared(p) < 1e12f; }
static float weightFrom(float w) { return clamp01(finiteOrZero(w)); }

animator::animator() : state_(std::make_unique<animatorState>(*this)) {}
animator::~animator() = default;
void animator::created() { initialized(); }
/// Bones and controller are looked up on first use, which may come before its own creation callback, or on a template.
animatorState& animator::initialized() const {
    if (!std::exchange(state_->isInitialized, true)) {
        state_->findBones();
        state_->useController();
    }
    return *state_;
}
void animator::switchedOn() { animation().animators.enter(*this); }
void animator::switchedOff() { animation().animators.leave(*this); }
void animator::findBones() { initialized().findBones(); }
void animator::setController(ref<animatorController> c) {
    if (state_->isInitialized) state_->leaveStates();
    controller.change(c);
    if (state_->isInitialized) state_->useController();
}
void animator::restart() {
    initialized().leaveStates();
    state_->useController();
}
void animator::advance(float seconds) { initialized().update(std::max(seconds, 0.f), true); }

// Parameters

static const float* find(const animatorState& s, int id) {
    const int p = s.machine ? s.machine->findParameter(id) : -1;
    return p < 0 ? nullptr : &s.parameters[p];
}
void animator::setFloat(animatorName n, float v) {
    const int p = initialized().machine ? initialized().machine->findParameter(n.id) : -1;
    if (p < 0 || initialized().parameters[p] == v || !std::isfinite(v)) return;
    initialized().parameters[p] = v;
    initialized().isDirty = true;
}
void animator::setFloat(animatorName n, float target, float dampingTime, float deltaTime) {
    const float* p = find(initialized(), n.id);
    if (!p || *p == target || !std::isfinite(target)) return;
    const float next = dampingTime > 0 ? lerp(*p, target, 1 - std::exp(-std::max(deltaTime, 0.f) * 2.3f / dampingTime)) : target;  // nine tenths of the way in that time
    setFloat(n, std::fabs(target - next) < 1e-4f ? target : next);
}
void animator::setInteger(animatorName n, int v) { setFloat(n, static_cast<float>(v)); }
void animator::setBool(animatorName n, bool v) { setFloat(n, v); }
void animator::setTrigger(int id) { setFloat(id, 1); }
void animator::resetTrigger(int id) { setFloat(id, 0); }
float animator::getFloat(animatorName n) const { const float* p = find(initialized(), n.id); return p ? *p : 0; }
int animator::getInteger(animatorName n) const { return toInt(getFloat(n)); }
bool animator::getBool(animatorName n) const { return getFloat(n) != 0; }
std::vector<float> animator::values() const {
    const auto& s = initialized();
    std::vector<float> all;
    if (s.machine) for (const int p : s.machine->dataOrder) all.push_back(s.parameters[p]);
    return all;
}
void animator::setValues(const std::vector<float>& all) {
    const auto* m = initialized().machine;
    for (std::size_t i = 0; m && i < std::min(all.size(), m->dataOrder.size()); ++i) setFloat(m->parameters[m->dataOrder[i]].id, all[i]);
}

// States

void animator::crossFade(animatorName state, float seconds, int layer, float normalizedTime) {
    const auto& s = initialized();
    for (int l = 0; l < layerCount(); ++l) {
        const int to = layer < 0 || layer == l ? stateMachine::findState(s.machine->layers[l], state.id) : -1;
        if (to >= 0) return initialized().enter(l, to, seconds, normalizedTime);
    }
}
static const animatorState::layer* layerOf(const animatorState& s, int l) {
    return l >= 0 && l < static_cast<int>(s.layers.size()) && s.layers[l].count ? &s.layers[l] : nullptr;
}
int animator::currentState(int l) const {
    const auto* run = layerOf(initialized(), l);
    return run ? initialized().machine->layers[l].states[run->playingStates[run->count - 1].state].id : 0;
}
bool animator::isInState(animatorName state, int l) const {
    const auto* run = layerOf(initialized(), l);
    return run && initialized().machine->layers[l].states[run->current].id == state.id;
}
float animator::normalizedTime(int l) const {
    const auto* run = layerOf(initialized(), l);
    if (!run) return 0;
    for (int i = 0; i < run->count; ++i) if (run->playingStates[i].state == run->current) return static_cast<float>(run->playingStates[i].time);
    return static_cast<float>(run->playingStates[0].time);
}
bool animator::isInTransition(int l) const { const auto* run = layerOf(initialized(), l); return run && run->fadeTime > 0; }
int animator::layerCount() const { return static_cast<int>(initialized().layers.size()); }
int animator::layerIndex(const std::string& name) const {
    for (int l = 0; l < layerCount(); ++l) if (*initialized().machine->layers[l].name == name) return l;
    return -1;
}
void animator::setLayerWeight(int l, float weight) { if (layerOf(initialized(), l)) initialized().layers[l].weight = weightFrom(weight); }

// Bones, root motion

ref<transform> animator::bone(bodyBone b) const { return index(b) >= 0 && index(b) < bodyBoneCount ? initialized().bones[index(b)] : ref<transform>(); }
const rootMotionInfo& animator::motion() const { return initialized().motion; }
void animator::matchTarget(const targetMatch& wanted) {
    if (initialized().match.on || initialized().layers.empty() || isInTransition(0)) return;
    if (!isValidPosition(wanted.position) || !isFinite(wanted.turn)) return;
    auto& p = initialized().layers[0].newest();
    const double round = std::floor(p.time);
    if (wanted.to > p.time - round) initialized().match = {true, wanted, p.state, round};
}
bool animator::isMatchingTarget() const { return initialized().match.on; }
void animator::stopMatchingTarget() { initialized().match.on = false; }

// Inverse kinematics

static transform* endOf(const animatorState& s, ikGoal g) { return s.bones[limbStart[clamp(static_cast<int>(g), 0, 3)] + 2].get(); }
static animatorState::goal& goalOf(animatorState& s, ikGoal g) { return s.goals[clamp(static_cast<int>(g), 0, 3)]; }

vector3 animator::ikPosition(ikGoal g) const {
    const auto& set = goalOf(initialized(), g);
    const transform* bone = endOf(initialized(), g);
    return set.hasPosition ? set.position : bone ? bone->position() : object().transform.position();
}
rotation animator::ikRotation(ikGoal g) const {
    const auto& set = goalOf(initialized(), g);
    const transform* bone = endOf(initialized(), g);
    return set.hasRotation ? set.turn : bone ? bone->rotation() : object().transform.rotation();
}
void animator::setIkPosition(ikGoal g, vector3 p) {
    if (!isValidPosition(p)) return;
    auto& goal = goalOf(initialized(), g);
    goal.position = p, goal.hasPosition = true;
}
void animator::setIkRotation(ikGoal g, rotation r) {
    if (!isFinite(r)) return;
    auto& goal = goalOf(initialized(), g);
    goal.turn = normalized(r), goal.hasRotation = true;
}
void animator::setIkPositionWeight(ikGoal g, float w) { goalOf(initialized(), g).positionWeight = weightFrom(w); }
void animator::setIkRotationWeight(ikGoal g, float w) { goalOf(initialized(), g).rotationWeight = weightFrom(w); }
void animator::setIkGoal(ikGoal g, vector3 p, rotation r, float w) {
    setIkPosition(g, p);
    setIkRotation(g, r);
    setIkPositionWeight(g, w);
    setIkRotationWeight(g, w);
}
void animator::setIkHint(ikHint h, vector3 p, float w) { if (isValidPosition(p)) initialized().hints[clamp(static_cast<int>(h), 0, 3)] = {p, weightFrom(w)}; }
void animator::setLookAtPosition(vector3 p) { if (isValidPosition(p)) initialized().look.position = p, initialized().look.hasPosition = true; }
void animator::setLookAtWeight(float weight, float body, float head, float, float clamp) {
    auto& look = initialized().look;
    look.weight = weightFrom(weight), look.body = weightFrom(body), look.head = weightFrom(head), look.clamp = weightFrom(clamp);
}
