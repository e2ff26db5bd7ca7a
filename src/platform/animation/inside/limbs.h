#pragma once
#include "platform/animation/inside/lanes.h"
#include "platform/animation/inside/pose.h"

/// Both legs and both arms side by side, in the order of ikGoal, as a pose has them.
struct limbs {
    limbs(const bodyPose&, const bodySkeleton&);
    vectorLanes rootPositions;             ///< Of the first bone, in the body's frame …
    rotationLanes parentRotations;         ///< … and of the bone that it hangs on.
    rotationLanes localRotations[3];       ///< Of the two bones and the hand or foot, each below its parent.
    vectorLanes jointOffsets, endOffsets;  ///< The two bones at rest.
};
