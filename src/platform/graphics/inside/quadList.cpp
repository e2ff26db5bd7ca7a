#include "platform/graphics/inside/quadList.h"
#include "platform/graphics/inside/letterSheet.h"
#include "platform/graphics/inside/onCard.h"

class quadsOnCard {
public:
    layoutName layout = makeLayout();
    cardBuffer corners, order{GL_ELEMENT_ARRAY_BUFFER};
};

void quadList::clear() {
    corners_.clear(), runs_.clear();
    setFrame({});
    noClip();
    changed_ = true;
}
void quadList::setFrame(vector2 zero, vector2 x, vector2 y) { zero_ = zero, x_ = x, y_ = y; }
void quadList::setClip(vector2 low, vector2 high) { clip_[0] = low.x, clip_[1] = low.y, clip_[2] = high.x, clip_[3] = high.y; }
void quadList::noClip() { setClip({-1e9f, -1e9f}, {1e9f, 1e9f}); }

void quadList::begin(const ref<texture>& picture, const ref<material>& through, int count) {
    if (runs_.empty() || !(runs_.back().picture == picture) || !(runs_.back().through == through)) runs_.push_back({picture, through, this->count(), 0});
    runs_.back().count += count;
    changed_ = true;
}
void quadList::copy(const quadList& from, int first, int end) {
    for (auto r = std::ranges::partition_point(from.runs_, [first](const run& r) { return r.first + r.count <= first; }); first < end; ++r) {
        const int until = std::min(end, r->first + r->count);
        begin(r->picture, r->through, until - first);
        corners_.insert(corners_.end(), from.corners_.begin() + first * 4, from.corners_.begin() + until * 4);
        first = until;
    }
}

void quadList::quad(const ref<texture>& picture, const ref<material>& through, const std::array<vector2, 4>& corners, const std::array<vector2, 4>& places,
    color c, const std::array<float, 4>& shown) {
    begin(picture, through, 1);
    for (int i = 0; i < 4; ++i) corners_.push_back({zero_ + x_ * corners[i].x + y_ * corners[i].y, places[i], packed(c.withAlpha(c.a * shown[i])), {clip_[0], clip_[1], clip_[2], clip_[3]}});
}
void quadList::quad(const ref<texture>& picture, const ref<material>& through, vector2 low, vector2 high, vector2 from, vector2 to, color c) {
    quad(picture, through, {low, {low.x, high.y}, high, {high.x, low.y}}, {from, {from.x, to.y}, to, {to.x, from.y}}, c);
}
static constexpr vector2 full{2.f / letterSheet::size, 2.f / letterSheet::size};    // a place on the letters' picture that is white
void quadList::shape(const ref<texture>& t, const std::array<vector2, 4>& corners, const std::array<vector2, 4>& places, color c, const std::array<float, 4>& shown) {
    quad(t, {}, corners, t ? places : std::array<vector2, 4>{full, full, full, full}, c, shown);
}
void quadList::rectangle(vector2 low, vector2 high, color c) {
    quad({}, {}, low, high, full, full, c);
}
void quadList::picture(const ref<texture>& t, vector2 low, vector2 high, color c, vector2 from, vector2 to, const ref<material>& through) {
    if (t || through) quad(t, through, low, high, from, to, c);
    else rectangle(low, high, c);
}
void quadList::letter(const font::letter& l, vector2 pen, float scale, color c) {
    if (!(l.low == l.high)) quad({}, {}, pen + l.low * scale, pen + l.high * scale, l.fromPlace, l.toPlace, c);
}
float quadList::text(font& f, int pixels, vector2 pen, std::string_view t, color c, float scale) {
    char32_t before = 0;
    while (const char32_t now = takeLetter(t)) {
        pen.x += f.kerning(before, now, pixels) * scale;
        const auto& l = f.at(now, pixels);
        letter(l, pen, scale, c);
        pen.x += l.advance * scale;
        before = now;
    }
    return pen.x;
}

/// The letters' picture; where letters came, it is sent again.
GLuint letterPicture() {
    letterSheet& sheet = letterSheet::get();
    static textureName name;
    if (!name) {
        name = makeTexture(0);
        glTexStorage2D(GL_TEXTURE_2D, 1, GL_R8, letterSheet::size, letterSheet::size);
        for (GLenum c : {GL_TEXTURE_SWIZZLE_R, GL_TEXTURE_SWIZZLE_G, GL_TEXTURE_SWIZZLE_B}) glTexParameteri(GL_TEXTURE_2D, c, GL_ONE);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_A, GL_RED);
        sheet.changedFrom = 0, sheet.changedTo = letterSheet::size;
    }
    if (sheet.changedFrom < sheet.changedTo) {
        bindTexture(0, name);
        glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
        glTexSubImage2D(GL_TEXTURE_2D, 0, 0, sheet.changedFrom, letterSheet::size, sheet.changedTo - sheet.changedFrom, GL_RED, GL_UNSIGNED_BYTE,
            &sheet.bytes[static_cast<std::size_t>(sheet.changedFrom) * letterSheet::size]);
        glPixelStorei(GL_UNPACK_ALIGNMENT, 4);
        sheet.changedFrom = letterSheet::size, sheet.changedTo = 0;
    }
    return name;
}

void quadList::draw(const matrix4& toClip, float alpha) {
    if (corners_.empty() || !cardIsThere()) return;
    if (!onCard_) onCard_ = std::make_shared<quadsOnCard>();
    quadsOnCard& card = *onCard_;
    glBindVertexArray(card.layout);
    if (std::exchange(changed_, false)) {
        card.corners.fill(corners_);
        constexpr int step = sizeof(corner);
        vertexInput(0, 2, GL_FLOAT, false, step, offsetof(corner, at));
        vertexInput(2, 2, GL_FLOAT, false, step, offsetof(corner, place));
        vertexInput(3, 4, GL_UNSIGNED_BYTE, true, step, offsetof(corner, tint));
        vertexInput(4, 4, GL_FLOAT, false, step, offsetof(corner, clip));
        card.order.fillQuads(corners_.size() / 4);
    }
    static const ref<material> plain = makeMaterial(shaderNamed("plain"));
    glDisable(GL_CULL_FACE);
    glEnable(GL_BLEND);
    glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    for (const run& r : runs_) {
        const material& m = r.through ? *r.through : *plain;
        if (m.shader() && shaderOnCard::of(*m.shader()).seesBehind) copyBehind();
        const auto* use = beginMaterial(m, drawnAs::quads);
        if (!use) continue;
        if (r.picture) bindTexture(0, r.picture);
        else if (!r.through) bindTexture(0, letterPicture());
        use->code.set(use->toPicture, toClip);
        glUniform1f(use->alpha, alpha);
        glDrawElements(GL_TRIANGLES, r.count * 6, GL_UNSIGNED_INT, reinterpret_cast<const void*>(static_cast<std::size_t>(r.first) * 6 * 4));
    }
}
