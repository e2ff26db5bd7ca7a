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
    systemMemoryRecorder.begin("System Used Memory", 1);
    gcMemoryRecorder.begin("GC Reserved Memory", 1);
    mainThreadTimeRecorder.begin("Main Thread", 15);
    drawCallsCountRecorder.begin("Draw Calls Count", 1);
    totalBatchesCountRecorder.begin("Total Batches Count", 1);
    trianglesCountRecorder.begin("Triangles Count", 1);
    verticesCountRecorder.begin("Vertices Count", 1);
    GetAvailableProfilerStats::EnumerateProfilerStats();
}
void ProfilerController::switchedOff() {
    for (counterRecorder* r : recorders()) r->end();
    if (sheet) world().destroy(std::exchange(sheet, {}));
}
static std::string whole(double n) { return std::to_string(static_cast<long long>(n)); }
void ProfilerController::frame() {
    for (counterRecorder* r : recorders()) r->look();
    constexpr double megabyte = 1'048'576;
    statsText = "Frame Time: " + toText(static_cast<float>(GetRecorderFrameAverage(mainThreadTimeRecorder) * 1e-6f), 1) + " ms\n"
        "GC Memory: " + whole(gcMemoryRecorder.lastValue() / megabyte) + " MB\n"
        "System Memory: " + whole(systemMemoryRecorder.lastValue() / megabyte) + " MB\n"
        "Draw Calls: " + whole(drawCallsCountRecorder.lastValue()) + "\n"
        "Total Batches: " + whole(totalBatchesCountRecorder.lastValue()) + "\n"
        "Tris: " + whole(trianglesCountRecorder.lastValue()) + "\n"
        "Verts: " + whole(verticesCountRecorder.lastValue()) + "\n";
    showText();
}
/// Its place is in pixels from the top left.
void ProfilerController::showText() {
    if (!shown) {
        sheet = world().create("stats");
        if (!sheet) return;
        sheet->add<canvas>()->drawOrder = 100;
        const auto box = world().create("text", sheet);
        const auto place = box->add<uiRect>();
        place->setPlace(uiRect::places::topLeft);
        place->setAnchoredPosition({10, -30});
        place->setSize({250, 150});
        shown = box->add<uiText>();
        shown->setFontSize(14);
        shown->setAlignment(uiText::alignments::topLeft);
    }
    shown->setText(statsText);
}
