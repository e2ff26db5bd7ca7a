#include "online/ProfilerController.h"
#include "online/GetAvailableProfilerStats.h"
#include "platform/ui/canvas.h"
#include "platform/ui/uiText.h"
#include <numeric>

double ProfilerController::GetRecorderFrameAverage(const counterRecorder& recorder) {
    const std::vector<double>& samples = recorder.samples();
    return recorder.capacity() ? std::accumulate(samples.begin(), samples.end(), 0.0) / recorder.capacity() : 0;
}

std::array<counterRecorder*, 7> ProfilerController::recorders() {
    return {&systemMemoryRecorder, &gcMemoryRecorder, &mainThreadTimeRecorder, &drawCallsCountRecorder, &totalBatchesCountRecorder,
            &trianglesCountRecorder, &verticesCountRecorder};
}

void ProfilerController::switchedOn() {
    systemMemoryRecorder.start("System Used Memory", 1);
    gcMemoryRecorder.start("GC Reserved Memory", 1);
    mainThreadTimeRecorder.start("Main Thread", 15);
    drawCallsCountRecorder.start("Draw Calls Count", 1);
    totalBatchesCountRecorder.start("Total Batches Count", 1);
    trianglesCountRecorder.start("Triangles Count", 1);
    verticesCountRecorder.start("Vertices Count", 1);
    GetAvailableProfilerStats::EnumerateProfilerStats();
}

void ProfilerController::switchedOff() {
    for (counterRecorder* r : recorders()) r->stop();
    if (canvasObject) world().destroy(std::exchange(canvasObject, {}));
}

static std::string integerText(double n) { return std::to_string(static_cast<long long>(n)); }

void ProfilerController::frame() {
    for (counterRecorder* r : recorders()) r->sample();
    constexpr double megabyte = 1'048'576;
    statsText = "Frame Time: " + toText(static_cast<float>(GetRecorderFrameAverage(mainThreadTimeRecorder) * 1e-6f), 1) + " ms\n"
        "GC Memory: " + integerText(gcMemoryRecorder.lastValue() / megabyte) + " MB\n"
        "System Memory: " + integerText(systemMemoryRecorder.lastValue() / megabyte) + " MB\n"
        "Draw Calls: " + integerText(drawCallsCountRecorder.lastValue()) + "\n"
        "Total Batches: " + integerText(totalBatchesCountRecorder.lastValue()) + "\n"
        "Tris: " + integerText(trianglesCountRecorder.lastValue()) + "\n"
        "Verts: " + integerText(verticesCountRecorder.lastValue()) + "\n";
    showText();
}

/// Its place is in pixels from the top left.
void ProfilerController::showText() {
    if (!label) {
        canvasObject = world().create("stats");
        if (!canvasObject) return;
        canvasObject->add<canvas>()->drawOrder = 100;
        const auto textObject = world().create("text", canvasObject);
        const auto rect = textObject->add<uiRect>();
        rect->setPlace(uiRect::places::topLeft);
        rect->setAnchoredPosition({10, -30});
        rect->setSize({250, 150});
        label = textObject->add<uiText>();
        label->setFontSize(14);
        label->setAlignment(uiText::alignments::topLeft);
    }
    label->setText(statsText);
}
