#pragma once
#include "core/playerComponentsManager.h"
#include "devices/core/electronicDevice.h"
#include "devices/core/usingDevicesSystem.h"

// Things with a screen of their own for whoever uses them: boards, talkers, stations. Their adapter knows whether
// somebody has them; a thing without one is on and off in turn.

/// Whether it is in use after the use that has just come.
inline bool isUsedNow(const sceneObject& thing, bool wasUsed) {
    const auto adapter = thing.get<electronicDevice>();
    return adapter ? adapter->usingDevice : !wasUsed;
}
/// Its screen was closed: whoever has the thing leaves it the usual way, which tells the thing. False: nobody had it.
inline bool leaveThing(const ref<sceneObject>& thing, const ref<sceneObject>& user) {
    const auto hands = partOf(user, &playerComponentsManager::mainUsingDevicesSystem);
    if (!thing || !hands || !hands->isUsing(thing)) return false;
    hands->letGo();
    return true;
}
/// For what keeps nobody: it can be used again.
inline void setThingFree(const ref<sceneObject>& thing) { if (const auto adapter = thing ? thing->get<electronicDevice>() : nullptr) adapter->setUsingDeviceState(false); }
