#pragma once
#include "blocks/easedMove.h"
#include "platform/scene/component.h"

class material;

/// Blends materials into their colours within three seconds.
class changeObjectColors : public component {
public:
    bool changeColors = false;
    std::vector<ref<material>> materials;
    std::vector<color> originalColor;  ///< One a material.
    float timer = 0;                   ///< Seconds since it began.

    void setCurrentColors(const std::vector<ref<material>>& materialsList, const std::vector<color>& originalColorList);

protected:
    void frame() override;

private:
    static constexpr float duration = 3;
    easedMove easing{duration};
};
