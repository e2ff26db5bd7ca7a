#include "online/commonTask.h"
#include "platform/audio/soundSource.h"
#include "platform/network/sharedObject.h"
#include "platform/ui/uiText.h"

routine commonTask::beginAnew() {
    co_await seconds(timeOfPraise);
    beaten = 0;
}
void commonTask::frame() {
    beaten = clamp(beaten, 0, wanted);        // another game may tell anything
    const bool isDone = beaten >= wanted;
    if (isDone && isOwn(object()) && !beginning.running()) beginning = beginAnew();
    if (std::exchange(told, beaten) == beaten) return;
    if (shown) shown->setText(isDone ? praise : title + " " + toText(beaten) + " of " + toText(wanted));
    if (const auto sound = object().get<soundSource>(); sound && isDone && !sound->isPlaying()) sound->play();
}
