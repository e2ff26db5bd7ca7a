#pragma once
#include "platform/scene/component.h"

/// Lists the parts of a figure that others leave alone: some transforms with all that is below them.
class rigIgnoreTransformAndChilds : public component {
public:
    std::vector<ref<transform>> childsToIgnore;
    std::vector<ref<transform>> objectsToIgnoreChildren;
    int numberOfChilds = 0;

    void setChildrenList();
    void removeChildList();

    std::vector<ref<transform>> getChildrenList() const { return childsToIgnore; }
};
