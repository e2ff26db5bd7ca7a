#pragma once
#include "platform/scene/component.h"
#include "platform/time/clock.h"

namespace PlixModules::PlixUtilities {

/// The clock of the AI: the same for everybody in a frame, and a step's own within a step.
class EngineTime {
public:
    static float DeltaTime() { return frameTime(); }

    static float Time() { return now(); }
};

/// True at the desired frequency, if it is called at the expected one: at 10 and 60 a second, in each sixth call.
class UpdateCounter {
public:
    UpdateCounter(float desiredFrequency, float expectedCallFrequency) : allowUpdatePerCalls(expectedCallFrequency / desiredFrequency) {}

    bool Update() {
        const bool isDue = static_cast<float>(++counter) >= allowUpdatePerCalls;
        if (isDue) counter = 0;
        return isDue;
    }

private:
    float allowUpdatePerCalls;
    int counter = 0;
};

/// The game's limit of frames a second, from the creation of this component on.
class SetFramerate : public component {
public:
    int targetFrameRate = 60;

private:
    void created() override;
};

}
