#pragma once
#include "platform/scene/component.h"

/// F1 saves the screen as screenshot1.png, screenshot2.png … in the player's persistent folder.
class TakeScreenshot : public component {
public:
    int screenshotCount = 0;  ///< The last number used.

protected:
    void frame() override;
};
