/*
 * Turns the joint offsets of a body into a shared build and does the geometry of posing it: clip
 * angles become rotations relative to the parent, two-bone limbs bend toward a point, and local
 * rotations add up along the chain to a bone's place. Much of it rests on the numeric order of
 * bodyBone, where the bones of an arm or a leg follow one another. The list of known builds is the
 * one state kept between calls, and it only grows.
 */
#include "platform/animation/inside/pose.h"
#include <deque>

// Indexed by bodyBone, so the order must match the enum. A list that is too short would still
// compile and leave null pointers at its end.
const char* const boneNames[bodyBoneCount] = {"hips", "spine", "chest", "neck", "head", "leftShoulder", "leftUpperArm", "leftLowerArm",
        "leftHand", "leftFingers", "leftFingerTips", "leftThumb", "rightShoulder", "rightUpperArm", "rightLowerArm", "rightHand",
        "rightFingers", "rightFingerTips", "rightThumb", "leftUpperLeg", "leftLowerLeg", "leftFoot", "leftToes", "rightUpperLeg",
        "rightLowerLeg", "rightFoot", "rightToes"};

static constexpr float referenceLegLength = 0.84f;  // metres from hip to ankle of the body for which clips are written
static constexpr float toeHeight = 0.02f;           // of the toes' joint over the ground

// Leaves out scale and heights, which follow from the offsets; sharedSkeleton compares before it
// has worked them out.
bool bodySkeleton::operator==(const bodySkeleton& o) const { return hasBone == o.hasBone && offsets == o.offsets; }

const bodySkeleton& sharedSkeleton(const std::array<vector3, bodyBoneCount>& offsets, const std::array<bool, bodyBoneCount>& hasBone) {
    // A deque, since adding at its end leaves references to earlier elements valid, and callers
    // keep those.
    static std::deque<bodySkeleton> skeletons;
    bodySkeleton skeleton;
    skeleton.offsets = offsets;
    skeleton.offsets[0] = {};  // the hips' own place changes all the time
    skeleton.hasBone = hasBone;
    for (int i = 0; i < bodyBoneCount; ++i)
        skeleton.offsetX[i] = skeleton.offsets[i].x, skeleton.offsetY[i] = skeleton.offsets[i].y,
        skeleton.offsetZ[i] = skeleton.offsets[i].z;
    for (auto& known : skeletons)
        if (known == skeleton) return known;
    // Counts upper leg, lower leg, foot and toes. With equal counts the right leg is measured.
    const auto boneCountOf = [&](int leg) { return std::count(hasBone.begin() + leg, hasBone.begin() + leg + 4, true); };
    // whoever has lost one stands on the other
    const int leg = boneCountOf(limbRootBone[0]) > boneCountOf(limbRootBone[1]) ? limbRootBone[0] : limbRootBone[1];
    // Offsets of hanging bones have a negative y, hence the signs. With -0.42 for knee and ankle
    // the length is 0.84 and the scale 1; toes at -0.06 then put the ankle at 0.02 + 0.06 = 0.08,
    // and a leg that starts at -0.05 puts the hips at 0.08 + 0.84 + 0.05 = 0.97.
    const float length = -offsets[leg + 1].y - offsets[leg + 2].y;
    skeleton.scale = length > 0 ? length / referenceLegLength : 1;
    skeleton.ankleHeight = toeHeight * skeleton.scale - offsets[leg + 3].y;
    skeleton.hipsHeight = skeleton.ankleHeight + length - offsets[leg].y;
    return skeletons.emplace_back(skeleton);
}

// Tests two unbroken ranges of the enum, arm and leg. The trunk is in neither, so its axes are
// never mirrored.
static bool isLeft(int bone) {
    return (bone >= boneIndex(bodyBone::leftShoulder) && bone <= boneIndex(bodyBone::leftThumb))
            || (bone >= boneIndex(bodyBone::leftUpperLeg) && bone <= boneIndex(bodyBone::leftToes));
}

