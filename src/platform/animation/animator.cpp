#include "platform/animation/animator.h"
#include "platform/animation/animatorController.h"
#include "platform/scene/scene.h"

struct animatorState {
    std::unordered_map<int, float> parameters;
    rootMotionInfo motion;
};

animator::animator() : state_(std::make_unique<animatorState>()) {}
animator::~animator() = default;
void animator::created() {}
void animator::switchedOn() {}
void animator::becameVisible() {}
void animator::becameHidden() {}
void animator::setController(ref<animatorController> c) { controller.change(c); }

void animator::setFloat(animatorName n, float v) { state_->parameters[n.id] = v; }
void animator::setFloat(animatorName n, float target, float damping, float delta) { setFloat(n, lerp(getFloat(n), target, damping > 0 ? delta / damping : 1)); }
void animator::setInteger(animatorName n, int v) { setFloat(n, static_cast<float>(v)); }
void animator::setBool(animatorName n, bool v) { setFloat(n, v); }
void animator::setTrigger(int id) { setFloat(id, 1); }
void animator::resetTrigger(int id) { setFloat(id, 0); }
float animator::getFloat(animatorName n) const { const auto i = state_->parameters.find(n.id); return i == state_->parameters.end() ? 0 : i->second; }
int animator::getInteger(animatorName n) const { return toInt(getFloat(n)); }
bool animator::getBool(animatorName n) const { return getFloat(n) != 0; }
bool animator::hasParameter(animatorName n) const { return state_->parameters.contains(n.id); }

void animator::crossFade(animatorName, float, int, float) {}
bool animator::isInState(animatorName, int) const { return false; }
int animator::currentState(int) const { return 0; }
float animator::normalizedTime(int) const { return 0; }
bool animator::isInTransition(int) const { return false; }
int animator::layerCount() const { return 1; }
int animator::layerIndex(const std::string&) const { return -1; }
float animator::layerWeight(int) const { return 1; }
void animator::setLayerWeight(int, float) {}
void animator::advance(float) {}
void animator::restart() { state_->parameters.clear(); }
ref<transform> animator::bone(bodyBone) const { return {}; }
const rootMotionInfo& animator::motion() const { return state_->motion; }
void animator::matchTarget(const targetMatch&) {}
bool animator::isMatchingTarget() const { return false; }
void animator::stopMatchingTarget() {}

vector3 animator::ikPosition(ikGoal) const { return {}; }
rotation animator::ikRotation(ikGoal) const { return {}; }
void animator::setIkPosition(ikGoal, vector3) {}
void animator::setIkRotation(ikGoal, rotation) {}
void animator::setIkPositionWeight(ikGoal, float) {}
void animator::setIkRotationWeight(ikGoal, float) {}
void animator::setIkGoal(ikGoal, vector3, rotation, float) {}
void animator::setIkHint(ikHint, vector3, float) {}
void animator::setLookAtPosition(vector3) {}
void animator::setLookAtWeight(float, float, float, float, float) {}
