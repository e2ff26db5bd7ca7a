/*
 * Starts one timed routine for each message, which fills the text, opens the panel, waits and
 * closes it again. Messages may share a panel, and then the newest takes it over.
 */
#include "ui/hud/showMessageOnHUDSystem.h"
#include "platform/ui/uiText.h"

void showMessageOnHUDSystem::showMessagePanel(const std::string& messageName) {
    for (int i = 0; i < static_cast<int>(messageInfoList.size()); ++i) {
        const messageInfo& info = *messageInfoList[i];
        if (info.Name == messageName && !(info.showingMessage && info.dontActivateMessageIfShowing)) showObjectMessage(i);
    }
}

void showMessageOnHUDSystem::showObjectMessage(int messageIndex) {
    if (messageIndex < 0 || messageIndex >= static_cast<int>(messageInfoList.size())) return;
    const auto info = messageInfoList[messageIndex];
    // Otherwise the older timer would close the panel too early: with two messages of 5 seconds,
    // the second begun at second 3, it would go at 5 instead of 8.
    for (const auto& each : messageInfoList)
        if (info->messagePanel && each->messagePanel == info->messagePanel) each->messageCoroutine.stop();  // the panel is the newest one's
    info->messageCoroutine = showObjectMessageCoroutine(info);
}

routine showMessageOnHUDSystem::showObjectMessageCoroutine(shared<messageInfo> info) {
    scopedFlag showing(info->showingMessage, info->messageCoroutine);
    if (info->messageText) info->messageText->setText(info->messageContent);
    if (info->messagePanel) info->messagePanel->setActive(true);
    info->eventOnMessage();
    co_await seconds(info->messageDuration);
    if (info->messagePanel) info->messagePanel->setActive(false);
}

void showMessageOnHUDSystem::switchedOff() {
    for (const auto& info : messageInfoList) {
        // A stopped routine does not get to close its panel, so that is done here.
        info->messageCoroutine.stop();
        if (info->messagePanel) info->messagePanel->setActive(false);
    }
}
