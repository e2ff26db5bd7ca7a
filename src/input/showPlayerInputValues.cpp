#include "input/showPlayerInputValues.h"
#include "input/playerInputManager.h"
#include "platform/ui/uiText.h"

void showPlayerInputValues::frame() {
    if (!inputText || !playerInput) return;
    const vector2 axis = playerInput->getPlayerMovementAxis();
    if (shownAxis == axis) return;
    shownAxis = axis;
    inputText->setText("(" + toText(axis.x, 2) + ", " + toText(axis.y, 2) + ")");
}
