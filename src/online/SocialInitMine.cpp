#include "online/SocialInitMine.h"
#include "platform/services/friends.h"

void SocialInitMine::initialize() {
    if (friends().isInitialized()) return friends().reportAppStart();
    const ref<SocialInitMine> me = this;
    friends().initialize(
            [me] {
                if (me) me->InitCallback();
            },
            [](bool) {});
}

void SocialInitMine::InitCallback() {
    if (friends().isInitialized()) friends().reportAppStart();
}

void SocialInitMine::InviteFriends() {
    initialize();
    const ref<SocialInitMine> me = this;
    friends().invite("Come play this great game!", [me](const std::string& result) {
        logInformation(result);
        if (me) me->whenInvited(result);
    });
}

void SocialInitMine::AuthCallback() {
    if (!friends().isLoggedIn()) return;
    logInformation(friends().userId(), this);
    for (const std::string& permission : friends().permissions()) logInformation(permission, this);
}
