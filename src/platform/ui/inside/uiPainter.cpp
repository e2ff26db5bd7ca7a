/*
 * Turns one laid-out element into quads on a shared list: pictures, rounded boxes, radial fills
 * and text. The constructor gives the list the element's axes and clip area and works out how many
 * screen pixels one unit takes; the drawing methods then work in the element's own units and use
 * that figure where pixels matter. Plain rounded boxes take their corners from a cached quarter
 * disc in the glyph atlas, while rounded pictures are built as fans. Frame and clip are set only
 * on construction, so drawing with one painter should be done before the next is made on the same
 * list.
 */
#include "platform/ui/inside/uiPainter.h"
#include "platform/graphics/glyphAtlas.h"
#include "platform/graphics/textLines.h"

uiPainter::uiPainter(quadList& quads, const uiDisplayList::element& e, const uiDisplayList::area& clip, float pixelsPerCanvasUnit,
        vector2 pixelOfOrigin)
    : low(e.low),
      high(e.high),
      quads_(quads),
      tint_(e.tint),
      pixelsPerUnit_(length(e.yAxis) * pixelsPerCanvasUnit),
      pixelOfOrigin_(pixelOfOrigin + e.origin * pixelsPerCanvasUnit),
      isAxisAligned_(e.xAxis.y == 0 && e.yAxis.x == 0 && e.xAxis.x > 0 && e.yAxis.y > 0) {
    quads.setFrame(e.origin, e.xAxis, e.yAxis);
    quads.setClip(clip.low, clip.high);
}

vector2 uiPainter::snapToPixel(vector2 p) const {
    if (!isAxisAligned_ || pixelsPerUnit_ <= 0) return p;
    // With 2 pixels per unit and the origin at pixel 0.5, 3.1 falls on pixel 6.7, is rounded to 7
    // and comes back as 3.25.
    const vector2 pixel = pixelOfOrigin_ + p * pixelsPerUnit_;
    return (vector2{std::round(pixel.x), std::round(pixel.y)} - pixelOfOrigin_) / pixelsPerUnit_;
}

void uiPainter::drawPicture(const ref<texture>& t, const uiDisplayList::area& a, color c, const uiDisplayList::area& textureArea,
        const ref<material>& customMaterial) {
    quads_.addTexturedRectangle(t, a.low, a.high, tinted(c), textureArea.low, textureArea.high, customMaterial);
}

/// A quarter of a disc in the letters' common picture, its round edge at the bottom left.
static font::glyph cornerGlyph(int radius) {
    static std::unordered_map<int, font::glyph> cachedGlyphs;
    static unsigned generation = 0;
    // A place in the atlas holds for one generation, so a new generation empties the cache.
    if (std::exchange(generation, font::atlasGeneration()) != font::atlasGeneration()) cachedGlyphs.clear();
    if (const auto i = cachedGlyphs.find(radius); i != cachedGlyphs.end()) return i->second;
    const int side = radius + 2;  // a pixel around it, so that its edges blend with the right neighbours
    int x, y;
    std::uint8_t* atlasPixels = glyphAtlas::get().allocate(side, side, x, y);
    generation = font::atlasGeneration();
    for (int row = 0; row < side; ++row)
        for (int column = 0; column < side; ++column) {
            // Distances from the middle of the pixel to that of the disc. For a radius of 4,
            // column 2 has a dx of 2.5; with a dy of 3.5 the length is 4.3, the coverage 0.2 and
            // the byte 51.
            const float dx = static_cast<float>(radius - column) + 0.5f, dy = static_cast<float>(radius - (side - 1 - row)) + 0.5f;
            const float coverage = static_cast<float>(radius) + 0.5f - std::hypot(std::max(dx, 0.f), std::max(dy, 0.f));
            atlasPixels[static_cast<std::size_t>(row) * glyphAtlas::size + column] =
                    static_cast<std::uint8_t>(roundToInt(clamp01(coverage) * 255));
        }
    constexpr float texelSize = 1.f / glyphAtlas::size;
    font::glyph corner;
    // Leaves out the border pixel. The v coordinate runs from high to low, since the outer edge
    // lies in the last rows.
    corner.uvLow = vector2{static_cast<float>(x + 1), static_cast<float>(y + side - 1)} * texelSize;
    corner.uvHigh = vector2{static_cast<float>(x + side - 1), static_cast<float>(y + 1)} * texelSize;
    return cachedGlyphs[radius] = corner;
}

