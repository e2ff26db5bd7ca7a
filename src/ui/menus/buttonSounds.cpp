#include "ui/menus/buttonSounds.h"
#include "platform/audio/soundSource.h"
#include "platform/ui/uiButton.h"

void giveButtonsSound(sceneObject& menu) {
    const auto click = menu.get<soundSource>();
    if (click) for (const auto& button : menu.allBelow<uiButton>(true)) button->onClick.bind(click, "play");
}
