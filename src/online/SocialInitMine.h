#pragma once
#include "platform/scene/component.h"

/// The way to the player's friends.
class SocialInitMine : public component {
public:
    void InviteFriends();
    void InitCallback();
    void AuthCallback();

protected:
    void created() override { begin(); }

private:
    void begin();
};
