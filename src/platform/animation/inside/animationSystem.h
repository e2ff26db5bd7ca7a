#pragma once
#include "platform/graphics/switchedOnCameras.h"
#include "platform/scene/scene.h"

class animator;
class clipPlayer;

/// Gives all animators and clip players their turn, in the order in which they were switched on.
class animationSystem : public frameSystem {
public:
    animationSystem() { switchedOnCameras(); }  // the picture's `present` runs first

    componentList<animator> animators;
    componentList<clipPlayer> clipPlayers;
    void animate(float seconds) override;
    void present() override;
};

animationSystem& animation();
