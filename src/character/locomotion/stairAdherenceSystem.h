#pragma once
#include "platform/scene/component.h"

class playerController;

/// On stairs whose steps want other values than the character's own.
class stairAdherenceSystem : public component {
public:
    bool modifyStairsValuesOnPlayer = true;
    float stairsMinValue = 0.08f, stairsMaxValue = 0.25f;  ///< Heights that count as a step.
    float stairsGroundAdherence = 6.5f;

    void setStairsValuesOnPlayer(ref<playerController> newPlayerController);
};
