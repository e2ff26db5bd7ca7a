#pragma once
#include "platform/scene/component.h"

/// The map of one player.
class mapSystem : public component {
public:
    void enableOrDisableMiniMap(bool state);
};