void uiPainter::drawRounded(const uiDisplayList::area& a, float radius, color c) {
    const vector2 from = snapToPixel(a.low), to = snapToPixel(a.high), size = to - from;
    // The radius ends at half the shorter side: 20 pixels on a box 30 pixels high become 15.
    const int pixelRadius = std::min(roundToInt(radius * pixelsPerUnit_), toInt(std::min(size.x, size.y) * pixelsPerUnit_ * 0.5f));
    c = tinted(c);
    if (pixelRadius < 1) return quads_.addRectangle(from, to, c);
    const float r = static_cast<float>(pixelRadius) / pixelsPerUnit_;
    const vector2 innerLow = from + vector2{r, r}, innerHigh = to - vector2{r, r};
    font::glyph corner = cornerGlyph(std::min(pixelRadius, 160));  // larger ones are stretched: the letters need the room
    const vector2 outerUv = corner.uvLow, innerUv = corner.uvHigh;
    const auto addQuad = [&](vector2 lowEdge, vector2 highEdge, vector2 uvLow, vector2 uvHigh) {
        corner.low = lowEdge, corner.high = highEdge, corner.uvLow = uvLow, corner.uvHigh = uvHigh;
        quads_.addGlyph(corner, {}, 1, c);
    };
    addQuad(from, innerLow, outerUv, innerUv);
    // The other corners are the same quarter, mirrored by swapping its outer and inner u, v or
    // both.
    addQuad({innerHigh.x, from.y}, {to.x, innerLow.y}, {innerUv.x, outerUv.y}, {outerUv.x, innerUv.y});
    addQuad({from.x, innerHigh.y}, {innerLow.x, to.y}, {outerUv.x, innerUv.y}, {innerUv.x, outerUv.y});
    addQuad(innerHigh, to, innerUv, outerUv);
    // These strips and the band after them do not overlap, or a translucent colour would show
    // twice there. Where the corners already meet, they are left out.
    if (innerHigh.x > innerLow.x)
        quads_.addRectangle({innerLow.x, from.y}, {innerHigh.x, innerLow.y}, c),
                quads_.addRectangle({innerLow.x, innerHigh.y}, {innerHigh.x, to.y}, c);
    if (innerHigh.y > innerLow.y) quads_.addRectangle({from.x, innerLow.y}, {to.x, innerHigh.y}, c);
}

