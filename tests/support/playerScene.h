#pragma once
#include "platform/input/scriptedInput.h"
#include "tests/support/testScene.h"

/// A player of the game on a wide floor, moved by keys.
class playerScene : public testScene {
protected:
    /// He stands at the origin and looks along z. `more` are other objects, as `build` takes them: "{ … }, { … }"; `his`
    /// differs from the template: R"("children": [ { "name": "rig", … } ])".
    void makePlayer(std::string_view templateName = "character", std::string_view more = "", std::string_view his = "");

    /// The part of him that is a T, wherever it is: on the body, the rig, in his pockets or menus.
    template <class T>
    ref<T> part() const {
        return player->getBelow<T>(true);
    }

    void hold(const std::vector<keyCode>& keys, float time);  ///< Down together, for so long.

    void tap(keyCode key) { hold({key}, 0.1f); }

    ref<sceneObject> player, body;  ///< Who rides on something does not hang below `player`.
    scriptedInput hands;
};
