#pragma once
#include "platform/animation/inside/bodySkeleton.h"
#include <string>
#include <vector>

/// Three numbers each (docs/animations.md): the angles of all bones, then these.
enum poseChannel { bodyAt = bodyBoneCount, leftFootAt, rightFootAt, leftHandAt, rightHandAt, rootAt, rootUp, poseChannelCount };

inline constexpr int poseValueCount = poseChannelCount * 3;

/// `valueIndex` is channel * 3 + axis.
struct poseValue {
    int valueIndex;
    float value;
};

/// "spine 10, arm 20 30": what it says about each number. Names without a side mean both.
/// What cannot be read is skipped and explained in `fault`.
std::vector<poseValue> readPose(const std::string& text, std::string& fault);
/// The same value on the other side; `sign` becomes -1 when it changes its sign there.
int mirroredValueIndex(int valueIndex, float& sign);
