#pragma once
#include "platform/animation/bodyBone.h"
#include "platform/math/math.h"
#include <array>

inline constexpr bodyBone parentOf[bodyBoneCount] = {bodyBone::hips, bodyBone::hips, bodyBone::spine, bodyBone::chest, bodyBone::neck,
        bodyBone::chest, bodyBone::leftShoulder, bodyBone::leftUpperArm, bodyBone::leftLowerArm, bodyBone::leftHand, bodyBone::leftFingers,
        bodyBone::leftHand, bodyBone::chest, bodyBone::rightShoulder, bodyBone::rightUpperArm, bodyBone::rightLowerArm, bodyBone::rightHand,
        bodyBone::rightFingers, bodyBone::rightHand, bodyBone::hips, bodyBone::leftUpperLeg, bodyBone::leftLowerLeg, bodyBone::leftFoot,
        bodyBone::hips, bodyBone::rightUpperLeg, bodyBone::rightLowerLeg, bodyBone::rightFoot};

inline constexpr int boneIndex(bodyBone b) { return static_cast<int>(b); }

inline constexpr int indexOfParent(int bone) { return boneIndex(parentOf[bone]); }

extern const char* const boneNames[bodyBoneCount];

/// The two-bone limbs in the order of ikGoal: where each begins; its joint and its end follow in the list of bones.
inline constexpr int limbRootBone[4] = {boneIndex(bodyBone::leftUpperLeg), boneIndex(bodyBone::rightUpperLeg),
        boneIndex(bodyBone::leftUpperArm), boneIndex(bodyBone::rightUpperArm)};

/// How a body is built. Clips are worked out once for each build, so that feet meet the ground whatever its size.
/// At rest it stands upright, arms hanging; each bone's frame is the body's but for the hands and fingers,
/// whose z runs along the fingers and whose y leaves the back of the hand.
struct bodySkeleton {
    std::array<vector3, bodyBoneCount> offsets{};  ///< Of each joint from its parent, in the parent's frame.
    float offsetX[bodyBoneCount] = {}, offsetY[bodyBoneCount] = {}, offsetZ[bodyBoneCount] = {};  ///< The same, by axis.
    std::array<bool, bodyBoneCount> hasBone{};
    float ankleHeight = 0;  ///< Of the foot's joint over the ground.
    float hipsHeight = 0;   ///< Standing straight.
    float scale = 1;        ///< Against the body for which clips are written, by the legs.
    bool operator==(const bodySkeleton&) const;
};

/// The one and only copy of a build; it lives as long as the program.
const bodySkeleton& sharedSkeleton(const std::array<vector3, bodyBoneCount>& offsets, const std::array<bool, bodyBoneCount>& hasBone);

/// Angles as clips give them, in degrees and the same for both sides: bend forward (knees: back, fingers: closed),
/// to the side (limbs: outward; the trunk: right), twist (limbs: inward; the trunk: right). In the parent's frame.
rotation jointRotation(int bone, vector3 angles);
/// From the frame that a bone has at rest into the body's.
rotation restOrientation(int bone);

/// A limb of two bones that reaches for a point.
struct solvedLimb {
    vector3 middleJoint, end;
    rotation upperOrientation, lowerOrientation;
};

/// The joint lies on the side of `hint`. Knees point forward (`forwardSign` 1), elbows back (-1).
solvedLimb solveTwoBoneIk(vector3 start, float upperLength, float lowerLength, vector3 target, vector3 hint, float forwardSign);
