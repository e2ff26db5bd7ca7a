#pragma once
#include "platform/math/math.h"

/// What goes from control to control: a direction counts as it begins, and again and again while it is held.
class heldDirection {
public:
    bool counts(vector2 way);                 ///< Asked once in each frame.
    void waitForRest() { waits_ = true; }     ///< What is held now was meant for something else.

private:
    vector2 held_;
    double again_ = 0;
    bool waits_ = false;
};
