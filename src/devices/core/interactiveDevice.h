#pragma once
#include "core/playerComponentsManager.h"
#include "devices/core/electronicDevice.h"
#include "devices/core/usingDevicesSystem.h"
#include "platform/input/devices.h"
#include "platform/time/routine.h"
#include <optional>

class camera;

// Things with a screen of their own for whoever uses them: boards, talkers, stations. Their adapter, the `electronicDevice`, knows
// whether somebody has them; a thing without one is on and off in turn.

/// Nothing without an adapter.
inline std::optional<bool> adapterInUse(const ref<electronicDevice>& adapter) {
    return adapter ? std::optional<bool>(adapter->usingDevice) : std::nullopt;
}

/// Its screen was closed: whoever has the thing leaves it the usual way, which tells the thing. False: nobody had it.
inline bool tryLeaveDevice(const ref<sceneObject>& device, const ref<sceneObject>& user) {
    const auto deviceUser = partOf(user, &playerComponentsManager::mainUsingDevicesSystem);
    if (!device || !deviceUser || !deviceUser->isUsing(device)) return false;
    deviceUser->letGo();
    return true;
}

/// For devices at which nobody stays: it can be used again.
inline void setDeviceUnused(const ref<sceneObject>& device) {
    if (const auto adapter = device ? device->get<electronicDevice>() : nullptr) adapter->setUsingDeviceState(false);
}

/// What a panel, a lock or an instrument derives from: who uses it now, and what that one's hands do to it. Keys, mouse and
/// fingers count for its user only, in their own view, and never in a pause or a menu.
///
/// Whether it is in use is asked, not counted. With each use: `usingDevice = adapterInUse().value_or(!usingDevice)`. In each frame:
/// `if (hasUseJustEnded()) …` ends what began with a use; what an event has set going without a user goes on.
class interactiveDevice : public component {
protected:
    virtual ref<electronicDevice> deviceAdapter() const { return object().get<electronicDevice>(); }

    std::optional<bool> adapterInUse() const { return ::adapterInUse(deviceAdapter()); }  ///< Nothing without an adapter.

    bool hasUseJustEnded();                 ///< Once, in the first frame after a use, however that ended.
    virtual ref<sceneObject> user() const;  ///< Nobody while it is not in use. Without an adapter: for the thing to say.

    ref<camera> userCamera() const;
    bool acceptsInput() const;  ///< Somebody uses it, and no pause or menu is in the way.
    bool acceptsKeys() const;   ///< And has the keyboard.
    /// Mouse and fingers that went down in that view, until they are up. One that a pause, a menu or the end of the use takes
    /// away is `Canceled`, once. Ask in each frame of the use; several times in one is the same.
    const std::vector<touchRecord>& userTouches();
    bool keyWentDown(keyCode key) const;  ///< Also a key that means something else in play.
    bool digitWentDown(int) const;        ///< Above the letters, or on the block beside them.

    bool keyWentDown(std::string_view name) const { return keyWentDown(keyNamed(name)); }

    /// Solved: after so many seconds it is left, if that is still the same use and its adapter's `stopUsingDeviceWhenUnlock` wants it.
    void leaveDeviceLater(float delay) { leaveRoutine_ = waitAndLeave(delay); }

private:
    routine waitAndLeave(float delay);
    routineSlot leaveRoutine_;
    bool wasUsed_ = false;
    std::vector<touchRecord> userTouches_;
    ref<sceneObject> touchUser_;  // whose they are
    std::uint64_t touchUpdateFrame_ = 0;
};
