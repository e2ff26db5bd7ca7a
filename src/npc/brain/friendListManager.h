#pragma once
#include "platform/scene/component.h"

/// The partners that follow a character.
class friendListManager : public component {
public:
    event<> eventToSetCharacterAsAI;
    event<> eventToSetCharacterAsPlayer;

    void removeAllFriends();
};
