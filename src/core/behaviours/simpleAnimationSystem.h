#pragma once
#include "platform/scene/component.h"

class clipPlayer;

/// Plays a clip forward or backward, once for each call.
class simpleAnimationSystem : public component {
public:
    std::string animationName;
    ref<clipPlayer> mainAnimation;  ///< Its own object's when empty.
    float forwardSpeed = 1, backwardSpeed = 1;
    bool resetAnimationOnEnable = false, resetAnimationOnDisable = false;
    bool playAnimation = false;     ///< Asked for.
    bool playingAnimation = false;  ///< Begun.

    void playForwardAnimation();
    void playBackwardAnimation();
    void playForwardNewAnimation(const std::string& newName);
    void playBackwardNewAnimation(const std::string& newName);
    void playAnimationForwardIfAlreadyInProcess();
    void playAnimationBackwardIfAlreadyInProcess();
    void rewindAnimation();

protected:
    void start() override;
    void frame() override;
    void switchedOn() override;
    void switchedOff() override;
};
