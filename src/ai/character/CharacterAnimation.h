#pragma once
#include "ai/character/characterInterfaces.h"
#include "platform/scene/asset.h"

class animationClip;
class navigationAgent;
struct rootMotionInfo;

namespace PlixVorhalAI {

struct ClipConfig {
    ref<animationClip> clip;
    float animSpeed = 1;
    bool mirror = false;

    ClipConfig() = default;

    ClipConfig(const ref<animationClip>& playedClip, float speed = 1, bool mirrored = false)
        : clip(playedClip),
          animSpeed(speed),
          mirror(mirrored) {}

    shared<ClipConfig> Copy() const { return std::make_shared<ClipConfig>(*this); }

    operator const ref<animationClip>&() const { return clip; }
};

using sharedClipConfig = shared<ClipConfig>;

/// The clips that a controller needs to move somebody. Tools make controllers from them; the game only counts and copies.
struct MovementAnimations {
    sharedClipConfig idleAnimation, walkingAnimation, runningAnimation, walkingRightAnimation, walkingLeftAnimation, walkingBackAnimation,
            turningRightAnimation, turningLeftAnimation;

    std::array<sharedClipConfig, 8> GetAllAnimations() const;
    void AssignAnimations(const std::array<sharedClipConfig, 8>&);
    MovementAnimations Copy() const;                              ///< With clips of its own; one that is missing becomes an empty one.
    std::vector<sharedClipConfig> GetMovementAnimations() const;  ///< A missing side is the other one, mirrored.
    std::vector<sharedClipConfig> GetRotatingAnimations() const;
};

struct SingleAnimations {
    std::vector<sharedClipConfig> attackingAnimations, dyingAnimations, randomIdleAnimations, customAnimations;

    SingleAnimations Copy() const;
    std::vector<sharedClipConfig> GetAllAnimations() const;
};

/// Getting and setting both copy.
class ICharacterAnimationContainer {
public:
    virtual ~ICharacterAnimationContainer() = default;
    virtual PlixVorhalAI::MovementAnimations MovementAnimations() const = 0;
    virtual void MovementAnimations(const PlixVorhalAI::MovementAnimations&) = 0;
    virtual PlixVorhalAI::MovementAnimations CombatMovementAnimations() const = 0;
    virtual void CombatMovementAnimations(const PlixVorhalAI::MovementAnimations&) = 0;
    virtual PlixVorhalAI::SingleAnimations SingleAnimations() const = 0;
    virtual void SingleAnimations(const PlixVorhalAI::SingleAnimations&) = 0;
};

class AnimationsPreset : public asset, public ICharacterAnimationContainer {
public:
    PlixVorhalAI::MovementAnimations movementAnimations, combatMovementAnimations;
    PlixVorhalAI::SingleAnimations singleAnimations;

    PlixVorhalAI::MovementAnimations MovementAnimations() const override { return movementAnimations.Copy(); }

    void MovementAnimations(const PlixVorhalAI::MovementAnimations& value) override { movementAnimations = value.Copy(); }

    PlixVorhalAI::MovementAnimations CombatMovementAnimations() const override { return combatMovementAnimations.Copy(); }

    void CombatMovementAnimations(const PlixVorhalAI::MovementAnimations& value) override { combatMovementAnimations = value.Copy(); }

    PlixVorhalAI::SingleAnimations SingleAnimations() const override { return singleAnimations.Copy(); }

    void SingleAnimations(const PlixVorhalAI::SingleAnimations& value) override { singleAnimations = value.Copy(); }
};

/// Shows how a character moves: tells his animator "x", "y", "State", "moving", "rotating" and "rotation", and fires
/// "attacking0", "dying0" and so on, one for each such clip of his.
class CharacterAnimation : public component, public ICharacterAnimation, public ICharacterAnimationContainer {
public:
    PlixVorhalAI::MovementAnimations movementAnimations, combatMovementAnimations;
    PlixVorhalAI::SingleAnimations singleAnimations;
    float velocityMul = 1;
    float velocityDeltaSpeed = 3;              ///< How quickly the shown velocity follows, a second.
    bool useRootMotion = false;                ///< The clips move him.
    bool autoUpdateAnimatorController = true;  ///< For tools.

    PlixVorhalAI::MovementAnimations MovementAnimations() const override { return movementAnimations.Copy(); }

    void MovementAnimations(const PlixVorhalAI::MovementAnimations& value) override { movementAnimations = value.Copy(); }

    PlixVorhalAI::MovementAnimations CombatMovementAnimations() const override { return combatMovementAnimations.Copy(); }

    void CombatMovementAnimations(const PlixVorhalAI::MovementAnimations& value) override { combatMovementAnimations = value.Copy(); }

    PlixVorhalAI::SingleAnimations SingleAnimations() const override { return singleAnimations.Copy(); }

    void SingleAnimations(const PlixVorhalAI::SingleAnimations& value) override { singleAnimations = value.Copy(); }

    bool UseRootMotion() const override { return useRootMotion; }

    ref<::animator> Animator() const override;
    void Animator(ref<::animator>);
    void Moving(bool) override;
    void Rotating(bool) override;
    void RotatingSpeed(float) override;
    void SetState(int state) override;
    void PlayAttackAnim() override;
    void PlayDeathAnimation() override;
    void stopEvents();  ///< Clips call nothing any more.

    vector2 Velocity() const { return velocity; }  ///< To the right and forward, as it is shown.

protected:
    virtual void FindReferences();
    void created() override;
    void start() override;
    void switchedOn() override;
    void switchedOff() override;

private:
    void SetAnimVelocitiesFromAgentVelocity(float);
    void RootMotionAnimationLogic(float);
    ref<IMovement> movement;
    vector2 velocity;
    vector3 movementVelocity;
    ref<::animator> animator;
    std::vector<int> attackAnimations;
};

/// To build upon, for bodies that are moved in another way.
class CustomCharacterAnimation : public component, public ICharacterAnimation {
public:
    bool useRootMotion = false, moving = false, rotating = false;
    ref<::animator> animator;
    float rotatingSpeed = 0;

    bool UseRootMotion() const override { return useRootMotion; }

    ref<::animator> Animator() const override;

    void Moving(bool value) override { moving = value; }

    void Rotating(bool value) override { rotating = value; }

    void RotatingSpeed(float value) override { rotatingSpeed = value; }

    void SetState(int) override;  ///< These three are to be written; they throw.
    void PlayAttackAnim() override;
    void PlayDeathAnimation() override;
};

/// Clips move the body over the ground; how high that is, his agent knows.
class NavAgentRootMotionHandler : public component, public IMovementRootMotionHandler {
public:
    ref<navigationAgent> navMeshAgent;
    ref<::animator> animator;

protected:
    void start() override;
    void rootMotion(const rootMotionInfo&) override;
};

}
