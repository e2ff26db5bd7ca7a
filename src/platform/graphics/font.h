#pragma once
#include "platform/math/math.h"
#include <string>
#include <string_view>
#include <unordered_map>

/// A typeface whose letters are drawn into one common picture when they are first needed, at each size in pixels.
/// Measuring works without a window.
class font {
public:
    static font& named(const std::string& name, bool bold = false);  ///< "sans", "serif" or "mono".
    explicit font(const std::string& file);                          ///< Without one that can be used, after a warning, nothing shows.

    struct glyph {
        vector2 low, high;      ///< Pixels from the pen on the baseline, y up.
        vector2 uvLow, uvHigh;  ///< On the common picture, bottom left and top right.
        float advance = 0;      ///< To the next pen.
    };

    const glyph& glyphOf(char32_t, int pixels);
    float kerning(char32_t before, char32_t after, int pixels);
    float ascent(int pixels);      ///< Above the baseline.
    float lineHeight(int pixels);  ///< From baseline to baseline.

    /// Rises when the common picture was full and began anew: whatever is laid out must then be laid out again.
    static unsigned atlasGeneration();

private:
    std::string fileName_;
    void* face_ = nullptr;
    int size_ = 0;
    bool hasWarned_ = false;
    void setSize(int pixels);
    bool rasterize(char32_t);  ///< False when it is damaged, or too large.
    std::unordered_map<std::uint64_t, glyph> glyphs_;
    std::unordered_map<std::uint64_t, float> kerning_;  // by both letters and the size
    unsigned atlasGeneration_ = 0;
};

/// Takes the first letter off a text in UTF-8; damaged bytes come as U+FFFD. 0 at the end.
char32_t nextCodePoint(std::string_view& text);
