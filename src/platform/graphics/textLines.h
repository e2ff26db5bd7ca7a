#pragma once
#include "platform/graphics/font.h"
#include <vector>

/// A text broken into lines and laid out in pixels, ready to be drawn again and again.
class textLines {
public:
    class style {
    public:
        font* face = nullptr;
        int fontPixels = 0;
        float maxWidth = 0;     ///< Lines break there; 0: only at "\n".
        float lineSpacing = 1;  ///< Between lines, times the usual.
        int alignment = 0;      ///< 0 left, 1 middle, 2 right.
        bool operator==(const style&) const = default;
    };

    struct placedGlyph {
        font::glyph glyph;
        vector2 pen;
    };

    /// Lays it out anew if anything is different.
    void layOut(std::string_view text, const style&);

    const std::vector<placedGlyph>& glyphs() const { return glyphs_; }  ///< Pens from the top left corner, y up; the lines lie below.

    int lineCount() const { return lineCount_; }

    float lineHeight() const { return lineHeight_; }

    vector2 size() const { return size_; }  ///< Of the widest line, and of all lines.

    bool hasBrokenWord() const { return hasBrokenWord_; }  ///< One is wider than its lines.

private:
    void addLine(std::string_view);
    std::string text_;
    style style_;
    unsigned atlasGeneration_ = 0;
    std::vector<placedGlyph> glyphs_;
    int lineCount_ = 0;
    bool hasBrokenWord_ = false;
    float lineHeight_ = 0;
    vector2 size_;
};
