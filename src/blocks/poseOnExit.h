#pragma once
#include "platform/scene/transform.h"
#include "platform/time/routine.h"

/// Where a routine brings a thing, in the frame of its parent: there it is when the routine is over, also when that is cut short or
/// switched off. A successor in the same slot goes on from where the thing is.
class poseOnExit {
public:
    poseOnExit(ref<transform> thing, vector3 finalPosition, rotation finalRotation, const routineSlot& slot) : thing_(thing), finalPosition_(finalPosition), finalRotation_(finalRotation), runningFlag_(isUnderWay_, slot) {}
    poseOnExit(const poseOnExit&) = delete;
    ~poseOnExit() { if (runningFlag_.isLatestRun() && thing_) thing_->setLocalPose(finalPosition_, finalRotation_); }

private:
    ref<transform> thing_;
    vector3 finalPosition_;
    rotation finalRotation_;
    bool isUnderWay_ = false;
    scopedFlag runningFlag_;
};
