#pragma once
#include "platform/reflection/onlyWith.h"
#include "platform/scene/layers.h"
#include "platform/scene/ref.h"

class soundClip;

/// Whom a weapon marks on its bearer's screen when he looks at them.
struct targetMarking {
    bool canMarkTargets = false;
    std::vector<std::string> tagListToMarkTargets; onlyWith(canMarkTargets)
    layerMask markTargetsLayer = layersCalled("Can Be Hit");
    std::string markTargetName;                onlyWith(canMarkTargets)
    float maxDistanceToMarkTargets = 0;        onlyWith(canMarkTargets)
    bool canMarkTargetsOnFirstPerson = false, canMarkTargetsOnThirdPerson = false, aimOnFirstPersonToMarkTarget = false;
    bool useMarkTargetSound = false;
    ref<soundClip> markTargetSound;
};
