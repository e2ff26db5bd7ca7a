#include "core/behaviours/simpleLensFlareSystem.h"

void simpleLensFlareSystem::enableOrDisableLesnFlare(bool) { mainRoutine = flash(); }

routine simpleLensFlareSystem::flash() {
    setVisible(true);
    co_await seconds(lensActiveDuration);
    setVisible(false);
}

void simpleLensFlareSystem::switchedOff() {
    if (!mainRoutine.running()) return;
    mainRoutine.stop();
    setVisible(false);
}

void simpleLensFlareSystem::setVisible(bool state) {
    if (lensFlareSceneObject) lensFlareSceneObject->setActive(state);
}
