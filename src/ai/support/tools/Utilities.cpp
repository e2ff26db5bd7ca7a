/*
 * Times a call with a stopwatch, cuts text at a marker, draws a chance and sets the frame rate
 * limit when its component is created.
 */
#include "ai/support/tools/Utilities.h"
#include "ai/support/tools/EngineTime.h"
#include "ai/support/tools/PlixLogger.h"
#include "platform/graphics/screen.h"

namespace PlixModules::PlixUtilities {

int Utilities::MeasureMs(const std::function<void()>& act) {
    const stopwatch watch;
    act();
    return watch.milliseconds();
}

void Utilities::LogMs(const std::function<void()>& act, const std::string& textBeforeMs) {
    logInformation(textBeforeMs + toText(MeasureMs(act)) + "ms");
}

std::string Utilities::GetAfter(const std::string& input, const std::string& marker) {
    const auto at = input.find(marker);
    return at == input.npos ? "" : input.substr(0, at);
}

// The draw is a whole number, so 12.5 lets through the same draws as 13.
bool RandomChance::Get(float percentChance) { return static_cast<float>(randomIntBelow(0, 100)) < percentChance; }

void SetFramerate::created() { setFrameRateLimit(targetFrameRate); }

}
