#pragma once
#include "platform/animation/animator.h"
#include "platform/physics/forceMode.h"
#include "platform/scene/component.h"

class BezierSpline;
class soundClip;

/// Where an elbow is pulled while its hand holds a weapon.
struct IKWeaponsPositionElbow {
    std::string Name;
    ikHint elbow = ikHint::leftElbow;
    ref<transform> position;
    float elbowIKWeight = 0, targetValue = 0;
    ref<transform> elbowOriginalPosition;  ///< The parent that `position` comes back to.
};

/// One hand on a weapon. The rig says how strongly it should hold (`targetValue`) and what it follows; only the body's IK
/// moves the weight there.
struct IKWeaponsPosition {
    std::string Name;
    ref<transform> handTransform;  ///< The bone.
    ikGoal limb = ikGoal::leftHand;
    ref<transform> position;  ///< The grip.
    float HandIKWeight = 0, targetValue = 0;
    float handMovementSpeed = 2;            ///< Metres a second, on its way to the weapon.
    ref<transform> waypointFollower;        ///< Carries the hand on its way, and at rest.
    std::vector<ref<transform>> wayPoints;  ///< From the body to the grip.
    bool handInPositionToAim = false;       ///< It has the weapon.
    ref<transform> transformFollowByHand;   ///< The follower on the way and at rest, the grip while it holds.
    bool usedToDrawWeapon = false;          ///< It fetches the weapon.
    IKWeaponsPositionElbow elbowInfo;
    routineSlot handMovementRoutine;
    bool handUsedInWeapon = true;
    bool ignoreIKWeight = false;  ///< It may let go, but not take hold.
    bool useGrabbingHandID = false;
    int grabbingHandID = 1;  ///< How its fingers close.

    bool isRight() const { return limb == ikGoal::rightHand; }

    void followGrip();         ///< At once, with full weight.
    void stopFollowingGrip();  ///< It stays where it is, without the grip.
};

/// How far a weapon turns about its point with the aim, upward and downward.
struct weaponRotationPointInfo {
    float rotationUpPointAmountMultiplier = 1.5f, rotationDownPointAmountMultiplier = 1.5f;  ///< Divisors of the angle.
    float rotationPointSpeed = 20;
    bool useRotationUpClamp = true;
    float rotationUpClampAmount = 50;
    bool useRotationDownClamp = true;
    float rotationDownClamp = 31;
};

/// The places of a weapon that is held in one way. All are siblings of the weapon, which takes their local pose.
struct weaponPoses {
    ref<transform> aimPosition, walkPosition, keepPosition, crouchPosition;  ///< Aimed, carried, on the holster, carried in a crouch.
    ref<transform> aimRecoilPosition, walkRecoilPosition, crouchRecoilPosition;
    ref<transform> surfaceCollisionPosition, lowerWeaponPosition;  ///< Lowered before a wall, or before friends.
    ref<transform> surfaceCollisionRayPosition;
    float collisionRayDistance = 0.54f;
    ref<transform> runPosition, jumpStartPosition, jumpEndPosition;

    // Out of the holster and back
    std::vector<ref<transform>> keepPath;  ///< From the holster to where it is carried.
    bool useBezierCurve = false;           ///< Along the curve instead.
    ref<BezierSpline> spline;
    float bezierDuration = 0.5f, lookDirectionSpeed = 11;
    bool useQuickDrawKeepWeapon = false;  ///< Straight into the hand.

    std::vector<shared<IKWeaponsPosition>> handsInfo;
    bool handsInPosition = false;  ///< Both have it; the body's IK says so.

    // It rides in the hand that drew it until it is aimed
    bool deactivateIKIfNotAiming = false;
    std::vector<ref<transform>> deactivateIKDrawPath;
    ref<transform> weaponPositionInHandForDeactivateIK;
    bool placeWeaponOnWalkPositionBeforeDeactivateIK = true;

    // Reloading in first person
    bool useReloadMovement = false;
    ref<BezierSpline> reloadSpline;
    float reloadDuration = 1, reloadLookDirectionSpeed = 11;

    ref<transform> meleeAttackPosition;         ///< The end of a blow, in first person.
    ref<transform> meleeAttackRaycastPosition;  ///< A blow in third person looks from there for what it hits.
    /// Held up while its attachments are changed, and who looks at it then.
    ref<transform> editAttachmentPosition, attachmentCameraPosition;
};

/// A weapon held in one hand.
struct dualWeaponInfo : weaponPoses {
    ref<sceneObject> firstPersonHandMesh;
    bool placeWeaponOnKeepPositionSideBeforeDraw = false;
};

