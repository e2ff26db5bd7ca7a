#pragma once
#include "platform/animation/animator.h"
#include "platform/animation/stateBehavior.h"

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

/// Only for tests: takes no part in anything. It is as large as a puppeteer, so that one added later may take its place in memory.
class bystander : public component {
    [[maybe_unused]] std::byte room_[sizeof(puppeteer) - sizeof(component)];
};

/// Only for tests: tells the animator's object when a state begins and ends.
class stateNote : public stateBehavior {
public:
    std::string text;
    void entered(ref<animator> a, int) override;
    void exited(ref<animator> a, int) override;
};
