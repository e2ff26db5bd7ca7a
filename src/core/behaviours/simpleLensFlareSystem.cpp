#include "core/behaviours/simpleLensFlareSystem.h"
#include "platform/scene/sceneObject.h"

void simpleLensFlareSystem::enableOrDisableLesnFlare(bool) { mainRoutine = flash(); }
routine simpleLensFlareSystem::flash() {
    if (lensFlareSceneObject) lensFlareSceneObject->setActive(true);
    co_await seconds(lensActiveDuration);
    if (lensFlareSceneObject) lensFlareSceneObject->setActive(false);
}
