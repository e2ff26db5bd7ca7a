/*
 * Breaks text into lines and paints them with letters made for the pixels they will cover.
 * layOutLines serves both preferredSize and paint: it leaves its result in lines_ and returns the
 * units that one glyph pixel measures. Sizes in lines_ are in glyph pixels, so each caller lays
 * out first and then multiplies by that factor.
 */
#include "platform/ui/uiText.h"
#include "platform/graphics/screen.h"
#include "platform/graphics/textLines.h"
#include "platform/input/devices.h"
#include "platform/ui/canvas.h"
#include "platform/ui/inside/uiPainter.h"

uiText::uiText() : lines_(std::make_shared<textLines>()) { takesPointer.change(false); }

/// In pixels. On a phone of 6 inches a hundredth of its diagonal makes an
/// "x" of 0.85 mm, which everybody reads. Half a screen has no room for it.
static float minReadablePixels(const ref<::canvas>& parentCanvas) {
    const bool fillsScreen = parentCanvas && parentCanvas->kind != canvas::kinds::world
            && parentCanvas->size().y * parentCanvas->scale() > screenSize().y * 0.9f;
    // A screen of 2400 by 1080 has a diagonal of about 2632 pixels, which gives 27. Elsewhere 1
    // sets practically no limit.
    return fillsScreen && isTouchPlatform() ? std::ceil(length(screenSize()) / 100) : 1;
}

float uiText::layOutLines(vector2 space, float pixelsPerUnit) const {
    constexpr float maxGlyphPixels = 128;  // all texts share one atlas
    // Above the limit the glyphs are enlarged: 200 wanted pixels at one pixel per unit are made at
    // 128 and drawn at 1.5625 units each.
    const float wantedPixels = std::max(fontSize() * pixelsPerUnit, minReadablePixels(rect()->canvas())),
                unitsPerGlyphPixel = std::max(wantedPixels / maxGlyphPixels, 1.f) / pixelsPerUnit;
    // A width of 0 means no wrapping, so a very narrow room must not fall below 1. The remainder
    // by 3 is the column of the alignment, as the enum lists them in rows of three.
    textLines::style lineStyle{&::font::named(font, fontStyle == styles::bold), roundToInt(std::min(wantedPixels, maxGlyphPixels)),
            wraps ? std::max(space.x / unitsPerGlyphPixel, 1.f) : 0.f, lineSpacing, static_cast<int>(alignment()) % 3};
    lines_->layOut(text(), lineStyle);
    constexpr int minGlyphPixels = 6;
    const auto fits = [&] {
        return !lines_->hasBrokenWord() && lines_->size().x * unitsPerGlyphPixel <= space.x + 0.5f
                && lines_->size().y * unitsPerGlyphPixel <= space.y + 0.5f;
    };
    for (; shrinks && lineStyle.fontPixels > minGlyphPixels && !fits(); lines_->layOut(text(), lineStyle))
        lineStyle.fontPixels = std::max(minGlyphPixels, std::min(lineStyle.fontPixels - 1, lineStyle.fontPixels * 15 / 16));
    return unitsPerGlyphPixel;
}

vector2 uiText::preferredSize() const {
    if (!rect()) return {};
    const auto parentCanvas = rect()->canvas();
    const float unitsPerGlyphPixel = layOutLines(rect()->actualSize(), parentCanvas ? parentCanvas->scale() : 1);
    return lines_->size() * unitsPerGlyphPixel;
}

void uiText::paint(uiPainter& p) const {
    if (text().empty() || p.pixelsPerUnit() <= 0) return;
    const vector2 space = p.high - p.low;
    const float unitsPerGlyphPixel = layOutLines(space, p.pixelsPerUnit());
    const vector2 freeSpace = space - lines_->size() * unitsPerGlyphPixel;
    const int alignmentIndex = static_cast<int>(alignment());
    // For "right", index 5, the column is 2 and the row 1: all free width goes to its left, half
    // of the free height above it.
    const float left = p.low.x + freeSpace.x * 0.5f * static_cast<float>(alignmentIndex % 3),
                top = p.high.y - freeSpace.y * 0.5f * static_cast<float>(alignmentIndex / 3);
    // A line may lack a tenth of its height: at a line height of 30, a room of 118 still counts as
    // 4 lines.
    const int fittingLineCount = toInt((space.y / unitsPerGlyphPixel + lines_->lineHeight() * 0.1f) / std::max(lines_->lineHeight(), 1.f));
    // When lines are left out the text starts at the top edge, since top was worked out for all of
    // them.
    const vector2 corner{left, cutsOff && fittingLineCount < lines_->lineCount() ? p.high.y : top};
    const int shownLineCount = cutsOff ? fittingLineCount : lines_->lineCount();
    if (shadow().a > 0) {
        const float shadowOffset = std::max(std::round(fontSize / unitsPerGlyphPixel / 16), 1.f) * unitsPerGlyphPixel;
        const bool isSmall = lines_->lineHeight() < 15;  // an edge all around would fill its letters
        for (const vector2 direction : {vector2{1, -1}, vector2{-1, -1}, vector2{1, 1}, vector2{-1, 1}}) {
            p.drawText(*lines_, corner + direction * shadowOffset, shownLineCount, unitsPerGlyphPixel, shadow);
            if (isSmall) break;
        }
    }
    p.drawText(*lines_, corner, shownLineCount, unitsPerGlyphPixel, color);
}
