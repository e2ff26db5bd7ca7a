/*
 * Turns letters into bitmaps with FreeType, keeps them in one shared atlas and measures text for
 * layout. `glyphOf` looks in the font's own cache first; on a miss it sets the size, rasterizes
 * the letter, takes room in the atlas and stores the coordinates. The atlas's `generation` ties
 * the two together: when the atlas starts anew, stored coordinates mean nothing and a font drops
 * its glyphs at its next lookup. A FreeType face holds one size at a time, so `setSize` has to
 * come before whatever is loaded or measured.
 */
#include "platform/graphics/font.h"
#include "platform/graphics/glyphAtlas.h"
#include "platform/storage/files.h"
#include <filesystem>
#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

glyphAtlas& glyphAtlas::get() {
    static auto& atlas = *new glyphAtlas;
    return atlas;
}

glyphAtlas::glyphAtlas() : bytes(static_cast<std::size_t>(size) * size) { reset(); }

// Everything handed out before becomes void, and the higher `generation` is how fonts learn of it.
// Packing starts at column 6, which leaves two empty columns beside the full patch, and all rows
// count as dirty because all were cleared.
void glyphAtlas::reset() {
    std::fill(bytes.begin(), bytes.end(), 0);
    for (int y = 0; y < 4; ++y) std::fill_n(&bytes[y * size], 4, 255);  // a full patch, for areas without letters
    nextX = 6, nextY = 0, rowHeight = 6;
    dirtyRowsBegin = 0, dirtyRowsEnd = size;
    ++generation;
}

/// Shelf packing: rows of letters, each as high as its highest; when all is full it begins anew.
std::uint8_t* glyphAtlas::allocate(int width, int height, int& atX, int& atY) {
    // One spare column and row keep neighbours apart. With `nextX` at 2040, a letter 10 wide would
    // need 2051 columns, so it opens a new row below the highest letter of the last one.
    if (nextX + width + 1 > size) nextX = 0, nextY += rowHeight, rowHeight = 0;
    // After a reset the letter is placed without another check, so it must fit an empty atlas
    // beside the patch; `rasterize` refuses larger ones beforehand.
    if (nextY + height + 1 > size) reset();
    atX = nextX, atY = nextY;
    nextX += width + 1;
    rowHeight = std::max(rowHeight, height + 1);
    dirtyRowsBegin = std::min(dirtyRowsBegin, atY), dirtyRowsEnd = std::max(dirtyRowsEnd, atY + height);
    return &bytes[static_cast<std::size_t>(atY) * size + atX];
}

unsigned font::atlasGeneration() { return glyphAtlas::get().generation; }

/// Beside the game's data or among the system's fonts.
static std::string fontFile(const std::string& name) {
    for (const std::string& folder : {dataFolder() + "/fonts", std::string("/usr/share/fonts"), std::string("/usr/local/share/fonts")}) {
        std::error_code error;
        // The `error_code` forms don't throw for a folder that is missing or cannot be read; the
        // search then goes on with the next one.
        for (std::filesystem::recursive_directory_iterator i(folder, error), end; !error && i != end; i.increment(error))
            if (i->path().filename() == name) return i->path().string();
    }
    // Not found: the bare name is left for FreeType to try, whose error leads to the warning in
    // the constructor.
    return name;
}

font& font::named(const std::string& name, bool bold) {
    static constexpr const char* files[] = {"DejaVuSans", "DejaVuSansMono", "DejaVuSerif"};
    static font* all[std::size(files)][2];
    // Unknown names fall back to the sans family. Fonts made here are not deleted, so the returned
    // references stay valid.
    const int family = name == "mono" ? 1 : name == "serif" ? 2 : 0;
    font*& cachedFont = all[family][bold];
    if (!cachedFont) cachedFont = new font(std::string(files[family]) + (bold ? "-Bold.ttf" : ".ttf"));
    return *cachedFont;
}

