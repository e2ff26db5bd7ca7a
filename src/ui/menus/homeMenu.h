#pragma once
#include "platform/scene/component.h"

/// The menu in which the game begins, or one at an end of it.
/// Its soundSource, if it has one, plays with each click.
class homeMenu : public component {
public:
    bool useInitialUIElementSelected = false;
    ref<sceneObject> initialUIElementSelected;  ///< Where a gamepad begins.

    void loadScene(int sceneNumber);  ///< By build index.
    void confirmExit();               ///< Ends the game.
    void setGameVolume(float newValue);

protected:
    void start() override;
    void frame() override;

private:
    ref<sceneObject> lastSelected;
};
