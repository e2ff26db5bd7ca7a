#include "online/SocialInitMine.h"
#include "platform/services/friends.h"

void SocialInitMine::initialise() {
    if (friends().isInitialised()) return friends().activate();
    const ref<SocialInitMine> me = this;
    friends().initialise([me] { if (me) me->InitCallback(); }, [](bool) {});
}
void SocialInitMine::InitCallback() { if (friends().isInitialised()) friends().activate(); }
void SocialInitMine::InviteFriends() {
    initialise();
    const ref<SocialInitMine> me = this;
    friends().invite("Come play this great game!", [me](const std::string& result) {
        logInformation(result);
        if (me) me->whenInvited(result);
    });
}
void SocialInitMine::AuthCallback() {
    if (!friends().isLoggedIn()) return;
    logInformation(friends().user(), this);
    for (const std::string& permission : friends().permissions()) logInformation(permission, this);
}
