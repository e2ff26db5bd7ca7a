#pragma once
#include "blocks/timestamp.h"
#include "character/ik/IKPassComponent.h"
#include "platform/animation/bodyBone.h"

class animator;
class otherPowers;
class playerController;
class playerWeaponsManager;
struct handInfo;
struct IKDrivingInformation;
struct IKWeaponInfo;
struct IKWeaponsPosition;
struct IKZiplineInfo;

/// Puts hands, feet, head and body of a character where weapons, powers, vehicles and ways of moving want them. It
/// stands beside the animator, whose IK pass asks nobody else: first the three parts (hands on surfaces, feet, head), then what
/// the character is busy with. Later steps overwrite the goals of earlier ones.
class IKSystem : public component {
public:
    enum class aimMode { hands, weapons };  ///< Powers aim with the arm.

    /// How much of him looks where he drives.
    struct IKSettings {
        float weight = 0, bodyWeight = 0, headWeight = 0, eyesWeight = 0, clampWeight = 0;
    };

    /// A limb that floats while its character does.
    struct IKBodyInfo {
        std::string Name;
        bool IKBodyPartEnabled = true;
        ref<transform> targetToFollow;  ///< Moves about its first place, below its parent.
        ikGoal IKGoal = ikGoal::leftFoot;
        bool isHand = false;     ///< Gives way while the hands are in use.
        bool useIKHint = false;  ///< Leads an elbow or a knee instead.
        ikHint IKHint = ikHint::leftKnee;
        bool bodyPartBusy = false;
        float currentIKWeight = 0, IKBodyWeigthTarget = 0, weightLerpSpeed = 3;
        vector3 newPosition;
        bool useSin = true;  ///< How it bobs; off: by the cosine.
        vector3 IKGoalPosition;
        rotation IKGoalRotation;
        float limbsMovementSpeed = 4;
        float limbMovementAmount = 0.07f;                                              ///< How far it bobs …
        float limbVerticalMovementSpeed = 1.2f, slowLimbVerticalMovementSpeed = 0.2f;  ///< … and how fast, without and with input.
        float currentLimbVerticalMovementSpeed = 0;
        vector2 minClampPosition{-0.2f, -0.2f}, maxClampPosition{0.2f, 0.2f};  ///< How far it trails, sideways and lengthways.
        vector3 originalPosition;
        float posTargetY = 0;
    };

    /// How a body floats in one mode: "Jetpack Mode".
    struct IKBodyInfoState {
        std::string Name;
        std::vector<shared<IKBodyInfo>> IKBodyInfoList;
        float IKBodyCOMRotationAmountX = 20, IKBodyComRotationAmountY = 20;  ///< It leans with the input, by so many degrees.
        float IKBodyCOMRotationSpeed = 2;
        bool increaseRotationAmountWhenHigherSpeed = false;
        float increasedIKBodyCOMRotationAmountX = 20, increasedIKBodyComRotationAmountY = 20, increasedIKBodyCOMRotationSpeed = 2;
        float busyBodyPartWeightLerpSpeed = 3;
        float delayForVerticalMovement = 1;  ///< Seconds before the limbs begin to bob.
        float verticalMovementTransitionSpeed = 5;
        float extraVerticalPositionAtStart = 0.5f, extraVerticalPositionAtStartMultiplier = 0.5f;  ///< The limbs fly up at first.
        bool currentlyActive = false;
        float currentIKBodyCOMRotationAmountX = 0, currentIKBodyCOMRotationAmountY = 0, currentIKBodyCOMRotationSpeed = 2;
    };

    layerMask layer{1};  ///< What an aiming arm keeps out of.
    float IKSpeed = 5;   ///< Of the weights of arms and hands.
    std::string rightHandGrabbingIDName = "Right Hand Grabbing ID", leftHandGrabbingIDName = "Left Hand Grabbing ID";
    std::vector<shared<IKBodyInfoState>> IKBodyInfoStateList;
    aimMode currentAimMode = aimMode::hands;
    IKSettings settings;

    // What the character is busy with
    bool usingHands = false;  ///< Any of it.
    bool usingWeapons = false, usingDualWeapon = false, disablingDualWeapons = false, disableWeapons = false;
    bool usingArms = false, driving = false, usingZipline = false;
    bool IKBodyInfoActive = false, disablingIKBodyInfoActive = false;
    bool objectGrabbed = false, IKSystemEnabledToGrab = false;
    bool headLookStateEnabled = false;
    float IKWeight = 0, IKWeightTargetValue = 0, currentHeadWeight = 0, headWeightTarget = 0;
    bool isThirdPersonView = true;

    ref<transform> rightHandMountPoint, leftHandMountPoint, rightLowerArmMountPoint, leftLowerArmMountPoint;
    ref<IKPassComponent> handsOnSurfaceIKComponent, IKFootSystemComponent, headTrackIKComponent;
    ref<transform> rightHandIKPos, leftHandIKPos, currentHandIKPos, rightElbowIKPos, leftElbowIKPos, currentElbowIKPos;
    ref<transform> IKBodyCOM;  ///< The middle of the body, which leans.
    ref<::animator> animator;
    ref<playerController> playerControllerManager;
    ref<playerWeaponsManager> weaponsManager;
    ref<otherPowers> powersManager;
    bool showGizmo = false;

    // Hands on weapons: the records are the rigs' own
    shared<IKWeaponInfo> IKWeaponsSettings, IKWeaponsRightHandSettings, IKWeaponsLeftHandSettings;

    /// Sends the hands to a weapon, or away from it; the manager hears when the one that draws has it.
    void setIKWeaponState(bool state, shared<IKWeaponInfo> weaponInfo, bool useHandToDrawWeapon, const std::string& weaponName);
    void quickDrawWeaponState(shared<IKWeaponInfo> weaponInfo);
    void quickDrawWeaponStateDualWeapon(shared<IKWeaponInfo> weaponInfo, bool isRightWeapon);

