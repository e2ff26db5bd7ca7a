#include "input/editButtonInput.h"
#include "input/keyWords.h"
#include "platform/input/devices.h"
#include "platform/ui/uiText.h"

std::string editButtonInput::wordsFor(const std::string& choice) const {
    const keyCode key = isForGamepad ? keyCode::None : keyNamed(choice);
    return key == keyCode::None ? wordsForKey(choice) : wordsForKey(key);
}
void editButtonInput::beforeDrawing() { if (wordsText && actionKeyText) wordsText->setText(wordsFor(actionKeyText->text())); }
