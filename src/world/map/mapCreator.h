#pragma once
#include "platform/scene/component.h"

class mapSystem;

/// Builds the scene's map.
class mapCreator : public component {
public:
    void addNewPlayer(ref<mapSystem> playerMap, ref<sceneObject> player, bool fromEditor);
};
