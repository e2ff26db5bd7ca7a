#include "online/commonTask.h"
#include "online/roomEnemy.h"
#include "platform/audio/soundSource.h"
#include "platform/network/sharedObject.h"
#include "platform/ui/uiText.h"

static bool isMine(const component& c) {
    const auto view = c.object().get<sharedObject>();
    return !view || view->isMine();
}
/// All games remember who lies there: one of them may have to count on.
void commonTask::count() {
    std::erase_if(fallen, [](const auto& enemy) { return !enemy || enemy->healthAmount > 0; });
    for (const auto& enemy : world().all<roomEnemy>()) {
        if (enemy->healthAmount > 0 || contains(fallen, enemy)) continue;
        fallen.push_back(enemy);
        if (isMine(*this) && beaten < wanted) ++beaten;
    }
}
routine commonTask::beginAnew() {
    co_await seconds(timeOfPraise);
    beaten = 0;
}
void commonTask::frame() {
    beaten = clamp(beaten, 0, wanted);        // another game may tell anything
    count();
    const bool isDone = beaten >= wanted;
    if (isDone && isMine(*this) && !beginning.running()) beginning = beginAnew();
    if (std::exchange(told, beaten) == beaten) return;
    if (shown) shown->setText(isDone ? praise : title + " " + toText(beaten) + " of " + toText(wanted));
    if (const auto sound = object().get<soundSource>(); sound && isDone && !sound->isPlaying()) sound->play();
}
