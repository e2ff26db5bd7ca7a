/*
 * Shows the flare object for lensActiveDuration seconds on each call, whatever flag is passed.
 */
#include "core/behaviours/simpleLensFlareSystem.h"

void simpleLensFlareSystem::enableOrDisableLesnFlare(bool) { mainRoutine = flash(); }

routine simpleLensFlareSystem::flash() {
    setFlareActive(true);
    co_await seconds(lensActiveDuration);
    setFlareActive(false);
}

void simpleLensFlareSystem::switchedOff() {
    // A stopped flash never reaches its last line, so the flare is hidden here.
    if (!mainRoutine.running()) return;
    mainRoutine.stop();
    setFlareActive(false);
}

void simpleLensFlareSystem::setFlareActive(bool state) {
    if (lensFlareSceneObject) lensFlareSceneObject->setActive(state);
}
