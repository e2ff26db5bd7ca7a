#pragma once
#include "platform/scene/component.h"

/// Shows a lens flare for a moment.
class simpleLensFlareSystem : public component {
public:
    ref<sceneObject> mainLensFlare;
    float fadeLensFlareSpeed = 4;
    float lensActiveDuration = 2;  ///< Seconds.
    ref<sceneObject> lensFlareSceneObject;
    routineSlot mainRoutine;

    void enableOrDisableLesnFlare(bool state);  ///< False flashes it, too.

protected:
    void switchedOff() override;

private:
    void setFlareActive(bool state);
    routine flash();
};
