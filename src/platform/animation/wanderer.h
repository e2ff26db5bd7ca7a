#pragma once
#include "platform/scene/component.h"

/// Walks from place to place, for ever: its object's navigation agent finds the way and its animator makes the steps.
class wanderer : public component {
public:
    std::vector<ref<transform>> places;
    int next = 0;  ///< Where it goes first.

private:
    void start() override;
    void frame() override;
    void walkToNext();
};
