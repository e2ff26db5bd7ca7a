#include "platform/graphics/inside/textLines.h"

/// How much of a text fits into a line: whole words, parts up to a slash, or letters of a word that is too long for any.
static std::size_t fitting(std::string_view text, const textLines::style& s) {
    float pen = 0;
    char32_t before = 0;
    std::size_t lastBreak = 0;
    for (std::string_view rest = text; !rest.empty();) {
        const std::size_t at = text.size() - rest.size();
        const char32_t c = takeLetter(rest);
        if (c == ' ') lastBreak = at;
        pen += s.face->kerning(before, c, s.pixels) + s.face->at(c, s.pixels).advance;
        if (pen > s.width + 0.01f && c != ' ' && at > 0) return lastBreak ? lastBreak : at;
        if (c == '/') lastBreak = at + 1;
        before = c;
    }
    return text.size();
}

void textLines::lay(std::string_view text, const style& s) {
    if (generation_ == font::generation() && s == style_ && text == text_) return;
    style_ = s;
    text_ = text;
    // Letters may find the common picture full, which moves those that came before.
    for (int tries = 0; tries < 3; ++tries) {
        generation_ = font::generation();
        letters_.clear();
        lines_ = 0;
        tearsWords_ = false;
        size_ = {};
        lineHeight_ = std::round(s.face->lineHeight(s.pixels) * s.spacing);
        for (std::string_view rest = text; !rest.empty() || !lines_;) {
            const std::size_t end = std::min(rest.find('\n'), rest.size());
            std::string_view paragraph = rest.substr(0, end);
            rest.remove_prefix(std::min(end + 1, rest.size()));
            do {
                const std::size_t n = s.width > 0 ? fitting(paragraph, s) : paragraph.size();
                tearsWords_ = tearsWords_ || (n < paragraph.size() && paragraph[n] != ' ' && paragraph[n - 1] != '/');
                addLine(paragraph.substr(0, n));
                paragraph.remove_prefix(n);
                while (paragraph.starts_with(' ')) paragraph.remove_prefix(1);
            } while (!paragraph.empty());
        }
        if (generation_ == font::generation()) break;
    }
    size_.y = lineHeight_ * static_cast<float>(lines_ - 1) + std::round(s.face->lineHeight(s.pixels));
    if (s.side) for (placed& p : letters_) p.pen.x += size_.x * 0.5f * static_cast<float>(s.side);
}
void textLines::addLine(std::string_view line) {
    const std::size_t first = letters_.size();
    const float y = -std::round(style_.face->ascent(style_.pixels)) - lineHeight_ * static_cast<float>(lines_++);
    float pen = 0;
    char32_t before = 0;
    while (const char32_t c = takeLetter(line)) {
        pen += style_.face->kerning(before, c, style_.pixels);
        const font::letter& l = style_.face->at(c, style_.pixels);
        letters_.push_back({l, {pen, y}});
        pen += l.advance;
        before = c;
    }
    size_.x = std::max(size_.x, pen);
    if (style_.side) for (std::size_t i = first; i < letters_.size(); ++i) letters_[i].pen.x -= std::round(pen * 0.5f * static_cast<float>(style_.side));
}
