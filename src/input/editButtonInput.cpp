#include "input/editButtonInput.h"
#include "input/keyDisplayNames.h"
#include "platform/input/devices.h"
#include "platform/ui/uiText.h"

std::string editButtonInput::displayName(const std::string& keyOrButton) const {
    const keyCode key = isForGamepad ? keyCode::None : keyNamed(keyOrButton);
    return key == keyCode::None ? keyDisplayName(keyOrButton) : keyDisplayName(key);
}

void editButtonInput::beforeDrawing() {
    if (wordsText && actionKeyText) wordsText->setText(displayName(actionKeyText->text()));
}
