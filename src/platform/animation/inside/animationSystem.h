#pragma once
#include "platform/scene/scene.h"

class animator;
class clipPlayer;

/// Gives all animators and clip players their turn, in the order in which they were switched on.
class animationSystem : public frameSystem {
public:
    memberList<animator> animators;
    memberList<clipPlayer> players;
    void animate(float seconds) override;

private:
    std::vector<char> seen_;                          // by animator
};
animationSystem& animation();
