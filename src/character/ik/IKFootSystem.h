#pragma once
#include "character/ik/IKPassComponent.h"
#include "platform/animation/bodyBone.h"
#include <limits>

class animator;
class playerController;

/// Keeps feet on uneven ground: the hips go down until the lower foot reaches it, a foot that would sink in is lifted, and
/// each is turned to its slope.
class IKFootSystem : public IKPassComponent {
public:
    struct legInfo {
        std::string Name;
        ikGoal IKGoal = ikGoal::leftFoot;
        ref<transform> lowerLeg, foot, toes;  ///< The bones; found by themselves when empty.
        float IKWeight = 0;
        float offset = 0, maxLegLength = 0;                         ///< Heights of foot and knee at the start.
        float raycastDistance = 0;                                  ///< From the knee down to the foot, where the ground was found.
        float surfaceDistance = std::numeric_limits<float>::max();  ///< From the knee down to the ground; max: none.
        vector3 surfacePoint, surfaceNormal;
    };

    bool IKFootSystemEnabled = true;
    ::layerMask layerMask{1};  ///< What is ground.
    float IKWeightEnabledSpeed = 10, IKWeightDisabledSpeed = 2;
    float extraFootOffset = 0.005f;  ///< Between sole and ground.
    float hipsMovementSpeed = 1.2f;
    float hipsPositionUpClampAmount = 0.2f, hipsPositionDownClampAmount = -0.2f;              ///< Standing.
    float hipsPositionUpMovingClampAmount = 0.2f, hipsPositionDownMovingClampAmount = -0.2f;  ///< Walking.
    std::vector<shared<legInfo>> legInfoList;                                                 ///< Left and right.
    bool canUseIkFoot = false, IKFootPaused = false;
    ref<playerController> playerControllerManager;
    ref<animator> mainAnimator;
    ref<transform> playerTransform, hips;

    void updateIKPassState() override;

    void setIKFootPausedState(bool state) { IKFootPaused = state; }

    void setIKFootSystemEnabledState(bool state) { IKFootSystemEnabled = state; }

    void setLegsInfo(ref<transform> newHips, ref<transform> rightLowerLeg, ref<transform> leftLowerLeg, ref<transform> rightFoot,
            ref<transform> leftFoot, ref<transform> rightToes, ref<transform> leftToes);

private:
    bool isPaused() const;
    void start() override;
    void lateFrame() override;
    void findGround(legInfo&);
    void probeGround(legInfo&, const transform& bone, bool onlyLevelGround);
    void placeFoot(legInfo&);
    float heightOf(vector3 point) const;  // above the character's feet, along its up

    vector3 currentTransfrormUp{0, 1, 0}, currentGravityNormal{0, 1, 0}, playerPosition;  // of this pass
    bool playerOnGround = false, playerIsMoving = false;
    float currentHipsOffset = 0;  // how far the hips are lowered
    vector3 hipsPosition;         // local to the player
    bool usingIKFootPreviously = false, initialPositionAssigned = false;
};
