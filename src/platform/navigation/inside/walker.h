#pragma once

/// For whom ways are found, in metres: whoever is larger needs ways of his own.
struct walker {
    static constexpr float radius = 0.4f, height = 1.8f, stepHeight = 0.4f, steepest = 50;
};
