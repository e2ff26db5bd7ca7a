#pragma once
#include "platform/scene/transform.h"
#include "platform/time/routine.h"

/// Where a routine brings a thing, in the frame of its parent: there it is when the routine is over, also when that is cut short or
/// switched off. A successor in the same slot goes on from where the thing is.
class poseOnScopeExit {
public:
    poseOnScopeExit(ref<transform> objectTransform, vector3 finalPosition, rotation finalRotation, const routineSlot& slot)
        : transform_(objectTransform),
          finalPosition_(finalPosition),
          finalRotation_(finalRotation),
          thisRun_(unusedFlag_, slot) {}

    poseOnScopeExit(const poseOnScopeExit&) = delete;

    ~poseOnScopeExit() {
        if (thisRun_.isLatestRun() && transform_) transform_->setLocalPose(finalPosition_, finalRotation_);
    }

private:
    ref<transform> transform_;
    vector3 finalPosition_;
    rotation finalRotation_;
    bool unusedFlag_ = false;
    scopedFlag thisRun_;
};
