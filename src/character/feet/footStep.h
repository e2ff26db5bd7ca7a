#pragma once
#include "platform/scene/component.h"

class footStepManager;
class playerController;
class soundClip;
class soundSource;

/// On a small trigger under each foot: each time it touches ground, it asks its manager for the sound of that surface.
class footStep : public component {
public:
    enum class footSideType { left, right, center };  ///< The centre is for steps without feet, as in first person.

    bool footStepEnabled = true;
    layerMask layer{1};  ///< The ground that it notices.
    footSideType footSide = footSideType::left;
    ref<footStepManager> mainFootStepManager;  ///< That of its character when empty.
    ref<soundSource> audioSource;
    ref<playerController> playerControllerManager;
    vector2 volumeRange{0.8f, 1.2f};
    float waitTimeBetweenWalkSteps = 0.4f, waitTimeBetwennRunSteps = 0.1f;  ///< Sooner than this it is the same step.

    void playSound(ref<soundClip> clip);

    void setStepVolumeRange(vector2 newRange) { volumeRange = newRange; }

    void setOriginalStepVolume();

    void enableOrDisableFootStep(bool state) { footStepEnabled = state; }

    void setFooStepStateWithDelay(bool state, float delayAmount) { footStepStateDelayRoutine = setStepEnabledLater(state, delayAmount); }

private:
    void created() override;

    void switchedOn() override { lastTimeStep = now(); }  // who appears on the ground has made no step

    void triggerEntered(ref<collider>) override;
    routine setStepEnabledLater(bool state, float delay);
    routineSlot footStepStateDelayRoutine;
    float lastTimeStep = -1;
};
