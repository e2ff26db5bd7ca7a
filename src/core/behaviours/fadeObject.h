#pragma once
#include "platform/scene/component.h"

class renderer;

/// Fades an object out and removes it, also when it is switched off meanwhile. One sees it fade in a material that can be seen
/// through, such as "mark".
class fadeObject : public component {
public:
    float vanishSpeed = 0;       ///< Alpha a second.
    ref<renderer> meshRenderer;  ///< All below its object when empty.
    bool sendObjectToPoolSystemToDisable = false;

    void activeVanish(float newSpeed);  ///< 0 or less keeps the speed.

protected:
    void switchedOff() override;

private:
    struct fadedRenderer {
        ref<renderer> meshRenderer;
        color originalColor;
    };

    void removeObject();
    routine vanish();
    std::vector<fadedRenderer> fadedRenderers;  // since its first use
    routineSlot vanishRoutine;
};
