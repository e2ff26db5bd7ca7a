#pragma once
#include "platform/scene/component.h"

/// The places where friends hide when they are told to.
class AIHidePositionsManager : public component {
public:
    std::vector<ref<transform>> hidePositionList;
    bool showGizmo = false;
    float gizmoRadius = 0;

    void addNewWayPoint();  ///< A metre ahead of the last one.
};
