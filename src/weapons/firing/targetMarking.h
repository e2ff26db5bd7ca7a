#pragma once
#include "platform/reflection/onlyWith.h"
#include "platform/scene/layers.h"
#include "platform/scene/ref.h"

class soundClip;

/// Whom a weapon marks on its bearer's screen when he looks at them.
struct targetMarking {
    bool canMarkTargets = false;
    onlyWith(canMarkTargets) std::vector<std::string> tagListToMarkTargets;
    layerMask markTargetsLayer = layersCalled("Can Be Hit");
    onlyWith(canMarkTargets) std::string markTargetName;
    onlyWith(canMarkTargets) float maxDistanceToMarkTargets = 0;
    bool canMarkTargetsOnFirstPerson = false, canMarkTargetsOnThirdPerson = false, aimOnFirstPersonToMarkTarget = false;
    bool useMarkTargetSound = false;
    ref<soundClip> markTargetSound;
};
