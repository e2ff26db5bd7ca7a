#pragma once
#include "platform/graphics/quadList.h"
#include "platform/ui/inside/uiDisplayList.h"

class textLines;

/// Draws one element in its own frame, whose zero is its pivot.
class uiPainter {
public:
    uiPainter(quadList&, const uiDisplayList::element&, const uiDisplayList::area& clip, float pixelsPerCanvasUnit, vector2 pixelOfOrigin);
    const vector2 low, high;  ///< The element's edges.

    float pixelsPerUnit() const { return pixelsPerUnit_; }

    /// A picture, or a plain area without one; `textureArea` is what shows of the texture, 0..1.
    void drawPicture(const ref<texture>&, const uiDisplayList::area&, color, const uiDisplayList::area& textureArea = {{0, 0}, {1, 1}},
            const ref<material>& = {});
    void drawRounded(const uiDisplayList::area&, float radius, color);
    void drawRoundedPicture(const ref<texture>&, const uiDisplayList::area&, float radius, color, const uiDisplayList::area& textureArea);
    /// The part of a picture that a clock's hand has passed, starting at the top.
    void drawRadialFill(const ref<texture>&, const uiDisplayList::area&, float fraction, color);
    /// As many of its lines as wanted, its top left corner there; `unitsPerGlyphPixel` is what a pixel of its letters measures.
    void drawText(const textLines&, vector2 topLeft, int shownLineCount, float unitsPerGlyphPixel, color);

private:
    color tinted(color c) const { return c.withAlpha(clamp01(c.a)) * tint_; }

    vector2 snapToPixel(vector2) const;
    quadList& quads_;
    color tint_;
    float pixelsPerUnit_;
    vector2 pixelOfOrigin_;
    bool isAxisAligned_;
};
