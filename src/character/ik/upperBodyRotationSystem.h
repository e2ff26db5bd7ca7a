#pragma once
#include "platform/scene/component.h"
#include "weapons/manager/IKWeaponInfo.h"

class playerController;

/// Bends spine and chest toward the point that a character aims at, half of the way each, so that what the hands hold points
/// there while the legs walk on. It writes the bones after their animation, and turns a weapon about its point with the aim.
class upperBodyRotationSystem : public component {
public:
    bool shakeUpperBodyEnabled = true;
    vector3 headLookVector{0, 0, 1}, headUpVector{0, 1, 0};                              ///< At rest, in its own space.
    float horizontalThresholdAngleDifference = 5, verticalThresholdAngleDifference = 5;  ///< Degrees that bend nothing.
    float horizontalBendingMultiplier = 1, verticalBendingMultiplier = 1;      ///< The body's share; below 0 it bends the other way.
    float horizontalMaxAngleDifference = 90, verticalMaxAngleDifference = 90;  ///< From there on it follows fully.
    float maxBendingAngle = 90;
    float horizontalResponsiveness = 10, verticalResponsiveness = 10, upperBodyRotationSpeed = 5;
    float rotationSpeed = 5;  ///< How fast bending fades in and out.
    bool chestRotationEnabled = true, spineRotationEnabled = true, extraHorizontalRotationEnabled = true;
    bool horizontalRotationEnabled = true, verticalRotationEnabled = true;
    vector3 chestUpVector{0, 0, 1};  ///< The chest's own axis for what is turned beside the aim.
    ref<transform> spineTransform, chestTransform;
    ref<transform> objectToFollow, temporalObjectToFollow;  ///< What one aims at; the second one has priority.
    ref<transform> weaponRotationPointToFollow;             ///< Its pitch is that of the aim.
    ref<playerController> playerControllerManager;

    bool IKUpperBodyActive = false;
    float currentExtraRotation = 0;
    bool usingWeaponRotationPoint = false, usingDualWeapon = false;

    void enableOrDisableIKUpperBody(bool value);
    void checkSetExtraRotationRoutine(bool state);

    bool isIKUpperBodyActive() const { return IKUpperBodyActive; }

    /// Degrees beside its aim.
    void setCurrentBodyRotation(float bodyRotation) { currentExtraRotation = auxCurrentExtraRotation = bodyRotation; }

    void checkShakeUpperBodyRotationRoutine(float extraAngleValue, float speedValue);

    void stopShakeUpperBodyRotation() { shakeUpperBodyRotationRoutine.stop(); }

    void setCurrentWeaponRotationPoint(ref<transform> newWeaponRotationPoint, weaponRotationPointInfo newRotationPointInfo,
            int newRotationDirection);
    void setCurrentRightWeaponRotationPoint(ref<transform> newWeaponRotationPoint, weaponRotationPointInfo newRotationPointInfo,
            int newRotationDirection);
    void setCurrentLeftWeaponRotationPoint(ref<transform> newWeaponRotationPoint, weaponRotationPointInfo newRotationPointInfo,
            int newRotationDirection);

    void setUsingWeaponRotationPointState(bool state) { usingWeaponRotationPoint = state; }

    void setUsingDualWeaponState(bool state);

    void setTemporalObjectToFollow(ref<transform> newObject) { temporalObjectToFollow = newObject; }

    void setHorizontalBendingMultiplierValue(float newValue) { horizontalBendingMultiplier = newValue; }

    void setVerticalBendingMultiplierValue(float newValue) { verticalBendingMultiplier = newValue; }

    void setOriginalHorizontalBendingMultiplier() { horizontalBendingMultiplier = originalHorizontalBendingMultiplier; }

    void setOriginalVerticalBendingMultiplier() { verticalBendingMultiplier = originalVerticalBendingMultiplier; }

    void setNewChestUpVectorValue(vector3 newValue) { chestUpVector = newValue; }

    static float AngleAroundAxis(vector3 dirA, vector3 dirB, vector3 axis);

private:
    void created() override;
    void start() override;

    void switchedOff() override { snapBending(); }

    void frame() override;
    void lateFrame() override;

    /// A weapon's point, which turns with the aim.
    struct rotationPoint {
        ref<transform> point;
        weaponRotationPointInfo info;
        int direction = 1;
    };

    rotationPoint singleWeaponPoint, rightWeaponPoint, leftWeaponPoint;
    void replaceRotationPoint(rotationPoint& slot, const rotationPoint& next);  // the old one goes to rest
    void clearRotationPoints();
    void updateBending(float deltaTime);
    void turnRotationPoints(float deltaTime);
    routine fadeBending(bool fadesIn);
    void snapBending();  // bent or straight at once
    routine shakeUpperBodyRotation(float extraAngleValue, float speedValue);
    routineSlot changeExtraRotation, shakeUpperBodyRotationRoutine;

    vector3 referenceLookDir, referenceUpDir, dirUp;  // in the space of the spine's parent
    float angleH = 0, angleV = 0;
    rotation finalLookRotation, rotationPerBone;  // the bend; half of it
    bool shouldBend = false;
    float originalAngleDifference = 0, auxCurrentExtraRotation = 0;
    float originalHorizontalBendingMultiplier = 1, originalVerticalBendingMultiplier = 1;
};
