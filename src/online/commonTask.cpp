#include "online/commonTask.h"
#include "platform/audio/soundSource.h"
#include "platform/network/sharedObject.h"
#include "platform/ui/uiText.h"

routine commonTask::restartLater() {
    co_await seconds(timeOfPraise);
    beaten = 0;
}

void commonTask::frame() {
    beaten = clamp(beaten, 0, wanted);  // never trust a remote value
    const bool isDone = beaten >= wanted;
    if (isDone && hasAuthorityOver(object()) && !restartRoutine.running()) restartRoutine = restartLater();
    if (std::exchange(lastShownCount, beaten) == beaten) return;
    if (shown) shown->setText(isDone ? praise : title + " " + toText(beaten) + " of " + toText(wanted));
    if (const auto sound = object().get<soundSource>(); sound && isDone && !sound->isPlaying()) sound->play();
}
