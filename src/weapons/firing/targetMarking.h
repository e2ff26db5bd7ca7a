#pragma once
#include "platform/scene/layers.h"
#include "platform/scene/ref.h"

class soundClip;

/// Whom a weapon marks on its bearer's screen when he looks at them.
struct targetMarking {
    bool canMarkTargets = false;
    std::vector<std::string> tagListToMarkTargets; ///< With `canMarkTargets`.
    layerMask markTargetsLayer = layersCalled("Can Be Hit");
    std::string markTargetName;                ///< With `canMarkTargets`.
    float maxDistanceToMarkTargets = 0;        ///< With `canMarkTargets`.
    bool canMarkTargetsOnFirstPerson = false, canMarkTargetsOnThirdPerson = false, aimOnFirstPersonToMarkTarget = false;
    bool useMarkTargetSound = false;
    ref<soundClip> markTargetSound;
};
