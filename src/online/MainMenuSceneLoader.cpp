#include "online/MainMenuSceneLoader.h"
#include "platform/scene/loading.h"
#include "platform/ui/uiSlider.h"
#include "platform/ui/uiText.h"

routine MainMenuSceneLoader::load() {
    co_await realSeconds(0.2);  // from a pause, too
    const int sceneIndex = findOrListScene(sceneToLoad);
    if (sceneIndex < 0) {
        logError("there is no scene named " + sceneToLoad, this);
        co_return;
    }
    loadSceneInBackground(sceneIndex);
    while (true) {
        const float progress = clamp01(loadingProgress() / 0.9f);
        if (loadingBar) loadingBar->setValue(progress);
        if (percentLoaded) percentLoaded->setText(toText(static_cast<int>(std::nearbyint(progress * 100))) + " % ");
        co_await nextFrame();
    }
}
