#pragma once
#include "platform/scene/sceneObject.h"
#include <unordered_map>

class mouseCursorController;

/// Which control a player has chosen in the menu before him. Menus propose one, and each page remembers its own; a gamepad's pointer
/// shows it while there is one, otherwise it is selected for keys and buttons.
class menuChoice {
public:
    explicit menuChoice(const ref<mouseCursorController>& ofGamepad) : pointer(ofGamepad) {}

    void propose(ref<sceneObject> control, bool forGamepad);
    /// To the menu in front, in each frame; none forgets all. Answers whether it has just opened and chosen nothing yet.
    bool turnTo(ref<sceneObject> newMenu, bool beginsAtFirst);
    bool isOpen() const { return !!menu; }
    bool isWithin(const ref<sceneObject>& element) const { return element && menu && element->transform.isSameOrBelow(&menu->transform); }
    void selectFirst();
    void goBackBehindPause();                  ///< To an answer in a talk, say.

private:
    void take(const ref<sceneObject>& control);

    const ref<mouseCursorController>& pointer;
    ref<sceneObject> menu, chosen, behindPause;
    std::unordered_map<ref<sceneObject>, ref<sceneObject>> lastOn;     // each page, as long as one is open
};
