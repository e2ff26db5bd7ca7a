#pragma once
#include "platform/scene/component.h"

/// Which side a character is on.
class characterFactionManager : public component {
public:
    void addCharacterFromFaction();
    void changeCharacterToFaction(const std::string& factionToChange);
    void removeCharacterDeadFromFaction();
};
