#pragma once
#include "platform/scene/component.h"

/// The actions of a vehicle and the keys that its driver has for them.
class inputActionManager : public component {
public:
    struct Axes {
        std::string Name;
        bool showInControlsMenu = false;
        std::string keyButton;                 ///< The key's name, to be shown.
    };
    struct multiAxes {
        std::string axesName;
        std::vector<std::shared_ptr<Axes>> axes;
    };
    std::vector<std::shared_ptr<multiAxes>> multiAxesList;
};
