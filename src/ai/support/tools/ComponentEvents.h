#pragma once
#include "platform/reflection/event.h"
#include "platform/scene/component.h"

namespace PlixModules::PlixUtilities {

/// Tells what becomes of its object.
class ComponentEvents : public component {
public:
    event<> onStart, onEnable, onDisable;
    event<> onBecomeInvisible, onBecomeVisible;  ///< To all cameras; to any.
    event<> onDestroy;

protected:
    void start() override { onStart(); }

    void switchedOn() override { onEnable(); }

    void switchedOff() override { onDisable(); }

    void becameHidden() override { onBecomeInvisible(); }

    void becameVisible() override { onBecomeVisible(); }

    void removedFromScene() override { onDestroy(); }
};

}
