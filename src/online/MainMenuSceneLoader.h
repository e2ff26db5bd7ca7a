#pragma once
#include "platform/scene/component.h"

class uiSlider;
class uiText;

/// Switched on, it loads a scene and shows how far that is.
class MainMenuSceneLoader : public component {
public:
    std::string sceneToLoad;  ///< Its name.
    ref<uiText> percentLoaded;
    ref<uiSlider> loadingBar;  ///< From 0 to 1.

protected:
    void switchedOn() override { loading = load(); }

    void switchedOff() override { loading.stop(); }

private:
    routine load();
    routineSlot loading;
};
