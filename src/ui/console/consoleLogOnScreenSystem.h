#pragma once
#include "platform/log.h"
#include "platform/scene/component.h"

class uiText;

/// Shows what the game logs, the newest line first. Several show the same text.
class consoleLogOnScreenSystem : public component {
public:
    ref<uiText> consoleLogText;
    int maxTextLength = 3000;                  ///< Letters; beyond them …
    int textLenghtToRemoveOnMaxAmount = 2500;  ///< … so many newest ones stay.

protected:
    void switchedOn() override;
    void frame() override;
    void switchedOff() override;

private:
    class listener;
    shared<listener> activeListener;
};
