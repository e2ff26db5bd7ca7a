#pragma once
#include "platform/scene/component.h"

class uiText;

/// Counts down on the screen of the dead, shows him an advert and gives him a new body.
class DieRespawn : public component {
public:
    ref<uiText> textSeconds;
    ref<sceneObject> templateToNetDestroy, ragdollToNetDestroy;
    int respawnTime = 6;  ///< Seconds.
    float respawnAdsDelay = 2;

protected:
    void start() override { countdown = respawnAfterCountdown(); }

private:
    void showSeconds() const;
    routine respawnAfterCountdown();
    routineSlot countdown;
};
