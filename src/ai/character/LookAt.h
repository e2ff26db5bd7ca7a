#pragma once
#include "platform/scene/component.h"

class animator;

namespace PlixVorhalAI {

/// Turns the head of the animator on its object, and a little of the body, to something. To something else it turns by
/// way of looking ahead.
class LookAt : public component {
public:
    ref<transform> head;
    ref<transform> lookAtTransform;
    bool look = true;
    float bodyWeight = 0.2f, headWeight = 0.65f, eyesWeight = 1, clampWeight = 0.8f;
    float movementSpeed = 4;

    const ref<transform>& LookAtTransform() const { return lookAtTransform; }

    void LookAtTransform(ref<transform>);

    float LookAtWeight() const { return lookAtWeight; }

private:
    void start() override;
    void switchedOn() override;
    void switchedOff() override;
    void ikPass() override;
    void updateGaze(float deltaTime);
    ref<animator> anim;
    float lookAtWeight = 0, currentTargetWeight = 0;
    vector3 lookAtPos;
    bool targetChanged = false;
};

}
