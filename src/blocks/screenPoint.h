#pragma once
#include "platform/math/math.h"
#include "platform/scene/ref.h"

class camera;
class canvas;
class uiRect;

/// Where a point of the world lies for one player: on the screen, and on a canvas of that player, whichever camera draws it.
/// A camera that is switched off sees nothing.
struct screenPoint {
    vector2 viewportPosition;  ///< From 0 to 1 across the player's own view.
    vector2 canvasPosition;    ///< In the canvas' units, from its middle.
    float depth = 0;           ///< Metres in front of the camera; behind it less than 0.
    bool isOnScreen = false;   ///< In front and within the view.

    screenPoint() = default;
    screenPoint(vector3 point, const ref<camera>& viewer, const ref<canvas>& parentCanvas);
    /// Moves it so that a whole label shows, above the hints and the quick
    /// slots, beside the abilities. On a phone buttons cover its right part.
    void clampForLabel(const uiRect& label, bool avoidsTouchButtons = false);
    /// Shows an icon there, or hides it while there is nothing to be seen; true: shown.
    bool placeOrHideIcon(const ref<uiRect>& icon) const;
};