rotation jointRotation(int bone, vector3 angles) {
    vector3 bend = vector3::left, side = vector3::forward, twist = vector3::down;  // most joints of the right side
    switch (static_cast<bodyBone>(bone)) {
    case bodyBone::hips:
    case bodyBone::spine:
    case bodyBone::chest:
    case bodyBone::neck:
    case bodyBone::head: bend = vector3::right, side = vector3::back, twist = vector3::up; break;
    case bodyBone::leftShoulder:
    case bodyBone::rightShoulder: bend = vector3::down, twist = vector3::left; break;
    case bodyBone::leftLowerLeg:
    case bodyBone::rightLowerLeg: bend = vector3::right; break;
    case bodyBone::leftHand:
    case bodyBone::rightHand:
    case bodyBone::leftFingers:
    case bodyBone::rightFingers:
    case bodyBone::leftFingerTips:
    case bodyBone::rightFingerTips:
        bend = vector3::back, side = vector3::left;  // toward the palm; toward the thumb
        break;
    case bodyBone::leftThumb:
    case bodyBone::rightThumb: bend = vector3::down, side = vector3::left, twist = vector3::back; break;
    default: break;
    }
    if (isLeft(bone))  // a mirror turns what lies about x the same way, the rest the other way
        for (vector3* v : {&bend, &side, &twist}) v->y = -v->y, v->z = -v->z;
    // Bend and side make one swing about a mixed axis, not two turns in a row: 30 and 40 degrees
    // give a single swing of 50, as the two axes are perpendicular. The twist stands on the right
    // of the product, so it turns the bone before the swing carries it away.
    const vector3 swing = bend * angles.x + side * angles.y;
    return rotation::about(swing, length(swing)) * rotation::about(twist, angles.z);
}

rotation restOrientation(int bone) {
    const bool isLeftHand = bone >= boneIndex(bodyBone::leftHand) && bone <= boneIndex(bodyBone::leftThumb);
    const bool isRightHand = bone >= boneIndex(bodyBone::rightHand) && bone <= boneIndex(bodyBone::rightThumb);
    return isLeftHand || isRightHand ? rotation::looking(vector3::down, isLeftHand ? vector3::left : vector3::right) : rotation::identity;
}

// All points must be in the same space. The returned end lies on the line to the target but may
// stop short of it or beyond it, because the distance is clamped to what the limb can span.
solvedLimb solveTwoBoneIk(vector3 start, float upperLength, float lowerLength, vector3 target, vector3 hint, float forwardSign) {
    const vector3 toTarget = target - start;
    // Keeps the triangle from collapsing and the divisor below above zero. Two bones of 0.42 reach
    // from 0.0001 to 0.839916, so the limb never becomes quite straight.
    const float distance =
            clamp(length(toTarget), std::fabs(upperLength - lowerLength) * 1.001f + 1e-4f, (upperLength + lowerLength) * 0.9999f);
    const vector3 along = length(toTarget) > 1e-5f ? normalized(toTarget) : vector3::down;
    // Only the part of the hint across the line counts. A hint on the line gives no direction, so
    // forward or back steps in, and up when the limb itself points that way; a line cannot be
    // parallel to both.
    vector3 bendDirection = projectOnPlane(hint - start, along);
    if (lengthSquared(bendDirection) < 1e-8f) bendDirection = projectOnPlane(vector3::forward * forwardSign, along);
    if (lengthSquared(bendDirection) < 1e-8f) bendDirection = projectOnPlane(vector3::up, along);
    bendDirection = normalized(bendDirection);
    // how far along the line the joint lies
    const float alongDistance = (upperLength * upperLength - lowerLength * lowerLength + distance * distance) / (2 * distance);
    solvedLimb r;
    r.middleJoint = start + along * alongDistance
            + bendDirection * std::sqrt(std::max(0.f, upperLength * upperLength - alongDistance * alongDistance));
    r.end = start + along * distance;
    // The sign makes knees and elbows agree: a leg hanging down with its knee forward and an arm
    // hanging down with its elbow back both get +x.
    const vector3 hinge = cross(bendDirection, along) * forwardSign;  // the x of both bones
    // A bone runs down its own -y, so y points back toward its start and z follows from the hinge.
    const auto boneOrientation = [&](vector3 bone) { return rotation::looking(cross(hinge, -bone), -bone); };
    r.upperOrientation = boneOrientation(r.middleJoint - start);
    r.lowerOrientation = boneOrientation(r.end - r.middleJoint);
    return r;
}

bonePose bonePoseOf(const bodyPose& p, const bodySkeleton& skeleton, int bone) {
    // The hips are their own parent in the table, so without this the recursion would not end.
    if (bone == 0) return {p.hipsPosition, p.localRotation(0)};
    const bonePose parent = bonePoseOf(p, skeleton, indexOfParent(bone));
    return {parent.position + parent.orientation * skeleton.offsets[bone], parent.orientation * p.localRotation(bone)};
}
