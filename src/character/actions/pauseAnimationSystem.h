#pragma once
#include "blocks/timestamp.h"
#include "platform/scene/component.h"
#include "platform/time/routine.h"

class animator;
class playerController;
class transform;

/// Freezes the pose of a character, wholly or into a few pictures a second, while its animation goes on underneath or stops.
class pauseAnimationSystem : public component {
public:
    struct Snapshot {
        ref<::transform> transform;
        vector3 localPosition;
        rotation localRotation;
        void Update();
    };

    bool pauseAnimationEnabled = true;
    bool pauseAnimationActive = false;                     ///< The bones are held.
    bool pauseAnimatorStateInsteadOfReduceFrames = false;  ///< A pause for some seconds stops the animation.
    ref<playerController> mainPlayerController;
    ref<::animator> animator;
    std::vector<ref<transform>> transformList;  ///< The bones.
    std::vector<Snapshot> snapshots;
    int numberOfFrames = 1;  ///< A second.

    void setPauseAnimationActiveState(bool state);
    void activatPauseAnimationXSeconds(float pauseDuration);

    void setNumberOfFrames(int newValue) { numberOfFrames = newValue; }

    // For tools.
    void storeCharacterBones();

protected:
    void lateFrame() override;

    void switchedOff() override { endPause(); }

private:
    enum class pause { none, pose, animation };
    routine activatPauseAnimationXSecondsRoutine(float pauseDuration);
    void endPause();
    pause currentPause = pause::none;
    bool ownsSpeedOverride = false;  // this pause set it, nobody before it
    float previousSpeed = 1;
    timestamp updateTime;
    routineSlot pauseRoutine;
};
