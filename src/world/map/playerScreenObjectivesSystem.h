#pragma once
#include "platform/scene/component.h"

/// The markers of objectives on one player's screen.
class playerScreenObjectivesSystem : public component {
public:
    void pauseOrResumeShowObjectives(bool state);          ///< True pauses.
    void addElementToPlayerList(ref<sceneObject> obj, bool addMapIcon, bool useCloseDistance, float radiusDistance, bool showOffScreen, bool showMapWindowIcon, bool showDistanceInfo, bool showDistanceOffScreenInfo,
        const std::string& objectiveIconName, bool useCustomObjectiveColor, color objectiveColor, bool removeCustomObjectiveColor, int buildingIndex, float iconOffset, bool addIconOnRestOfPlayers);
    bool objectAlreadyOnList(ref<sceneObject> objectToCheck);
    void removeElementFromListByPlayer(ref<sceneObject> objectToRemove);
};
