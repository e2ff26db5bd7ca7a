#pragma once
#include "platform/scene/component.h"

/// Only for tests: writes down what events and messages tell it, in order: "a 5 True (1, 2, 3) crate".
class witness : public component {
public:
    std::string heard;

    void hear(const std::string& word) { heard += (heard.empty() ? "" : " ") + word; }

    void hear(float);
    void hear(bool);
    void hear(vector3);
    void hearObject(ref<sceneObject>);
    void hearPlace(ref<transform>);

    void hearNothing() { hear(std::string("-")); }

    std::string take() { return std::exchange(heard, ""); }
};
