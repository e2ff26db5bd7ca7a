#include "ui/menus/buttonSounds.h"
#include "platform/audio/soundSource.h"
#include "platform/ui/uiButton.h"

void bindClickSounds(sceneObject& menu, sceneObject& soundOwner) {
    const auto click = soundOwner.get<soundSource>();
    if (click)
        for (const auto& button : menu.allBelow<uiButton>(true)) button->onClick.bind(click, "play");
}
