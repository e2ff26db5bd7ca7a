#pragma once
#include "platform/graphics/renderedImage.h"

/// Draws what its camera saw through a material, if it has one.
class imageHook : public component {
public:
    ref<material> through;
    int images = 0;
    bool visible = false;

private:
    void imageDrawn(renderedImage&) override;

    void becameVisible() override { visible = true; }

    void becameHidden() override { visible = false; }
};
