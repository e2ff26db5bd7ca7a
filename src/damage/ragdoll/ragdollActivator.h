#pragma once
#include "blocks/timestamp.h"
#include "damage/ragdoll/ragdollActivatorSettings.h"

class checkpointSystem;
struct rayHit;

/// How a character dies and falls: its body goes limp, or plays a clip; what is only knocked over gets up again. One of
/// the states up, down, dead, rising and waiting for control holds, and only `setState` changes it; `playerState`, `currentState` and
/// `enableBehaviour` say which. Whoever is not up has no control.
class ragdollActivator : public component, public ragdollActivatorSettings {
public:
    struct bodyPart {
        std::string name;
        ref<::transform> transform;
        vector3 storedPosition;  ///< Of the limp pose, as the body begins to rise.
        rotation storedRotation;
    };
    enum class ragdollState { animated, ragdolled, blendToAnim };
    enum class healthState { alive, dead, fallen };

    ragdollState currentState = ragdollState::animated;
    healthState playerState = healthState::alive;
    bool onGround = false, canMove = true;
    float deadMenuTimer = 0;  ///< Until the death menu; while down, until it gets up.
    vector3 damagePos, damageDirection, playerVelocity;
    std::vector<shared<bodyPart>> bodyParts;
    std::vector<ref<collider>> colliderBodyParts;
    std::vector<ref<rigidBody>> rigidbodyBodyParts;  ///< In the same order.
    bool sedateActive = false;
    bool checkGetUpPaused = false;
    ref<checkpointSystem> checkpointManager;  ///< To which a player comes back.

    // Falling and dying
    void die(vector3 pos);  ///< Only health says so, after `deathDirection`.

    void deathDirection(vector3 dir) { damageDirection = dir; }

    void damageToFall();
    void pushCharacter(vector3 direction);
    void pushFullCharacter(vector3 direction);
    void pushCharacterWithoutForce();
    void pushCharacterWithoutForceXAmountOfTime(float newValue);
    void pushCharacterWithoutForceAfterDeath();
    void throwUp(float speed);  ///< He tumbles, dead or alive, and whichever way is up for him.
    void pushHipsRigidobdy(vector3 direction);
    void pushCharacterOnLastVelocity(float speedMultiplier);
    void sedateCharacter(float sedateDelay, bool sedateUntilReceiveDamage, float sedateDuration);
    void stopSedateStateRoutine();
    void setImpactReceivedInfo(vector3 impactVelocity, ref<collider> impactCollider);

    // And back
    void getUp();
    void quickGetUp();            ///< All at once: out of a pool, to a checkpoint.
    void setcheckToGetUpState();  ///< The death menu's "go on".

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

    const std::vector<shared<bodyPart>>& getBodyPartsList() const { return bodyParts; }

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

private:
    void created() override;
    void step() override;
    void frame() override;
    void lateFrame() override;
    void beforeDrawing() override;
    void switchedOff() override;

    // States and control
    void setState(healthState, ragdollState, bool awaitsControl = false);

    bool hasControl() const { return canMove; }

    bool tryLoseControl(healthState);
    void restoreControl();
    void resetGetUpAnimations();
    void resetManagersAfterFall();
    void restoreTag();
    void setManagersDownState(bool state);
    void setFootstepsAndMeleeState(bool state);
    void checkDrawWeaponsWhenResurrect();
    bool isFirstPerson() const;

    // The limp body
    void setTransitionToRagdoll();
    void followHips();
    void unpinHips();
    void prepareLimbVelocities();
    vector3 initialLimbVelocity(const rigidBody& limb) const;
    void setBoneAnimated(std::size_t bone, bool state);
    float hipsSpeed() const;
    bool isOwnCollider(const ref<collider>&) const;
    vector3 upDirection() const;
    rotation uprightRotation(rotation) const;

    // Lying, and back up
    void updateDead();
    void updateFallen();
    bool isInWater() const;
    void updateAwaitingControl();
    void setTransitionToAnimation();
    void placeRisingBody();
    void blendBones(float ragdollWeight);
    void setPlayerToRegularState();
    vector3 findStandPosition(vector3 hips);
    bool isCarried() const;
    void dropFromCarrier();
    bool canStandAt(vector3 feet) const;
    void placeCharacter(vector3, rotation);

    routine sedate(float delay, bool untilReceiveDamage, float duration);
    routineSlot sedateRoutine;
    float currentSedateDuration = 0;
    bool sedateUntilReceiveDamageState = false;
    timestamp lastTimeSedated;

    // The eyes of who dies in first person
    void dropOrPickCamera(bool isDropped);
    routine moveCamera(vector3 from, vector3 to);
    routineSlot dropOrPickCameraMovement;
    vector3 originalFirtPersonPivotPosition, localCameraPosition;
    bool dropCamera = false;

    ref<transform> mainTransform, ragdollExternalParent;
    ref<rigidBody> closestPart;
    vector3 platformVelocity;  // of what took him along: his own counts from there
    std::string originalTag;   // while dead
    int getUpFromBellyAnimatorID = 0, getUpFromBackAnimatorID = 0, deathAnimatorID = 0, actionIDAnimatorID = 0;
    bool ragdollAdded = false, enableBehaviour = false, previouslyRagdolled = false, carryinWeaponsPreviously = false;
    bool pushAllBodyParts = false;  // in the next fall
    bool usedCustomGetUpTimeActive = false, waitsForDeathMenu = false, ignoresGetUp = false;
    float customGetUpTime = 0;
    vector3 damageVelocity;
    timestamp ragdollingEndTime, lastTimeStateEnabled, lastTimeRagdolled, lastTimeNotCarried, lastTimeDeadActive, lastTimeDamageOnImpact;
    vector3 ragdolledHipPosition, ragdolledHeadPosition, ragdolledFeetPosition;

    vector3 bellyDirection = vector3::forward;  // in the axes of the hips

    struct {
        vector3 position;
        rotation orientation;
        vector3 scale;
    } figureLocalPose;  // of the animated body, below what it hangs on

    struct boneSettings {
        int layer;
        std::string tag;
        bool useGravity;
    };

    std::vector<boneSettings> savedBoneSettings;  // while limp
    ref<transform> standSurface;
    vector3 standPosition;
};