/// A weapon in one of the two views. Speeds count for the poses of one hand, too: a rate a second, but metres a second on a draw.
struct IKWeaponInfo : weaponPoses {
    ref<sceneObject> weapon;
    float drawWeaponMovementSpeed = 2, aimMovementSpeed = 0;
    bool checkSurfaceCollision = false;  ///< It is lowered before a wall.
    float collisionMovementSpeed = 10;
    bool hideCursorOnCollision = false;

    bool useRunPosition = false;
    float runMovementSpeed = 10;
    bool hideCursorOnRun = false;
    bool useNewFovOnRun = false;
    float changeFovSpeed = 0, newFovOnRun = 0;
    bool useJumpPositions = false;
    float jumpStartMovementSpeed = 3, jumpEndtMovementSpeed = 3, resetJumpMovementSped = 3;
    float delayAtJumpEnd = 0.4f;
    bool useCrouchPosition = false;
    float crouchMovementSpeed = 5;
    bool useSwayInfo = true, useRunSwayInfo = false;

    bool useSightPosition = false;
    ref<transform> sightPosition, sightRecoilPosition;

    // What it does to who carries it
    bool canRunWhileCarrying = true, canRunWhileAiming = true;
    bool useNewCarrySpeed = false, useNewAimSpeed = false;
    float newCarrySpeed = 0, newAimSpeed = 0;

    // A blow with it
    bool useMeleeAttack = false;
    bool useActionSystemForMeleeAttack = false;  ///< In third person it is an act of the whole body.
    std::string meleeAttackActionName;
    float meleeAttackStartMovementSpeed = 0, meleeAttackEndMovementSpeed = 0, meleeAttackEndDelay = 0;  ///< Rates a second; seconds.
    bool useCapsuleRaycast = false;  ///< It finds what is near, not only what is right ahead.
    float meleeAttackRaycastDistance = 0, meleeAttackRaycastRadius = 0;
    float meleeAttackDamageAmount = 0;
    bool meleeAttackIgnoreShield = false;
    bool canActivateReactionSystemTemporally = false;
    int damageReactionID = -1, damageTypeID = -1;
    bool applyMeleeAtackForce = false, meleeAttackApplyForceToVehicles = false;
    float meleeAttackForceAmount = 0, meleAttackForceToVehicles = 0;  ///< For each kilogram.
    forceMode meleeAttackForceMode = forceMode::force;
    bool useMeleeAttackSound = false;
    ref<soundClip> meleeAttackSurfaceSound, meleeAttackAirSound;
    bool useMeleeAttackParticles = false;
    ref<sceneObject> meleeAttackParticles;
    bool useMeleeAttackShakeInfo = false;  ///< It shakes the view.

    // While its attachments are changed the free hand gets out of the way
    bool hasAttachments = false;
    ref<sceneObject> leftHandMesh, extraLeftHandMesh;
    ref<transform> leftHandEditPosition, leftHandParent, extraLeftHandMeshParent;
    float editAttachmentMovementSpeed = 2, editAttachmentHandSpeed = 6;  ///< Metres a second.
    bool usingSecondPositionForHand = false;                             ///< It rests on an attachment: a grip before the magazine.
    ref<transform> secondPositionForHand;

    bool weaponHasRecoil = true;
    float recoilSpeed = 5, endRecoilSpeed = 4;
    bool useExtraRandomRecoil = false, useExtraRandomRecoilPosition = true, useExtraRandomRecoilRotation = true;
    onlyWith(useExtraRandomRecoil) vector3 extraRandomRecoilPosition, extraRandomRecoilRotation;

    bool useWeaponRotationPoint = false;  ///< It turns about a point with the aim.
    ref<transform> weaponRotationPoint, weaponRotationPointHolder, weaponRotationPointHeadLookTarget;
    weaponRotationPointInfo rotationPointInfo;
    ref<transform> weaponPivotPoint;  ///< Turned by the manager on the run.

    // In one hand
    bool dualWeaponActive = false, usedOnRightHand = false, canBeUsedAsDualWeapon = false, usingWeaponAsOneHandWield = false;
    dualWeaponInfo rightHandDualWeaopnInfo, leftHandDualWeaponInfo;
    float changeOneOrTwoHandWieldSpeed = 5;

    bool useCustomThirdPersonAimActive = false;  ///< The camera has states of its own for it.
    std::string customDefaultThirdPersonAimRightStateName, customDefaultThirdPersonAimLeftStateName;
};
