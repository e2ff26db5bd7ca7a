#pragma once
#include "platform/expects.h"
#include "platform/math/math.h"

/// Health, a shield, energy, air, fuel: an amount up to a maximum. `expectedAmount` counts what pickups on
/// their way will add, too, so that no two of them fill the same room. The numbers are their owner's fields.
class cappedAmount {
public:
    cappedAmount(float& amount, const float& maximum, float& expectedAmount)
        : amount_(amount),
          maximum_(maximum),
          expectedAmount_(expectedAmount) {}

    /// How much of what is offered still fits; that much is promised from now on.
    float reserve(float offered) {
        const float reserved = clamp(maximum_ - expectedAmount_, 0.f, std::max(offered, 0.f));
        expectedAmount_ += reserved;
        return reserved;
    }

    void add(float by) { set(amount_ + by); }

    float take(float requested) {  ///< What it could give of that.
        const float taken = clamp(requested, 0.f, std::max(amount_, 0.f));
        set(amount_ - taken);
        return taken;
    }

    void set(float amount) {
        expects(!std::isnan(amount), "an amount is a number: else nobody with it dies or tires");
        amount_ = expectedAmount_ = clamp(amount, 0.f, std::max(maximum_, 0.f));
    }

    bool isFull() const { return amount_ >= maximum_; }

private:
    float& amount_;
    const float& maximum_;
    float& expectedAmount_;
};
