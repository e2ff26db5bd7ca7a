#pragma once
#include "platform/math/math.h"
#include "platform/scene/ref.h"
#include <string>

class sceneObject;

/// A target that a player marks: how it shows on the screen and the map, and when it counts as reached.
struct objectiveMark {
    ref<sceneObject> obj;
    std::string objectiveIconName;                       ///< Which kind of marker.
    float iconOffset = 0;                                ///< Metres above the target.
    bool addMapIcon = false, showMapWindowIcon = false;  ///< On the map with both.
    int buildingIndex = -1;                              ///< -1: in no building.
    bool useCloseDistance = false;                       ///< Whoever is that near has reached it.
    float radiusDistance = 0;                            ///< Metres; below 0: as the kind says.
    bool showOffScreen = true, showDistanceInfo = false, showDistanceOffScreenInfo = false;
    bool useCustomObjectiveColor = false;
    color objectiveColor = color::white;
    bool removeCustomObjectiveColor = true;  ///< The target keeps its own colours.
    bool addIconOnRestOfPlayers = false;
};
