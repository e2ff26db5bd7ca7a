#pragma once
#include "platform/scene/component.h"

class AIHealtSliderInfo;
class uiRect;
class uiSlider;

/// A health bar over its owner. The scene has one record of it, and each player a copy with a bar on its own screen.
struct healthSliderInfo {
    std::string Name;
    ref<transform> sliderOwner;
    int ID = 0;
    bool sliderOwnerLocated = false;  ///< The player has seen the owner; the bar may show.
    bool sliderCanBeShown = true;
    bool sliderOwnerDowned = false;  ///< Until it is up again, the bar waits.
    bool useSliderOffset = false;
    vector3 sliderOffset;                     ///< In the world; characters take it along onto walls.
    bool useHealthSlideInfoOnScreen = false;  ///< Shown in the player's fixed panel instead of over the owner.

    float healthAmount = 0, maxHealthAmount = 0, shieldAmount = 0, maxShieldAmount = 0;

    // The scene's record only, for players who come later.
    ref<sceneObject> sliderTemplate;
    color textColor, sliderColor;

    // The bar on a player's screen.
    ref<sceneObject> sliderSceneObject;
    ref<uiRect> sliderRectTransform;
    ref<AIHealtSliderInfo> sliderInfo;
    ref<uiSlider> healthSlider, shieldSlider;
    bool iconCurrentlyEnabled = false;  ///< It counts as shown.
};
