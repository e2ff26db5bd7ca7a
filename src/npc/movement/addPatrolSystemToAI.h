#pragma once
#include "platform/scene/component.h"

/// For tools: gives an NPC a patrol.
class addPatrolSystemToAI : public component {
public:
    ref<sceneObject> AIWaypointPatrolTemplate;

    void addPatrolSystem();
};