/// A letter may be put together from others, and those from others again. Real ones have less than ten parts.
static bool hasFewParts(FT_Face face, unsigned glyphIndex) {
    std::vector<unsigned> parts{glyphIndex};
    for (std::size_t workDone = 0; !parts.empty() && workDone + parts.size() <= 1000; ++workDone) {
        const unsigned part = parts.back();
        parts.pop_back();
        if (FT_Load_Glyph(face, part, FT_LOAD_NO_RECURSE)) continue;
        // Heavy outlines use up the limit sooner: 640 points cost 10 on top of the 1 for the part
        // itself.
        workDone += static_cast<std::size_t>(face->glyph->outline.n_points) / 64;
        FT_Int subGlyph, x, y;
        FT_UInt flags;
        FT_Matrix matrix;
        if (face->glyph->format != FT_GLYPH_FORMAT_COMPOSITE) continue;
        for (unsigned i = 0; !FT_Get_SubGlyph_Info(face->glyph, i, &subGlyph, &flags, &x, &y, &matrix); ++i)
            parts.push_back(static_cast<unsigned>(subGlyph));
    }
    return parts.empty();
}

font::font(const std::string& file) : fileName_(file) {
    static FT_Library library = nullptr;
    if (!library) FT_Init_FreeType(&library);
    FT_Face face = nullptr;
    const FT_Error errorCode = FT_New_Face(library, fontFile(file).c_str(), 0, &face);
    if (errorCode)
        logWarning("font " + file + (errorCode == FT_Err_Cannot_Open_Resource ? " is missing" : " is damaged") + ": no text will show");
    else if (!FT_IS_SCALABLE(face)) {
        logWarning("font " + file + " cannot be used, its letters have no outlines: no text will show");
        // Leaves `face` null, so that a font without outlines acts like a missing one: no letters,
        // and heights equal to the pixel size.
        FT_Done_Face(std::exchange(face, nullptr));
    }
    face_ = face;
}

void font::setSize(int pixels) {
    pixels = std::clamp(pixels, 1, 256);
    if (face_ && size_ != pixels) FT_Set_Pixel_Sizes(static_cast<FT_Face>(face_), 0, size_ = pixels);
}

// Needs a face and the size already set. The outline is loaded and measured before it is rendered,
// so that an oversized letter is refused before a bitmap is made for it.
bool font::rasterize(char32_t c) {
    const auto face = static_cast<FT_Face>(face_);
    const unsigned glyphIndex = FT_Get_Char_Index(face, c);
    const bool simple = hasFewParts(face, glyphIndex);
    if (simple && FT_Load_Glyph(face, glyphIndex, FT_LOAD_NO_BITMAP | FT_LOAD_TARGET_LIGHT)) return false;
    FT_BBox box{};
    if (simple) FT_Outline_Get_CBox(&face->glyph->outline, &box);
    const FT_Pos w = (box.xMax - box.xMin) / 64, h = (box.yMax - box.yMin) / 64, paddedSize = size_ + 2;
    // The box is in 64ths of a pixel, hence the division above. At size 32 the area must stay
    // below 16 * 34 * 34 = 18496 pixels, whatever the shape.
    if (simple && std::max(w, h) < glyphAtlas::size - 10 && w * h < 16 * paddedSize * paddedSize)
        return !FT_Render_Glyph(face->glyph, FT_RENDER_MODE_LIGHT);  // some letters are whole sentences
    if (!std::exchange(hasWarned_, true)) logWarning("font " + fileName_ + " has letters too large to be drawn, or with too many parts");
    return false;
}