/// A fan around the middle; its edge fades over a pixel, so that it is smooth however the element is turned.
void uiPainter::drawRoundedPicture(const ref<texture>& t, const uiDisplayList::area& a, float radius, color c,
        const uiDisplayList::area& textureArea) {
    const vector2 size = a.high - a.low, middle = (a.low + a.high) * 0.5f;
    const float r = std::min({radius, size.x / 2, size.y / 2}), pixelRadius = r * pixelsPerUnit_;
    if (!t) return drawRounded(a, radius, c);
    if (pixelRadius < 1) return drawPicture(t, a, c, textureArea);
    // A radius of 16 pixels gives 6 steps, so 7 points a quarter and 28 in all. Both ends of a
    // quarter count, and the straight sides run from one quarter to the next.
    const int stepsPerQuarter = clamp(toInt(std::sqrt(pixelRadius) * 1.25f) + 1, 2, 40),
              edgePointCount = (stepsPerQuarter + 1) * 4;                // chords miss the circle by 0.2 pixels
    const auto edgePoint = [&](int i, float outwardPixels) -> vector2 {  // clockwise from the top of the right upper corner
        // An index equal to edgePointCount comes round to the first point, which closes the loops
        // below.
        const int quarter = i / (stepsPerQuarter + 1) % 4;
        const float angle = (static_cast<float>(quarter)
                                    + static_cast<float>(i % (stepsPerQuarter + 1)) / static_cast<float>(stepsPerQuarter))
                * pi / 2,
                    edgeRadius = r + outwardPixels / pixelsPerUnit_;
        const vector2 center{quarter < 2 ? a.high.x - r : a.low.x + r, quarter % 3 ? a.low.y + r : a.high.y - r};
        return center + vector2{std::sin(angle), std::cos(angle)} * edgeRadius;
    };
    const auto textureCoordinates = [&](vector2 p) -> vector2 {
        // The rim reaches half a pixel beyond the area, so it is clamped to the texture area. The
        // size cannot be zero here, as the radius is at least a pixel.
        const vector2 fraction{clamp01((p.x - a.low.x) / size.x), clamp01((p.y - a.low.y) / size.y)};
        return {lerp(textureArea.low.x, textureArea.high.x, fraction.x), lerp(textureArea.low.y, textureArea.high.y, fraction.y)};
    };
    const auto addQuad = [&](const std::array<vector2, 4>& corners, const std::array<float, 4>& coverage) {
        quads_.addTexturedQuad(t, corners,
                {textureCoordinates(corners[0]), textureCoordinates(corners[1]), textureCoordinates(corners[2]),
                        textureCoordinates(corners[3])},
                tinted(c), coverage);
    };
    // One quad covers two steps of the fan. The number of points is a multiple of 4, so going by
    // twos ends exactly at the start.
    for (int i = 0; i < edgePointCount; i += 2)
        addQuad({middle, edgePoint(i, -0.5f), edgePoint(i + 1, -0.5f), edgePoint(i + 2, -0.5f)}, {1, 1, 1, 1});
    for (int i = 0; i < edgePointCount; ++i)
        addQuad({edgePoint(i, -0.5f), edgePoint(i, 0.5f), edgePoint(i + 1, 0.5f), edgePoint(i + 1, -0.5f)}, {1, 0, 0, 1});
}

void uiPainter::drawRadialFill(const ref<texture>& t, const uiDisplayList::area& a, float fraction, color c) {
    // Where the hand meets the edge, in 0..1 of the area; the corners lie at the odd eighths.
    const auto edgePoint = [](float turn) -> vector2 {
        // The longer of the two parts is stretched to 0.5: at an eighth of a turn x and y are both
        // 0.71, which leads to (1, 1), the corner.
        const float angle = turn * 2 * pi, x = std::sin(angle), y = std::cos(angle),
                    edgeDistance = 0.5f / std::max(std::fabs(x), std::fabs(y));
        return {0.5f + x * edgeDistance, 0.5f + y * edgeDistance};
    };
    const auto pointAt = [&a](vector2 p) -> vector2 {
        return {a.low.x + (a.high.x - a.low.x) * p.x, a.low.y + (a.high.y - a.low.y) * p.y};
    };
    constexpr float cornerTurns[] = {0, 0.125f, 0.375f, 0.625f, 0.875f, 1};
    constexpr vector2 center{0.5f, 0.5f};
    // A fraction of 0.25 draws two pieces, from the top to the right upper corner and on to the
    // middle of the right side. At 0 nothing is drawn, and above 1 no more than the full area.
    for (int i = 0; i < 5 && cornerTurns[i] < fraction; ++i) {
        const vector2 from = edgePoint(cornerTurns[i]), to = edgePoint(std::min(cornerTurns[i + 1], fraction));
        // The last corner stands twice, which makes the quad a triangle. Place and texture use the
        // same fractions, so the picture is uncovered, not stretched.
        quads_.addTexturedQuad(t, {pointAt(center), pointAt(from), pointAt(to), pointAt(to)}, {center, from, to, to}, tinted(c));
    }
}

// The limit for the shown lines is counted up from the bottom of the whole text. With 3 of 5 lines
// shown, a line height of 20 and a text height of 104, glyphs with a pen above -64 are drawn.
void uiPainter::drawText(const textLines& t, vector2 topLeft, int shownLineCount, float unitsPerGlyphPixel, color c) {
    // the last line may be taller than the line spacing
    const float shownBottom = t.lineHeight() * static_cast<float>(t.lineCount() - shownLineCount) - t.size().y;
    topLeft = snapToPixel(topLeft);
    c = tinted(c);
    for (const auto& placed : t.glyphs())
        if (placed.pen.y > shownBottom) quads_.addGlyph(placed.glyph, topLeft + placed.pen * unitsPerGlyphPixel, unitsPerGlyphPixel, c);
}
