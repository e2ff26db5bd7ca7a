#pragma once
#include "platform/scene/component.h"

class playerInputManager;
class uiText;

/// Shows where a character is told to move: "(0.00, 1.00)".
class showPlayerInputValues : public component {
public:
    ref<uiText> inputText;
    ref<playerInputManager> playerInput;

protected:
    void frame() override;

private:
    std::optional<vector2> shownAxis;
};
