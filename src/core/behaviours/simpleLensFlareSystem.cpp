#include "core/behaviours/simpleLensFlareSystem.h"

void simpleLensFlareSystem::enableOrDisableLesnFlare(bool) { mainRoutine = flash(); }
routine simpleLensFlareSystem::flash() {
    show(true);
    co_await seconds(lensActiveDuration);
    show(false);
}
void simpleLensFlareSystem::switchedOff() {
    if (!mainRoutine.running()) return;
    mainRoutine.stop();
    show(false);
}
void simpleLensFlareSystem::show(bool state) { if (lensFlareSceneObject) lensFlareSceneObject->setActive(state); }
