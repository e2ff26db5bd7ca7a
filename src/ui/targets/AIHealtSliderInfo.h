#pragma once
#include "platform/scene/component.h"

class uiImage;
class uiSlider;
class uiText;

/// The parts of a health bar that floats over its owner, or of a player's fixed panel. All but the first may be missing.
class AIHealtSliderInfo : public component {
public:
    ref<uiSlider> healthSlider;
    ref<uiText> nameText;
    ref<uiImage> sliderBackground;  ///< Takes the owner's colour: friend or foe.
    ref<uiSlider> shieldSlider;
};
