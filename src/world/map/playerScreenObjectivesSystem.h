#pragma once
#include "platform/scene/component.h"

struct objectiveMark;

/// The markers of objectives on one player's screen.
class playerScreenObjectivesSystem : public component {
public:
    void pauseOrResumeShowObjectives(bool state);          ///< True pauses.
    void addElementToPlayerList(const objectiveMark&);
    bool objectAlreadyOnList(ref<sceneObject> objectToCheck);
    void removeElementFromListByPlayer(ref<sceneObject> objectToRemove);
};
