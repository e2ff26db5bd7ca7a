#pragma once
#include "platform/scene/component.h"

class uiText;

/// Messages that show for a while.
class showMessageOnHUDSystem : public component {
public:
    struct messageInfo {
        std::string Name;
        std::string messageContent;
        ref<sceneObject> messagePanel;
        ref<uiText> messageText;
        float messageDuration = 0;  ///< Seconds of game time.
        event<> eventOnMessage;
        bool dontActivateMessageIfShowing = false;  ///< Otherwise it begins anew.
        bool showingMessage = false;
        routineSlot messageCoroutine;
    };

    std::vector<shared<messageInfo>> messageInfoList;

    void showMessagePanel(const std::string& messageName);  ///< All of that name.
    void showObjectMessage(int messageIndex);

protected:
    void switchedOff() override;

private:
    routine showObjectMessageCoroutine(shared<messageInfo>);
};
