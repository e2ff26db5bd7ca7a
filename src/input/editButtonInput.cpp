#include "input/editButtonInput.h"
#include "input/keyWords.h"
#include "platform/ui/uiText.h"

void editButtonInput::beforeDrawing() { if (wordsText && actionKeyText) wordsText->setText(wordsForKey(actionKeyText->text())); }
