#pragma once
#include "platform/math/matrix.h"

class camera;

/// Something that is drawn over what the cameras see: the interface. Made once, never removed.
///     static struct : overlay { void drawOverScreen(vector2 size) override { list.draw(…); } } layer;
///     addOverlay(layer);
class overlay {
public:
    virtual ~overlay() = default;

    virtual void beforeRendering() {}  ///< Once a frame, also without a window: layout.

    /// After each camera; in the world by its `projection() * view()`, hidden by what stands before it …
    virtual void drawInWorld(camera&) {}

    virtual void drawOverCamera(camera&) {}  ///< … and over its picture, which is its `pixelSize()` large.

    virtual void drawOverScreen(vector2) {}  ///< After all cameras; the size in pixels.
};

void addOverlay(overlay&);
