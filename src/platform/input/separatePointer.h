#pragma once

/// Of several players one may point by gamepad while the mouse is another one's hand. As long as the pointer is separate, the
/// mouse looks around and strikes, but neither moves the pointer nor clicks with it; `sendMouseButton` does, and nothing else.
void separatePointer(bool);
bool pointerIsSeparate();
bool pointerWentDown();                       ///< The left mouse button, or what clicks in its place.
bool pointerWentUp();
