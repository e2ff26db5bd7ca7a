#pragma once
#include "platform/scene/transform.h"
#include "platform/time/routine.h"

/// Where a routine brings a thing, in the frame of its parent: there it is when the routine is over, also when that is cut short or
/// switched off. A successor in the same slot goes on from where the thing is.
class arrival {
public:
    arrival(ref<transform> thing, vector3 place, rotation turn, const routineSlot& slot) : thing_(thing), place_(place), turn_(turn), run_(isUnderWay_, slot) {}
    arrival(const arrival&) = delete;
    ~arrival() { if (run_.isLatest() && thing_) thing_->setLocalPose(place_, turn_); }

private:
    ref<transform> thing_;
    vector3 place_;
    rotation turn_;
    bool isUnderWay_ = false;
    whileRunning run_;
};
