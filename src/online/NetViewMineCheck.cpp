#include "online/NetViewMineCheck.h"
#include "platform/network/sharedObject.h"

void NetViewMineCheck::applyOwnership() {
    const bool isMine = hasAuthorityOver(object());
    if (std::exchange(wasMine, isMine) == isMine) return;
    if (isMine) {  // only what it disabled
        for (const auto& c : std::exchange(disabledComponents, {}))
            if (c) c->setEnabled(true);
        for (const auto& o : std::exchange(deactivatedObjects, {}))
            if (o) o->setActive(true);
        return;
    }
    for (const auto* list : {&localScripts, &localComponents})
        for (const auto& c : *list)
            if (c && c->isEnabled()) disabledComponents.push_back(c);
    for (const auto& o : localObjects)
        if (o && o->isActive()) deactivatedObjects.push_back(o);
    for (const auto& c : std::vector(disabledComponents)) c->setEnabled(false);
    for (const auto& o : std::vector(deactivatedObjects)) o->setActive(false);
}
