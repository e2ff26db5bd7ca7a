#pragma once
#include "platform/scene/component.h"
#include "platform/time/counters.h"
#include <array>

class uiText;

/// Shows profiling counters in the corner of the screen.
class ProfilerController : public component {
public:
    std::string statsText;

    static double GetRecorderFrameAverage(const counterRecorder& recorder);  ///< Too low until it is full.

protected:
    void switchedOn() override;
    void frame() override;
    void switchedOff() override;

private:
    counterRecorder systemMemoryRecorder, gcMemoryRecorder, mainThreadTimeRecorder;
    counterRecorder drawCallsCountRecorder, totalBatchesCountRecorder, trianglesCountRecorder, verticesCountRecorder;
    std::array<counterRecorder*, 7> recorders();
    void showText();
    ref<uiText> label;
    ref<sceneObject> canvasObject;
};
