#include "online/PushInitMine.h"
#include "platform/services/pushMessages.h"

static void handleOpened(const pushProvider::payload& data) {
    const auto warnings = world().findByTag("WarningsManager");
    if (!warnings) return;
    if (data.contains("day1present")) warnings->send("ShowWarning", "Day1Present");
    else if (data.contains("day3present")) warnings->send("ShowWarning", "Day3Present");
}

void PushInitMine::created() {
    pushProvider& messages = pushMessages();
    messages.whenOpened(handleOpened);
    messages.begin(applicationId, {{"autoPrompt", false}, {"inAppLaunchURL", false}});
    messages.showInGame(true);
    messages.askPermission([](bool granted) {
        logInformation("messages outside of the game are " + std::string(granted ? "allowed" : "refused"));
    });
}
