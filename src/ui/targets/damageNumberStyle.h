#pragma once
#include "platform/math/math.h"
#include <string>

/// What the numbers of hits look like, on the screen and in the world alike.
struct damageNumberStyle {
    bool useRandomColor = false;  ///< With a sign, since the colour says nothing then.
    float randomColorAlpha = 1;
    color damageColor = color::red, healColor = color::green;

    color colorOf(bool isDamage) const;
    /// Whole from 1 on, below that with one decimal, and never "0.0" for what is more than nothing.
    std::string textOf(float amount, bool isDamage) const;
};
