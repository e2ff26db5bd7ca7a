#pragma once
#include "platform/scene/ref.h"
#include <string>

class sceneObject;
class uiRect;

/// A kind of thing on the map, by name. The game itself asks for "Mark", "Beacon", "Path Element", "Objective", "Locked Door",
/// "Unlocked Door", "Locked Chest", "Chest" and "Friend".
struct mapIconType {
    std::string typeName;
    ref<uiRect> icon;                               ///< Template of its icons.
    bool showIconPreview = false, enabled = false;  ///< For tools.
    bool useCompassIcon = false;                    ///< The compass shows it, too …
    ref<sceneObject> compassIconTemplate;           ///< … like this …
    float verticalOffset = 0;                       ///< … so high.
};
