#include "platform/graphics/textLines.h"

/// How much of a text fits into a line: whole words, parts up to a slash, or letters of a word that is too long for any.
static std::size_t lengthThatFits(std::string_view text, const textLines::style& s) {
    float pen = 0;
    char32_t previous = 0;
    std::size_t lastBreak = 0;
    for (std::string_view rest = text; !rest.empty();) {
        const std::size_t offset = text.size() - rest.size();
        const char32_t c = nextCodePoint(rest);
        if (c == ' ') lastBreak = offset;
        pen += s.face->kerning(previous, c, s.fontPixels) + s.face->glyphOf(c, s.fontPixels).advance;
        if (pen > s.maxWidth + 0.01f && c != ' ' && offset > 0) return lastBreak ? lastBreak : offset;
        if (c == '/') lastBreak = offset + 1;
        previous = c;
    }
    return text.size();
}

void textLines::layOut(std::string_view text, const style& s) {
    if (atlasGeneration_ == font::atlasGeneration() && s == style_ && text == text_) return;
    style_ = s;
    text_ = text;
    // When the glyph atlas is full it begins anew, and so must the layout.
    for (int tries = 0; tries < 3; ++tries) {
        atlasGeneration_ = font::atlasGeneration();
        glyphs_.clear();
        lineCount_ = 0;
        hasBrokenWord_ = false;
        size_ = {};
        lineHeight_ = std::round(s.face->lineHeight(s.fontPixels) * s.lineSpacing);
        for (std::string_view rest = text; !rest.empty() || !lineCount_;) {
            const std::size_t end = std::min(rest.find('\n'), rest.size());
            std::string_view paragraph = rest.substr(0, end);
            rest.remove_prefix(std::min(end + 1, rest.size()));
            do {
                const std::size_t n = s.maxWidth > 0 ? lengthThatFits(paragraph, s) : paragraph.size();
                hasBrokenWord_ = hasBrokenWord_ || (n < paragraph.size() && paragraph[n] != ' ' && paragraph[n - 1] != '/');
                addLine(paragraph.substr(0, n));
                paragraph.remove_prefix(n);
                while (paragraph.starts_with(' ')) paragraph.remove_prefix(1);
            } while (!paragraph.empty());
        }
        if (atlasGeneration_ == font::atlasGeneration()) break;
    }
    size_.y = lineHeight_ * static_cast<float>(lineCount_ - 1) + std::round(s.face->lineHeight(s.fontPixels));
    if (s.alignment)
        for (placedGlyph& p : glyphs_) p.pen.x += size_.x * 0.5f * static_cast<float>(s.alignment);
}

void textLines::addLine(std::string_view line) {
    const std::size_t first = glyphs_.size();
    const float y = -std::round(style_.face->ascent(style_.fontPixels)) - lineHeight_ * static_cast<float>(lineCount_++);
    float pen = 0;
    char32_t previous = 0;
    while (const char32_t c = nextCodePoint(line)) {
        pen += style_.face->kerning(previous, c, style_.fontPixels);
        const font::glyph& letter = style_.face->glyphOf(c, style_.fontPixels);
        glyphs_.push_back({letter, {pen, y}});
        pen += letter.advance;
        previous = c;
    }
    size_.x = std::max(size_.x, pen);
    if (style_.alignment)
        for (std::size_t i = first; i < glyphs_.size(); ++i)
            glyphs_[i].pen.x -= std::round(pen * 0.5f * static_cast<float>(style_.alignment));
}
