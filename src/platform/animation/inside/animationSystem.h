#pragma once
#include "platform/scene/scene.h"

class animator;
class clipPlayer;

/// Gives all animators and clip players their turn, in the order in which they were switched on.
class animationSystem : public frameSystem {
public:
    void enter(animator& a) { animators_.push_back(&a); }
    void leave(animator& a) { std::replace(animators_.begin(), animators_.end(), &a, static_cast<animator*>(nullptr)); }
    void enter(clipPlayer& p) { players_.push_back(&p); }
    void leave(clipPlayer& p) { std::replace(players_.begin(), players_.end(), &p, static_cast<clipPlayer*>(nullptr)); }
    void animate(float seconds) override;

private:
    std::vector<animator*> animators_;                // null: switched off meanwhile
    std::vector<clipPlayer*> players_;
    std::vector<char> seen_;                          // by animator
};
animationSystem& animation();
