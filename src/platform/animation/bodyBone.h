#pragma once

/// The bones of a body by their role. A creature may lack any of them.
enum class bodyBone {
    hips,
    spine,
    chest,
    neck,
    head,
    leftShoulder,
    leftUpperArm,
    leftLowerArm,
    leftHand,
    leftFingers,
    leftFingerTips,
    leftThumb,
    rightShoulder,
    rightUpperArm,
    rightLowerArm,
    rightHand,
    rightFingers,
    rightFingerTips,
    rightThumb,
    leftUpperLeg,
    leftLowerLeg,
    leftFoot,
    leftToes,
    rightUpperLeg,
    rightLowerLeg,
    rightFoot,
    rightToes
};
inline constexpr int bodyBoneCount = 27;

/// What inverse kinematics can bring to a place. A hand's z runs along its fingers and its y leaves its back;
/// a foot's z runs to the toes and its y up the leg.
enum class ikGoal { leftFoot, rightFoot, leftHand, rightHand };
/// Where the joint between shall point.
enum class ikHint { leftKnee, rightKnee, leftElbow, rightElbow };
/// What target matching can bring to a place.
enum class matchedPart { root, body, leftFoot, rightFoot, leftHand, rightHand };
