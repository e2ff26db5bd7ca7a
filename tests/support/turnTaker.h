#pragma once
#include "ai/support/loadBalancing/balancedCall.h"
#include "platform/scene/sceneObject.h"
#include <functional>

/// Only for tests: counts its turns, and does in them what it is told.
class turnTaker : public component {
public:
    int turns = 0, startedAt = -1;  ///< How many turns it had had at its start.
    float last = 0, sum = 0;        ///< What it was told of the time, and all of it.

    void take(float passed) {
        ++turns, last = passed, sum += passed;
        if (const auto does = act_) does();
    }

    void other(float) { ++others; }

    int others = 0;

    void inTurn(std::function<void()> does) { act_ = std::move(does); }

    /// For notices to call.
    void act() {
        if (const auto told = told_) told();
    }

    void whenTold(std::function<void()> does) { told_ = std::move(does); }

    PlixModules::PlixLoadBalancer::balancedCall turn() { return PlixModules::PlixLoadBalancer::balancedCall::to<&turnTaker::take>(this); }

    void needKeys(bool& needed) { needed = true; }

    void needButton(int button, bool& needed) { needed = button == 1; }

private:
    void start() override { startedAt = turns; }

    std::function<void()> act_, told_;
};
