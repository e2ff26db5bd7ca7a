#pragma once
#include "platform/animation/animator.h"

/// Only for tests: moves its object by root motion, reaches for a place and writes down what clips and states call.
class puppeteer : public component {
public:
    std::string told;
    vector3 moved, handPlace, kneePlace, lookPlace;
    float handWeight = 0, kneeWeight = 0, lookWeight = 0;
    bool movesObject = true;

    void tell(const std::string& what) { told += what + " "; }
    void tell() { told += ". "; }

private:
    void rootMotion(const rootMotionInfo&) override;
    void ikPass() override;
};
