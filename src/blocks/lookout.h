#pragma once
#include "platform/math/math.h"
#include "platform/scene/ref.h"
#include <vector>

class collider;

/// A trigger that asks: it takes the shape of a collider that stays switched off, and reports who has come and who has gone since
/// the last look, under the rules of triggers. Switched off inside is not "gone"; off and on again is "come" anew. Destroyed is gone.
class lookout {
public:
    struct news { std::vector<ref<collider>> come, gone; };        ///< `gone` holds only those that still exist.

    news look(const ref<collider>& shape, layerMask layers);       ///< Triggers are not seen.
    void forget() { for (entry& e : inside_) e.placing = -1; }     ///< All who are still inside come anew.

private:
    struct entry { ref<collider> who; int placing; };
    std::vector<entry> inside_, seen_;        // the second one is kept for its room
};
