#pragma once
#include "platform/scene/component.h"

/// Counts its frames; the yardstick calls it without the scene.
class ticker : public component {
public:
    int count = 0;

    virtual void tick() { ++count; }

private:
    void frame() override { ++count; }
};

/// Has nothing to do in a frame.
class sleeper : public component {
public:
    void waitLong();
    int turns = 0;

    void turn(float) { ++turns; }  ///< For a balancer to call.

private:
    routine longWait();
};