    void quickKeepWeaponState() { setDisableWeaponsState(true); }

    void stopIKWeaponsActions();
    void stopIKWeaponHandMovementRoutine(shared<IKWeaponsPosition> hand);
    void setIKHandTargetValue(shared<IKWeaponsPosition> hand, float newTargetValue);
    void setElbowsIKTargetValue(float leftValue, float rightValue);
    void resetWeaponHandIKWeight();
    void checkHandsInPosition(bool drawingWeapon);
    bool checkIfDeactivateIKIfNotAimingActive(shared<IKWeaponInfo> weaponInfo) const;

    void setUsingWeaponsState(bool state) { usingWeapons = state; }

    void setUsingDualWeaponState(bool state) { (state ? usingDualWeapon : disablingDualWeapons) = true; }

    void disableUsingDualWeaponState() { usingDualWeapon = disablingDualWeapons = false; }

    void setDisableWeaponsState(bool state) { disableWeapons = disablingDualWeapons = state; }

    void setDisableSingleWeaponState(bool state) { disableWeapons = state; }

    void setDisableDualWeaponsState(bool state) { disablingDualWeapons = state; }

    void setIKWeaponsRightHandSettings(shared<IKWeaponInfo> newSettings) { IKWeaponsRightHandSettings = std::move(newSettings); }

    void setIKWeaponsLeftHandSettings(shared<IKWeaponInfo> newSettings) { IKWeaponsLeftHandSettings = std::move(newSettings); }

    void setGrabbingHandState(int grabbingHandID, bool isRightHand);
    void checkGrabbingHandsState(bool drawingWeapon, bool useGrabbingHandID, int grabbingHandID, bool isRightHand);

    // An arm that aims a power, and a head that looks along it
    void setCurrentAimModeType(const std::string& newAimModeTypeName);
    void changeArmState(float targetWeight);  ///< How much it aims; 0 lets it sink.
    void disableArmsState();
    void changeArmSide(bool isRightHand);  ///< True: the right one.
    void startRecoil(float recoilSpeed, float recoilAmount);
    void setHeadLookState(bool state, float newHeadLookSpeed, ref<transform> newHeadLookTarget);

    void disableIKWeight() { currentHeadWeight = headWeightTarget = 0; }

    // The whole body in a seat, or below a zipline
    void setDrivingState(bool state, shared<IKDrivingInformation> drivingInfo);
    void ziplineState(bool state, shared<IKZiplineInfo> ziplineInfo);

    // Hands on a carried thing
    void setGrabedObjectState(bool state, bool IKSystemEnabledToGrabState, const std::vector<shared<handInfo>>& newHandInfoList);

    void setIKBodyState(bool state, const std::string& IKBodyStateName);
    void setIKBodyInfoListOriginalPosition();
    void resetBodyRotation();
    void disableAllIKStates();
    void stopAllMovementRoutines();

    bool getUsingHands() const { return usingHands; }

    float getHeadWeight() const { return currentHeadWeight; }

    ref<transform> getIKBodyCOM() const { return IKBodyCOM; }

    ref<transform> getRightHandMountPoint() const { return rightHandMountPoint; }

    ref<transform> getLeftHandMountPoint() const { return leftHandMountPoint; }

    ref<transform> getRightLowerArmMountPoint() const { return rightLowerArmMountPoint; }

    ref<transform> getLeftLowerArmMountPoint() const { return leftLowerArmMountPoint; }

private:
    void start() override { setIKBodyInfoListOriginalPosition(); }

    void frame() override;
    void ikPass() override;
    void lateFrame() override;

    // What the character is busy with, each in its own source
    void updatePowerArm();
    void updateWeaponHandWeights();
    std::vector<shared<IKWeaponsPosition>> weaponHands() const;  // of one weapon, or one each of two
    routine moveThroughWaypoints(shared<IKWeaponsPosition> hand, bool isHolstering, bool deactivateIKIfNotAiming, bool isRightWeapon,
            bool useQuickDrawKeepWeapon);
    void updateZiplineWeight();
    void poseOnSeat();
    void shakeOnSeat();
    routine recoilPowerArm(float recoilSpeed, float recoilAmount);
    void placePowerArm();
    void placeWeaponHandsAndHead();
    void placeWeaponHandsInFirstPerson();
    void updateHeadLook();
    void placeOnZipline();
    void placeGrabbedObjectHands();

    // Floating
    void placeFloatingBody();
    bool placeActiveLimbs();  // false: the last one has let go
    void updateBodyPartBusy(IKBodyInfo&) const;
    void moveLimbTarget(IKBodyInfo&) const;
    void leanBody();
    routine straightenBody();

    ikGoal currentHand = ikGoal::rightHand;
    ikHint currenElbow = ikHint::rightElbow;
    float originalDist = 0, hitDist = 0, currentDist = 0, originalCurrentDist = 0;  // how far the aiming hand reaches
    routineSlot powerHandRecoil;
    bool disableHeadLookState = false;
    float headLookSpeed = 0;
    ref<transform> headLookTarget;
    shared<IKDrivingInformation> IKDrivingSettings;
    float currentDriveIkWeightValue = 0;
    shared<IKZiplineInfo> IKZiplineSettings;
    std::vector<shared<handInfo>> handInfoList;

    shared<IKBodyInfoState> currentIKBodyInfoState;
    bool IKBodyInfoStateListOriginalPositionAssigned = false, resetIKCOMRotationChecked = false;
    timestamp lastTimeIkBodyStateActive;
    routineSlot bodyRotationRoutine;
};
