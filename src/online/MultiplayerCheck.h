#pragma once
#include "platform/scene/component.h"

/// Says whether its scene is one that several players share.
class MultiplayerCheck : public component {
public:
    bool isMultiplayer = false;
    static inline bool staticIsMultiplayer = false;  ///< The newest one's value.

protected:
    void created() override { staticIsMultiplayer = isMultiplayer; }

    void removedFromScene() override { staticIsMultiplayer = false; }
};
