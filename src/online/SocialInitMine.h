#pragma once
#include "platform/scene/component.h"

/// Invites friends through the social service.
class SocialInitMine : public component {
public:
    event<std::string> whenInvited;  ///< With the result.

    void InviteFriends();
    void InitCallback();
    void AuthCallback();

protected:
    void created() override { initialize(); }

private:
    void initialize();
};
