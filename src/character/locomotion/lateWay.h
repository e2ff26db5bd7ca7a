#pragma once
#include "blocks/moment.h"
#include "platform/math/math.h"

/// Two hands never press in the same moment: whoever rolls or leaps through the air may say a little later where to.
class lateWay {
public:
    void ask(vector2 way) { asked_.set(), taken_ = way, pushed_ = length(way); }
    /// Whether the stick points elsewhere by now, which then counts. What is left of two keys as one comes up first says nothing, nor does a stick that springs back.
    bool isAnother(vector2 way) {
        const double since = asked_.passed();
        if (since <= 0 || since > 0.15) return false;
        if (length(way) > pushed_) letGo_.forget(), pushed_ = length(way);
        if (length(way) < pushed_ - 0.1f) letGo_.set(), pushed_ = length(way);     // no thumb keeps quite still
        if (length(way) < 0.2f || dot(normalized(way), normalized(taken_)) > 0.97f || letGo_.passed() < 0.04) return false;
        taken_ = way;
        return true;
    }

private:
    moment asked_, letGo_;
    vector2 taken_;
    float pushed_ = 0;
};
