/*
 * Turns an image's settings into a single draw call: it shrinks the area to the picture's
 * proportions if asked, cuts area and texture to the filled part, then draws. A raw image knows no
 * filling and passes its part of the texture straight on.
 */
#include "platform/ui/uiImage.h"
#include "platform/graphics/material.h"
#include "platform/graphics/texture.h"
#include "platform/ui/inside/uiPainter.h"
#include "platform/ui/uiRawImage.h"

/// The largest area of the picture's proportions, in the middle.
static uiDisplayList::area fittedArea(const texture& t, uiDisplayList::area a) {
    const vector2 space = a.high - a.low, size{static_cast<float>(t.width()), static_cast<float>(t.height())};
    if (size.x <= 0 || size.y <= 0) return a;
    // A texture of 200 x 100 in an area of 100 x 100 is scaled by 0.5 to 100 x 50, which leaves a
    // margin of 25 below and above.
    const vector2 margin = (space - size * std::min(space.x / size.x, space.y / size.y)) * 0.5f;
    return {a.low + margin, a.high - margin};
}

void uiImage::paint(uiPainter& p) const {
    const float fillFraction = clamp01(fillAmount);
    uiDisplayList::area a{p.low, p.high}, textureArea{{0, 0}, {1, 1}};
    if (keepsShape && picture()) a = fittedArea(*picture(), a);
    if (fillFraction <= 0) return;
    if (fillFraction < 1) {
        // Gets the whole area and leaves here, so the material plays no part in a partly filled
        // circle.
        if (filling == fillings::clockwise) return p.drawRadialFill(picture, a, fillFraction, color);
        const vector2 size = a.high - a.low;
        // Area and texture are cut by the same fraction, so the picture is uncovered, not
        // squeezed: 0.25 of a width of 200 draws 50 units with the texture's left quarter.
        if (filling == fillings::fromLeft) textureArea.high.x = fillFraction, a.high.x = a.low.x + size.x * fillFraction;
        if (filling == fillings::fromRight) textureArea.low.x = 1 - fillFraction, a.low.x = a.high.x - size.x * fillFraction;
        if (filling == fillings::fromBottom) textureArea.high.y = fillFraction, a.high.y = a.low.y + size.y * fillFraction;
        if (filling == fillings::fromTop) textureArea.low.y = 1 - fillFraction, a.low.y = a.high.y - size.y * fillFraction;
    }
    if (picture() || material()) p.drawPicture(picture, a, color, textureArea, material);
    else p.drawRounded(a, cornerRadius, color);
}

void uiRawImage::paint(uiPainter& p) const {
    if (cornerRadius > 0) p.drawRoundedPicture(texture, {p.low, p.high}, cornerRadius, color, {shownFrom, shownTo});
    else p.drawPicture(texture, {p.low, p.high}, color, {shownFrom, shownTo});
}
