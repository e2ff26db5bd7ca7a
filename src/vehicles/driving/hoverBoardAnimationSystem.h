#pragma once
#include "platform/scene/sceneObject.h"

class hoverBoardController;
class rigidBody;
class upperBodyRotationSystem;

/// How a rider stands on a board: he leans against slopes, turns round to ride backward, and balances with his arms.
class hoverBoardAnimationSystem : public component {
public:
    float extraBodyRotation = -20, extraSpineRotation = 30;  ///< Degrees, riding ahead; backward the other way.
    float limitBodyRotationX = 30, limitBodyRotationZ = 30;
    float minSpineRotationX = 20, maxSpineRotationX = 330;  ///< Down to the one, up to the other.
    float maxArmsRotation = 25;
    bool addMovementToBody = false, addExtraMovementToBody = false, addMovementToArms = false, addMovementToHead = false;
    float maxHeadRotationBackward = 0, headRotationSpeed = 0, minBackwardVelocityToHeadRotation = 0;
    ref<transform> headLookCenter, bodyLookCenter, bodyLookPivot;
    ref<transform> playerGravityCenter;  ///< What he leans about.
    ref<rigidBody> mainRigidbody;
    ref<hoverBoardController> mainHoverBoardController;

    void changeVehicleState(bool state);

protected:
    void created() override;
    void frame() override;
    void lateFrame() override;

private:
    bool isRiderVisible() const;
    ref<upperBodyRotationSystem> mainUpperBodyRotationSystem;
    ref<transform> rightArm, leftArm;
    float gravityCenterAngleX = 0, gravityCenterAngleZ = 0, angleZ = 0;
    float currentExtraBodyRotation = 0, currentExtraSpineRotation = 0, headLookCenterCurrentRotation = 0;
    bool driving = false;
};
