#pragma once
#include "platform/scene/component.h"

/// The way to the player's friends.
class SocialInitMine : public component {
public:
    event<std::string> whenInvited;           ///< With what came of it.

    void InviteFriends();
    void InitCallback();
    void AuthCallback();

protected:
    void created() override { begin(); }

private:
    void begin();
};
