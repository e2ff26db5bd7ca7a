#pragma once
#include "platform/scene/component.h"

/// Turns some objects about their own upright axes.
class deviceToActive : public component {
public:
    std::vector<ref<sceneObject>> centers;
    bool activate = false;

    void changeStateMachine(bool state) { activate = state; }

protected:
    void frame() override;
};
