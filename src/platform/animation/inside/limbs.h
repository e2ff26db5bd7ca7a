#pragma once
#include "platform/animation/inside/lanes.h"
#include "platform/animation/inside/pose.h"

/// Both legs and both arms side by side, in the order of ikGoal, as a pose has them.
struct limbs {
    limbs(const bodyPose&, const bodySkeleton&);
    vectors rootPositions;               ///< Of the first bone, in the body's frame …
    rotations parentRotations;           ///< … and the frame above it. All below is in that frame.
    rotations localRotations[3];         ///< Of the two bones and the hand or foot, each below its parent.
    vectors upperOffsets, lowerOffsets;  ///< The two bones at rest.
};
