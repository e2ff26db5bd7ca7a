#pragma once
#include "platform/scene/sceneObject.h"
#include <unordered_map>

/// Which control a player has chosen in the page before him. Menus propose one, and each page remembers its own.
/// A light shows it, or a gamepad's pointer.
class menuFocus {
public:
    enum class autoSelect { onKey, onOpen, always };  ///< When a page has something chosen; `always` also after others took it away.

    // `inputDevice` is the `steeredBy` of the player's canvas.
    void choose(ref<sceneObject> control, int inputDevice);
    /// In each frame; null while no menu is open: in a talk, say.
    void updateForPage(const ref<sceneObject>& currentPage, autoSelect, int inputDevice);
    void selectLastChosen();  ///< What was chosen last, unless that was cleared.

    void clearLastChosen() { lastFocusedControl = nullptr; }

private:
    ref<sceneObject> page, focusedControl, lastFocusedControl;
    std::unordered_map<ref<sceneObject>, ref<sceneObject>> chosenByPage;  // each page, as long as one is open
};
