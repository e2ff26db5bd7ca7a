#include "ai/character/CharacterAnimation.h"
#include "ai/support/loadBalancing/LB.h"
#include "platform/animation/animator.h"
#include "platform/navigation/navigationAgent.h"

namespace PlixVorhalAI {

using namespace PlixModules::PlixLoadBalancer;

// Lists of clips

static sharedClipConfig copyOf(const sharedClipConfig& c) { return c ? c->Copy() : std::make_shared<ClipConfig>(); }

static std::vector<sharedClipConfig> copyOf(const std::vector<sharedClipConfig>& list) {
    std::vector<sharedClipConfig> all;
    for (const auto& c : list) all.push_back(copyOf(c));
    return all;
}

static bool isSet(const sharedClipConfig& c) { return c && c->clip; }

/// This side, or the other one mirrored.
static sharedClipConfig orMirrored(const sharedClipConfig& clip, const sharedClipConfig& other) {
    return isSet(clip) || !isSet(other) ? clip
                                        : sharedClipConfig(std::make_shared<ClipConfig>(other->clip, other->animSpeed, !other->mirror));
}

std::array<sharedClipConfig, 8> MovementAnimations::GetAllAnimations() const {
    return {idleAnimation, walkingAnimation, runningAnimation, walkingRightAnimation, walkingLeftAnimation, walkingBackAnimation,
            turningRightAnimation, turningLeftAnimation};
}

void MovementAnimations::AssignAnimations(const std::array<sharedClipConfig, 8>& all) {
    idleAnimation = all[0], walkingAnimation = all[1], runningAnimation = all[2], walkingRightAnimation = all[3];
    walkingLeftAnimation = all[4], walkingBackAnimation = all[5], turningRightAnimation = all[6], turningLeftAnimation = all[7];
}

MovementAnimations MovementAnimations::Copy() const {
    auto all = GetAllAnimations();
    for (auto& c : all) c = copyOf(c);
    MovementAnimations copy;
    copy.AssignAnimations(all);
    return copy;
}

std::vector<sharedClipConfig> MovementAnimations::GetMovementAnimations() const {
    return {idleAnimation, walkingAnimation, walkingBackAnimation, orMirrored(walkingRightAnimation, walkingLeftAnimation),
            orMirrored(walkingLeftAnimation, walkingRightAnimation), runningAnimation};
}

std::vector<sharedClipConfig> MovementAnimations::GetRotatingAnimations() const {
    return {orMirrored(turningLeftAnimation, turningRightAnimation), idleAnimation,
            orMirrored(turningRightAnimation, turningLeftAnimation)};
}

SingleAnimations SingleAnimations::Copy() const {
    return {copyOf(attackingAnimations), copyOf(dyingAnimations), copyOf(randomIdleAnimations), copyOf(customAnimations)};
}

std::vector<sharedClipConfig> SingleAnimations::GetAllAnimations() const {
    std::vector<sharedClipConfig> all;
    for (const auto* const list : {&attackingAnimations, &dyingAnimations, &randomIdleAnimations, &customAnimations})
        all.insert(all.end(), list->begin(), list->end());
    return all;
}

// What his animator hears

static constexpr int yId = animatorId("y"), xId = animatorId("x"), stateId = animatorId("State");
static constexpr int rotatingId = animatorId("rotating"), rotatingSpeedId = animatorId("rotation"), movingId = animatorId("moving");

ref<::animator> CharacterAnimation::Animator() const { return animator; }

void CharacterAnimation::Animator(ref<::animator> value) { animator = value; }

void CharacterAnimation::SetState(int state) {
    if (animator) animator->setInteger(stateId, state);
}

void CharacterAnimation::Rotating(bool value) {
    if (animator) animator->setBool(rotatingId, value);
}

void CharacterAnimation::RotatingSpeed(float value) {
    if (animator) animator->setFloat(rotatingSpeedId, value);
}

void CharacterAnimation::Moving(bool value) {
    if (animator) animator->setBool(movingId, value);
}

void CharacterAnimation::PlayAttackAnim() {
    if (animator && !attackAnimations.empty())
        animator->setTrigger(attackAnimations[static_cast<std::size_t>(randomIntBelow(0, static_cast<int>(attackAnimations.size())))]);
}

void CharacterAnimation::PlayDeathAnimation() {
    if (!animator || singleAnimations.dyingAnimations.empty()) return;
    animator->useRootMotion = true;
    animator->setTrigger("dying" + std::to_string(randomIntBelow(0, static_cast<int>(singleAnimations.dyingAnimations.size()))));
}

void CharacterAnimation::stopEvents() {
    if (animator) animator->sendsEvents = false;
}

void CharacterAnimation::FindReferences() {
    animator = object().getAbove<::animator>();
    movement = object().getAbove<IMovement>();
}

void CharacterAnimation::created() {
    FindReferences();
    for (std::size_t i = 0; i < singleAnimations.attackingAnimations.size(); ++i)
        attackAnimations.push_back(animatorId("attacking" + std::to_string(i)));
}

void CharacterAnimation::start() {
    if (animator) animator->useRootMotion = useRootMotion;
    if (movement) movement->UpdatePosition(!useRootMotion);
    if (const auto character = object().getAbove<ICharacter>()) character->OnKilled().bind(this, "stopEvents");
}

void CharacterAnimation::switchedOn() {
    if (useRootMotion) LB::Register(this, balancedCall::to<&CharacterAnimation::RootMotionAnimationLogic>(this));
    else LB::Register(this, balancedCall::to<&CharacterAnimation::SetAnimVelocitiesFromAgentVelocity>(this));
}

void CharacterAnimation::switchedOff() { LB::Unregister(this); }

void CharacterAnimation::SetAnimVelocitiesFromAgentVelocity(float) {
    if (!movement || !animator) return;
    movementVelocity = movement->Velocity();
    const transform& body = object().transform;
    const vector2 localVelocity{dot(movementVelocity, body.right()), dot(movementVelocity, body.forward())};
    velocity += (localVelocity - velocity) * clamp01(frameTime() * velocityDeltaSpeed);
    animator->setFloat(xId, velocityMul * velocity.x);
    animator->setFloat(yId, velocityMul * velocity.y);
}

void CharacterAnimation::RootMotionAnimationLogic(float deltaTime) {
    SetAnimVelocitiesFromAgentVelocity(deltaTime);
    if (movement) movement->Position(object().transform.position());
}

ref<::animator> CustomCharacterAnimation::Animator() const { return animator; }

static void throwNotImplemented(const component& c) {
    throw std::logic_error(std::string(c.type().name) + " does not say yet how it does that");
}

void CustomCharacterAnimation::SetState(int) { throwNotImplemented(*this); }

void CustomCharacterAnimation::PlayAttackAnim() { throwNotImplemented(*this); }

void CustomCharacterAnimation::PlayDeathAnimation() { throwNotImplemented(*this); }

void NavAgentRootMotionHandler::start() {
    if (!animator) animator = object().get<::animator>();
    navMeshAgent = object().get<navigationAgent>();
}

void NavAgentRootMotionHandler::rootMotion(const rootMotionInfo& motion) {
    const float height = navMeshAgent ? navMeshAgent->positionOnMesh().y : motion.rootPosition.y;
    object().transform.setPose({motion.rootPosition.x, height, motion.rootPosition.z}, motion.rootRotation);
}

}
