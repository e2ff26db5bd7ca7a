#include "core/behaviours/changeObjectColors.h"
#include "platform/graphics/material.h"

void changeObjectColors::setCurrentColors(const std::vector<ref<material>>& materialsList, const std::vector<color>& originalColorList) {
    materials = materialsList;
    originalColor = originalColorList;
    timer = 0;
    easing = easedMove(duration);
    changeColors = true;
}

void changeObjectColors::frame() {
    if (!changeColors) return;
    timer += frameTime();
    const float fraction = easing.nextLerpFactor();
    const std::size_t count = std::min(materials.size(), originalColor.size());
    for (std::size_t i = 0; i < count; ++i)
        if (materials[i]) materials[i]->setMainColor(lerp(materials[i]->mainColor(), originalColor[i], fraction));
}
