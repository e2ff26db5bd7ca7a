#pragma once
#include "damage/ragdoll/ragdollActivatorSettings.h"

/// How a character dies and falls: its body goes limp, or plays a clip; what is only knocked over gets up again. One of
/// the states up, down, dead, rising and waking holds, and only `setState` changes it; `playerState`, `currentState` and
/// `enableBehaviour` say which. Whoever is not up has no control.
class ragdollActivator : public component, public ragdollActivatorSettings {
public:
    struct bodyPart {
        std::string name;
        ref<::transform> transform;
        vector3 storedPosition;                ///< Of the limp pose, as the body begins to rise.
        rotation storedRotation;
    };
    enum class ragdollState { animated, ragdolled, blendToAnim };
    enum class healthState { alive, dead, fallen };

    ragdollState currentState = ragdollState::animated;
    healthState playerState = healthState::alive;
    bool onGround = false, canMove = true;
    float deadMenuTimer = 0;                   ///< Until the death menu; while down, until it gets up.
    vector3 damagePos, damageDirection, playerVelocity;
    std::vector<std::shared_ptr<bodyPart>> bodyParts;
    std::vector<ref<collider>> colliderBodyParts;
    std::vector<ref<rigidBody>> rigidbodyBodyParts;   ///< Those of the same places.
    bool sedateActive = false;
    bool checkGetUpPaused = false;

    // Falling and dying
    void die(vector3 pos);                     ///< Only health says so, after `deathDirection`.
    void deathDirection(vector3 dir) { damageDirection = dir; }
    void damageToFall();
    void pushCharacter(vector3 direction);
    void pushFullCharacter(vector3 direction);
    void pushCharacterWithoutForce();
    void pushCharacterWithoutForceXAmountOfTime(float newValue);
    void pushCharacterWithoutForceAfterDeath();
    void pushHipsRigidobdy(vector3 direction);
    void pushCharacterOnLastVelocity(float speedMultiplier);
    void sedateCharacter(float sedateDelay, bool sedateUntilReceiveDamage, float sedateDuration);
    void stopSedateStateRoutine();
    void setImpactReceivedInfo(vector3 impactVelocity, ref<collider> impactCollider);

    // And back
    void getUp();
    void quickGetUp();                         ///< All at once: out of a pool, to a checkpoint.
    void setcheckToGetUpState();               ///< The death menu's "go on".
    void checkLastCheckpoint() { setcheckToGetUpState(); }
    void setCheckGetUpPausedState(bool state);

    // The limp body
    void enableOrDisableRagdoll(bool value);
    void setKinematic(bool state);
    void enableOrDisableRagdollGravityState(bool state);
    void setVelocityToRagdollInDirection(vector3 forceDirection);
    void ignoreCollisionWithBodyColliderList(const std::vector<ref<collider>>& colliderList);
    void setRagdollOnExternalParent(ref<transform> newParent) { ragdollExternalParent = newParent; }
    bool isRagdollActive() const { return currentState == ragdollState::ragdolled; }
    std::vector<ref<collider>> getBodyColliderList() const { return colliderBodyParts; }
    std::vector<ref<rigidBody>> getBodyRigidbodyList() const { return rigidbodyBodyParts; }
    const std::vector<std::shared_ptr<bodyPart>>& getBodyPartsList() const { return bodyParts; }
    ref<transform> getRootMotion() const { return rootMotionTransform; }
    ref<rigidBody> getHipsRigidbody() const { return hipsRigidbody; }

    void setUsedByAIState(bool state) { usedByAI = state; }
    void setDeathAnimationID(int newValue) { deathAnimationID = newValue; }
    void setApplyForceOnRagdollActiveState(bool state) { applyForceOnRagdollActive = state; }
    void setOverrideNotUseGraviytOnRagdollActiveState(bool state) { overrideNotUseGraviytOnRagdollActive = state; }
    void setOverrideUseGraviytOnRagdollActiveState(bool state) { overrideUseGraviytOnRagdollActive = state; }
    void setDeathWithRagdollActiveState(bool state) { typeOfDeath = state ? deathType::ragdoll : deathType::deathAnimation; }
    void checkIfDisableRagdollActivatorComponent();

    // For whoever assembles a character
    void setCharacterBody(ref<sceneObject> newCharacterBody, ref<animator> currentAnimator);
    void setBodyColliderList();
    void setBodyRigidbodyList();
    void setBodyParts();
    void updateComponent() {}

private:
    ref<transform> ragdollExternalParent;
};
