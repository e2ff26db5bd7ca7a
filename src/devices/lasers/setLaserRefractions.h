#pragma once
#include "platform/scene/component.h"

class laserShield;
class uiSlider;
class uiText;

/// A slider for how often a player's thrown beam bounces.
class setLaserRefractions : public component {
public:
    ref<sceneObject> objectToChange;  ///< The player.
    ref<uiText> textValue;
    std::string shieldAbilityName = "Shield";

    void getSliderValue(ref<uiSlider> slider);
    void setCurrentPlayer(ref<sceneObject> newPlayer);

protected:
    void start() override {
        if (objectToChange) setCurrentPlayer(objectToChange);
    }

private:
    ref<laserShield> currentPlayerShieldSystem;
};
