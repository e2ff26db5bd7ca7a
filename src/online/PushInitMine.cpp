#include "online/PushInitMine.h"
#include "platform/services/pushMessages.h"

static void handleOpenedMessage(const pushProvider::payload& data) {
    const auto warnings = world().findByTag("WarningsManager");
    if (!warnings) return;
    if (data.contains("day1present")) warnings->send("ShowWarning", "Day1Present");
    else if (data.contains("day3present")) warnings->send("ShowWarning", "Day3Present");
}

void PushInitMine::created() {
    pushProvider& provider = pushMessages();
    provider.whenMessageOpened(handleOpenedMessage);
    provider.begin(applicationId, {{"autoPrompt", false}, {"inAppLaunchURL", false}});
    provider.showAsSystemMessages(true);
    provider.askPermission([](bool granted) {
        logInformation("messages outside of the game are " + std::string(granted ? "allowed" : "refused"));
    });
}
