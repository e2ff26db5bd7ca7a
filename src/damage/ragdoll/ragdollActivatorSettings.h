#pragma once
#include "platform/physics/forceMode.h"
#include "platform/scene/component.h"

class animator;
class closeCombatSystem;
class collider;
class footStepManager;
class gravitySystem;
class health;
class IKSystem;
class otherPowers;
class playerCamera;
class playerController;
class playerInputManager;
class playerStatesManager;
class playerWeaponsManager;
class ragdollBuilder;
class rigidBody;
class soundClip;
class soundSource;

/// What designers set on a `ragdollActivator`.
struct ragdollActivatorSettings {
    enum class deathType { ragdoll, deathAnimation };
    deathType typeOfDeath = deathType::ragdoll;
    float timeToGetUp = 2;                   ///< Seconds that a fallen body lies still first.
    bool comesToInWater = false;             ///< As soon as it is in some: it swims, and doesn't wait on the ground below.
    bool checkPlayerOnGroundToGetUp = true;  ///< The death menu waits for the body to lie on ground.
    float ragdollToAnimatedBlendTime = 0.5f;
    float maxRagdollVelocity = 30;    ///< It falls no faster, metres a second.
    float maxVelocityToGetUp = 0.3f;  ///< Below this it lies still.
    float extraForceOnRagdoll = 1;    ///< Multiplies the push with which a hit throws it off.
    layerMask layer{1};               ///< Ground.
    float timeToShowMenu = 2;
    float getUpDelay = 2;  ///< From standing to being in control.
    bool usedByAI = false;
    event<> eventOnEnterRagdoll, eventOnExitRagdoll;
    event<> eventOnDeath;         ///< Time for the death menu.
    std::string tagForColliders;  ///< Of an NPC's bones while it lies.
    bool useDeathSound = true;
    ref<soundClip> deathSound;
    ref<soundSource> mainAudioSource;
    bool activateRagdollAfterDeath = false;  ///< A clip first, then limp.
    onlyWith(activateRagdollAfterDeath) float delayToActivateRagdollAfterDeath = 0;

    // Hits of the limp body against things
    bool ragdollCanReceiveDamageOnImpact = false;
    onlyWith(ragdollCanReceiveDamageOnImpact) float minTimeToReceiveDamageOnImpact = 0, minVelocityToReceiveDamageOnImpact = 0,
                                                    receiveDamageOnImpactMultiplier = 1, minTimToReceiveImpactDamageAgain = 0;

    float animatedToGetUpTransitionTime = 0.05f;
    std::string getUpFromBellyAnimatorName = "Get Up From Belly", getUpFromBackAnimatorName = "Get Up From Back",
                deathAnimatorName = "Dead", actionIDAnimatorName = "Action ID";
    int deathAnimationID = 1534;
    bool useGetUpFromBellyAfterDeathActive = false;
    bool applyForceOnRagdollActive = true;
    bool overrideNotUseGraviytOnRagdollActive = false, overrideUseGraviytOnRagdollActive = false;
    bool canMoveCharacterOnRagdollState = false;  ///< The player steers the limp body.
    onlyWith(canMoveCharacterOnRagdollState) float moveCharacterOnRagdollStateForceAmount = 0;
    forceMode moveCharacterOnRagdollStateForceMode = forceMode::force;

    ref<sceneObject> characterBody;      ///< The figure below the character.
    ref<transform> playerCOM;            ///< On which it hangs.
    ref<transform> rootMotionTransform;  ///< The hips.
    ref<rigidBody> hipsRigidbody;
    ref<sceneObject> skeleton;
    ref<transform> headTransform, leftFootTransform, rightFootTransform;
    ref<ragdollBuilder> mainRagdollBuilder;

    ref<playerWeaponsManager> weaponsManager;
    ref<transform> mainCameraTransform;
    ref<playerStatesManager> statesManager;
    ref<health> healthManager;
    ref<collider> mainCollider;
    ref<playerInputManager> playerInput;
    ref<animator> mainAnimator;
    ref<playerController> playerControllerManager;
    ref<playerCamera> cameraManager;
    ref<otherPowers> powersManager;
    ref<gravitySystem> gravityManager;
    ref<IKSystem> IKSystemManager;
    ref<rigidBody> mainRigidbody;
    ref<footStepManager> stepsManager;
    ref<closeCombatSystem> combatManager;
};
