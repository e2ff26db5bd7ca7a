#pragma once
#include "platform/ui/uiControl.h"

/// On or off.
class uiToggle : public uiControl {
public:
    setting<bool> isOn = false;
    ref<sceneObject> mark;          ///< Shown while it is on; by default its child "mark".
    event<ref<uiToggle>> onChange;  ///< Passes the toggle itself. Not raised when nothing changes.
    event<bool> onValue;            ///< The same with the state.

    void setIsOn(bool);

    void turn() { setIsOn(!isOn()); }

protected:
    void created() override;
    void pointerClicked(const pointerInfo&) override;
};
