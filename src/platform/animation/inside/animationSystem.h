#pragma once
#include "platform/graphics/inside/renderSystem.h"

class animator;
class clipPlayer;

/// Gives all animators and clip players their turn, in the order in which they were switched on.
class animationSystem : public frameSystem {
public:
    animationSystem() { rendering(); }  // its `present` runs first

    componentList<animator> animators;
    componentList<clipPlayer> clipPlayers;
    void animate(float seconds) override;
    void present() override;
};

animationSystem& animation();
