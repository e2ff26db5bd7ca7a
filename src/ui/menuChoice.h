#pragma once
#include "platform/scene/sceneObject.h"
#include <unordered_map>

/// Which control a player has chosen in the page before him. Menus propose one, and each page remembers its own.
/// A light shows it, or a gamepad's pointer.
class menuChoice {
public:
    enum class begins { byKeys, atFirst, always };         ///< When a page has something chosen; `always` also after others took it away.

    // Each with the `steeredBy` of the player's canvas.
    void choose(ref<sceneObject> control, int steeredBy);
    /// In each frame; none is the game itself: an answer in a talk, say.
    void turnTo(const ref<sceneObject>& newPage, begins, int steeredBy);
    void goBack();                             ///< To what was chosen last, unless that is forgotten.
    void forget() { lastChosen = nullptr; }

private:
    ref<sceneObject> page, chosen, lastChosen;
    std::unordered_map<ref<sceneObject>, ref<sceneObject>> lastOn;     // each page, as long as one is open
};
