#pragma once
#include "platform/math/math.h"
#include "platform/scene/ref.h"
#include <vector>

class collider;

/// A trigger that is polled: it takes the shape of a collider that stays switched off, and reports who has come and who has gone since
/// the last time, under the rules of triggers. Switched off inside has not exited; off and on again has entered anew. Destroyed is gone.
class lookout {
public:
    struct news { std::vector<ref<collider>> come, gone; };        ///< `exited` holds only those that still exist.

    news look(const ref<collider>& shape, layerMask layers);       ///< Triggers are not seen.
    void forget() { for (entry& e : inside_) e.placing = -1; }     ///< All who are still inside come anew.

private:
    struct entry { ref<collider> who; int placing; };
    std::vector<entry> inside_, seen_;        // the second one is kept for its room
};
