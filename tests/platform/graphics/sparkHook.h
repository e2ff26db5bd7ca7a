#pragma once
#include "platform/graphics/particles.h"

/// Counts what it hears of particles, and puts them away at once, as a pool does.
class sparkHook : public component {
public:
    int told = 0, points = 0;
    bool putsAway = false;

protected:
    void particlesHit(const particleHits& hits) override {
        ++told;
        points += static_cast<int>(hits.points.size());
        if (putsAway) object().setActive(false);
    }
};
