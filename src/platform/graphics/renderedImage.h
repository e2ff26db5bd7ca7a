#pragma once
#include "platform/graphics/camera.h"
#include "platform/graphics/material.h"

/// What a camera has drawn, for `imageDrawn`. If nobody writes the destination, the source passes unchanged.
struct renderedImage {
    ref<texture> source, destination;
    ref<camera> viewCamera;
};

/// Draws one picture into another through a material, whose `_Texture` it becomes; without a material as it is.
/// The destination is a camera's target.
void drawImage(ref<texture> source, ref<texture> destination, ref<material> customMaterial = {});
