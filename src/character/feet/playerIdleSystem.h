#pragma once
#include "platform/scene/component.h"

class playerController;

/// Keeps a standing character alive: plays one idle variant after the other until the player moves.
class playerIdleSystem : public component {
public:
    struct idleInfo {
        std::string Name;
        bool currentState = false;  ///< It plays.
        float duration = 0;
        event<> eventToSetIdle;
    };

    bool idleEnabledAtStart = true;
    bool idleActive = false;
    int currentIdleInfoIndex = 0;
    bool playRandomIdle = false;  ///< Never one twice in a row.
    std::vector<shared<idleInfo>> idleInfoList;
    event<> eventOnStartIdle, eventOnStopIdle;
    ref<playerController> mainPlayerController;

    void activateIdle() {
        idleStoppedAutomatically = false;
        playIdle();
    }

    void deactivateIdle() { stopIdle(); }

    void setIdleIndex(int newValue);

private:
    void start() override;
    void switchedOn() override;
    void playIdle();
    void stopIdle();
    int nextIdleIndex() const;
    routine cycleIdles();
    routine watchInput();

    shared<idleInfo> currentIdleInfo;
    bool idleStoppedAutomatically = false;
    routineSlot idleRoutine, inputWatch;
};
