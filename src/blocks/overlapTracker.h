#pragma once
#include "platform/math/math.h"
#include "platform/scene/ref.h"
#include <vector>

class collider;

/// A trigger that is polled: it takes the shape of a collider that stays switched off, and reports who has come and gone since
/// the last time, under the rules of triggers. Switched off alone, a collider has not exited; on again, it enters anew.
class overlapTracker {
public:
    /// `exited` holds only those that still exist.
    struct changes {
        std::vector<ref<collider>> entered, exited;
    };

    changes update(const ref<collider>& zone, layerMask layers);  ///< Triggers are not seen.

    /// All who are still inside come anew.
    void reset() {
        for (entry& e : inside_) e.activationId = -1;
    }

private:
    struct entry {
        ref<collider> otherCollider;
        int activationId;
    };

    std::vector<entry> inside_, scratch_;  // `scratch_` is kept for its capacity
};