// The reference holds until the glyphs are cleared, which a later call does when the atlas has
// started anew. A letter that cannot be drawn is stored too, empty and with no advance, so it is
// not tried again each time.
const font::glyph& font::glyphOf(char32_t c, int pixels) {
    pixels = std::clamp(pixels, 1, 256);
    glyphAtlas& atlas = glyphAtlas::get();
    if (std::exchange(atlasGeneration_, atlas.generation) != atlas.generation) glyphs_.clear();
    // The clamped size is at most 256 and fits the low 16 bits, so letter and size cannot run into
    // each other.
    const auto key = static_cast<std::uint64_t>(c) << 16 | static_cast<unsigned>(pixels);
    if (const auto i = glyphs_.find(key); i != glyphs_.end()) return i->second;
    glyph newGlyph;
    setSize(pixels);
    if (const auto face = static_cast<FT_Face>(face_); face && rasterize(c)) {
        const auto& slot = *face->glyph;
        const int w = static_cast<int>(slot.bitmap.width), h = static_cast<int>(slot.bitmap.rows);
        newGlyph.advance = static_cast<float>(slot.advance.x) / 64;
        // `bitmap_top` counts from the baseline up to the top row: 20 with a height of 26 puts the
        // lower edge at -6.
        newGlyph.low = {float(slot.bitmap_left), float(slot.bitmap_top - h)};
        newGlyph.high = newGlyph.low + vector2{float(w), float(h)};
        // A space has no bitmap; it takes no room in the atlas and keeps just its advance.
        if (w && h) {
            int x, y;
            std::uint8_t* to = atlas.allocate(w, h, x, y);
            // `allocate` may have reset the atlas. The older glyphs go, but the new generation is
            // noted at once, or the next call would throw away this letter as well.
            if (atlasGeneration_ != atlas.generation) glyphs_.clear(), atlasGeneration_ = atlas.generation;
            for (int row = 0; row < h; ++row)
                std::copy_n(slot.bitmap.buffer + row * slot.bitmap.pitch, w, to + static_cast<std::size_t>(row) * glyphAtlas::size);
            constexpr float texelSize = 1.f / glyphAtlas::size;
            newGlyph.uvLow = vector2{float(x), float(y + h)} * texelSize;  // the atlas's first row is its lowest
            newGlyph.uvHigh = vector2{float(x + w), float(y)} * texelSize;
        }
    }
    return glyphs_[key] = newGlyph;
}

float font::kerning(char32_t before, char32_t after, int pixels) {
    const auto face = static_cast<FT_Face>(face_);
    if (!face || !before || !FT_HAS_KERNING(face)) return 0;
    // Code points need 21 bits at most, so `after` ends at bit 36 and `before` starts at 40. The
    // entry begins as 0 and is filled in below; it outlives atlas resets, as it holds no place in
    // the picture.
    const auto [cachedKerning, isNew] = kerning_.try_emplace(static_cast<std::uint64_t>(before) << 40
                    | static_cast<std::uint64_t>(after) << 16 | static_cast<unsigned>(pixels),
            0.f);
    if (!isNew) return cachedKerning->second;
    setSize(pixels);
    FT_Vector delta{};
    FT_Get_Kerning(face, FT_Get_Char_Index(face, before), FT_Get_Char_Index(face, after), FT_KERNING_DEFAULT, &delta);
    return cachedKerning->second = static_cast<float>(delta.x) / 64;
}

float font::ascent(int pixels) {
    setSize(pixels);
    return face_ ? static_cast<float>(static_cast<FT_Face>(face_)->size->metrics.ascender) / 64 : static_cast<float>(pixels);
}

float font::lineHeight(int pixels) {
    setSize(pixels);
    return face_ ? static_cast<float>(static_cast<FT_Face>(face_)->size->metrics.height) / 64 : static_cast<float>(pixels);
}

char32_t nextCodePoint(std::string_view& text) {
    if (text.empty()) return 0;
    constexpr char32_t replacementCharacter = 0xFFFD;
    const auto first = static_cast<unsigned char>(text[0]);
    // The leading byte tells the length; 0 marks one that cannot begin a letter.
    const std::size_t length = first < 0x80 ? 1 : first >> 5 == 6 ? 2 : first >> 4 == 14 ? 3 : first >> 3 == 30 ? 4 : 0;
    // Keeps the payload bits of the leading byte. For E2 82 AC the length is 3 and the mask 0x0F,
    // which leaves 2; the next bytes make it 0x82, then 0x20AC.
    char32_t c = length == 1 ? first : first & (0x7F >> length);
    for (std::size_t i = 1; i < length; ++i) {
        if (i >= text.size() || (text[i] & 0xC0) != 0x80) {
            // Drops just the bytes before the one that didn't fit, since that one may begin the
            // next letter.
            text.remove_prefix(i);
            return replacementCharacter;
        }
        c = c << 6 | (text[i] & 0x3F);
    }
    // At least one byte goes, or a loop over damaged text would never end.
    text.remove_prefix(std::max<std::size_t>(length, 1));
    // A zero byte within the text becomes U+FFFD too, because 0 tells the caller that the text is
    // over.
    return length && c ? c : replacementCharacter;
}
