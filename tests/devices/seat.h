#pragma once
#include "platform/scene/component.h"

/// Only for tests: keeps who uses it until it is used again, or is switched off; or just counts who presses it.
class seat : public component {
public:
    bool keeps = true, isOccupied = false;
    int uses = 0;
    ref<sceneObject> user;
    event<> onUse;  ///< While the user is still busy with it.

    void setCurrentUser(ref<sceneObject> newUser) {
        if (!isOccupied) user = newUser;
    }

    void activateDevice() {
        ++uses;
        if (keeps) occupy(!isOccupied);
        onUse();
    }

    void occupy(bool state);

private:
    void switchedOff() override { occupy(false); }
};
