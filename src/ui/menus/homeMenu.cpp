#include "ui/menus/homeMenu.h"
#include "blocks/timeScale.h"
#include "platform/audio/soundListener.h"
#include "platform/input/devices.h"
#include "platform/scene/loading.h"
#include "platform/ui/pointing.h"
#include "ui/menus/buttonSounds.h"

/// Players come here out of a paused game, too.
void homeMenu::start() {
    if (useInitialUIElementSelected && !selectedElement()) selectElement(initialUIElementSelected);  // unless there is a game to go on with
    setAllSoundsPaused(false);
    updateTimeScale();
    bindClickSounds(object(), object());
}

/// With nothing but fingers, a second entry would be lit beside the one that was tapped.
static bool hasOnlyTouch() { return isTouchPlatform() && std::ranges::all_of(gamepadNames(), &std::string::empty); }

/// A click or a finger clears the selection; keys and gamepads go on from where they were.
void homeMenu::frame() {
    if (!useInitialUIElementSelected) return;
    if (const auto selected = selectedElement()) return void(lastSelected = selected);
    if (keyIsDown(keyCode::Mouse0) || !touches().empty() || hasOnlyTouch() || isGamepadPointing()) return;
    selectElement(lastSelected && lastSelected->isActiveInScene() ? lastSelected : initialUIElementSelected);
}

void homeMenu::loadScene(int sceneNumber) { ::loadScene(sceneNumber); }

void homeMenu::confirmExit() { quitGame(); }

void homeMenu::setGameVolume(float newValue) { setMasterVolume(newValue); }
