#pragma once
#include "platform/math/matrix.h"

class camera;

/// Something that is drawn over what the cameras see: the interface. Made once, never removed.
///     static struct : pictureLayer { void overScreen(vector2 size) override { list.draw(…); } } layer;
///     addToPicture(layer);
class pictureLayer {
public:
    virtual ~pictureLayer() = default;
    virtual void beforePicture() {}           ///< Once a frame, also without a window: layout.
    /// After each camera; in the world by its `projection() * view()`, hidden by what stands before it …
    virtual void inWorld(camera&) {}
    virtual void overCamera(camera&) {}       ///< … and over its picture, which is its `pixelSize()` large.
    virtual void overScreen(vector2) {}       ///< After all cameras; the size in pixels.
};
void addToPicture(pictureLayer&);
