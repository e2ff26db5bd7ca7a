#pragma once
#include "platform/scene/component.h"

class clipPlayer;

/// Plays a clip to and fro while it works.
class simpleObject : public component {
public:
    std::string animationName = "piston";
    bool working = false;

    void activate() { working = true; }

    void changeState() { working = !working; }

protected:
    void start() override;
    void frame() override;

private:
    ref<clipPlayer> animationPlayer;
};
