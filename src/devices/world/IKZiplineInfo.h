#pragma once
#include "platform/animation/bodyBone.h"
#include "platform/scene/transform.h"
#include <vector>

struct IKGoalsZiplinePositions {
    std::string Name;
    ikGoal limb = ikGoal::rightHand;
    ref<transform> position;
};

struct IKHintsZiplinePositions {
    std::string Name;
    ikHint limb = ikHint::rightElbow;
    ref<transform> position;
};

/// How a body hangs from a zipline.
struct IKZiplineInfo {
    std::vector<IKGoalsZiplinePositions> IKGoals;
    std::vector<IKHintsZiplinePositions> IKHints;
    ref<transform> bodyPosition;
};
