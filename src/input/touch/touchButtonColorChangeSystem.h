#pragma once
#include "platform/ui/uiImage.h"

/// Gives an image one of two colours, as events say.
class touchButtonColorChangeSystem : public component {
public:
    ref<uiImage> mainImage;
    color regularColor, pressedColor;

    void setRegularColor() {
        if (mainImage) mainImage->setColor(regularColor);
    }

    void setPressedColor() {
        if (mainImage) mainImage->setColor(pressedColor);
    }
};
