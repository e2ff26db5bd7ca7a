#pragma once
#include "platform/scene/component.h"

class transform;

/// Whoever comes into a zone, or leaves it, begins one of his own actions or ends it. The zone's events say who.
class customActionSystemTrigger : public component {
public:
    bool activateActionOnEnter = false, activateActionOnExit = false;
    std::string actionToActivateName;
    bool stopActionActive = false;  ///< Ends the action instead.
    bool setCustomActionSystemTransform = false;
    ref<transform> customActionSystemTransform;  ///< Where the action is then measured from.

    void setPlayerOnEnter(ref<sceneObject> newPlayer) {
        if (activateActionOnEnter) activateCustomAction(newPlayer);
    }

    void setPlayerOnExit(ref<sceneObject> newPlayer) {
        if (activateActionOnExit) activateCustomAction(newPlayer);
    }

    void activateCustomAction(ref<sceneObject> newPlayer);
};
