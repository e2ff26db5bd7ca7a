#pragma once
#include "platform/graphics/inside/font.h"
#include <vector>

/// A text broken into lines and laid out in pixels, ready to be drawn again and again.
class textLines {
public:
    struct style {
        font* face = nullptr;
        int pixels = 0;
        float width = 0;                      ///< Lines break there; 0: only at "\n".
        float spacing = 1;                    ///< Between lines, times the usual.
        int side = 0;                         ///< 0 left, 1 middle, 2 right.
        bool operator==(const style&) const = default;
    };
    struct placed { font::letter glyph; vector2 pen; };

    /// Lays it out anew if anything is different.
    void lay(std::string_view text, const style&);
    const std::vector<placed>& letters() const { return letters_; }  ///< Pens from the top left corner, y up; the lines lie below.
    int lines() const { return lines_; }
    float lineHeight() const { return lineHeight_; }
    vector2 size() const { return size_; }    ///< Of the widest line, and of all lines.
    bool tearsWords() const { return tearsWords_; }        ///< One is wider than its lines.

private:
    void addLine(std::string_view);
    std::string text_;
    style style_;
    unsigned generation_ = 0;
    std::vector<placed> letters_;
    int lines_ = 0;
    bool tearsWords_ = false;
    float lineHeight_ = 0;
    vector2 size_;
};
