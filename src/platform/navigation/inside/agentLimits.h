#pragma once

/// The largest agent that the navigation mesh suits: metres, and degrees of slope.
struct agentLimits {
    static constexpr float radius = 0.4f, height = 1.8f, stepHeight = 0.4f, maxSlope = 50;
};
