#pragma once
#include "platform/scene/component.h"

/// Shows over a character what state it is in.
class characterStateIconSystem : public component {
public:
    void setCharacterStateIcon(const std::string& stateName);
    void disableCharacterStateIcon();
    void checkCharacterStateIconForViewChange();
};
