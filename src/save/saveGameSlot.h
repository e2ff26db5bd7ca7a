#pragma once
#include "save/saveGameSystem.h"

/// On a slot of a save menu: its parts.
class saveGameSlot : public component {
public:
    shared<saveGameSystem::buttonInfo> buttonInfo;
};
