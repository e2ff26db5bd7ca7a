#include "online/NetViewMineCheck.h"
#include "platform/network/sharedObject.h"

void NetViewMineCheck::follow() {
    const bool isMine = isOwn(object());
    if (std::exchange(isLocal, isMine) == isMine) return;
    if (isMine) {                             // only what it took
        for (const auto& c : std::exchange(switchedOffHere, {})) if (c) c->setEnabled(true);
        for (const auto& o : std::exchange(asleepHere, {})) if (o) o->setActive(true);
        return;
    }
    for (const auto* list : {&localScripts, &localComponents})
        for (const auto& c : *list) if (c && c->isEnabled()) switchedOffHere.push_back(c);
    for (const auto& o : localObjects) if (o && o->isActive()) asleepHere.push_back(o);
    for (const auto& c : std::vector(switchedOffHere)) c->setEnabled(false);
    for (const auto& o : std::vector(asleepHere)) o->setActive(false);
}
