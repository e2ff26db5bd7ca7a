/*
 * Collects coloured and textured quads in memory and draws them with OpenGL. The add methods lead
 * to addQuad, which places the corners by the current frame and stores tint and clip rectangle in
 * the vertices, so later changes of frame or clip leave earlier quads alone. Runs record which
 * stretch of quads shares a picture and a material, and draw makes at most one call for each.
 * Vertices are sent again only after the list has changed, and letters come from one atlas texture
 * that is brought up to date while drawing.
 */
#include "platform/graphics/quadList.h"
#include "platform/graphics/glyphAtlas.h"
#include "platform/graphics/inside/gpuAssets.h"

// Made by the first draw and not with the list, so a list can be filled before there is an OpenGL
// context.
class gpuQuads {
public:
    vertexArrayObject vertexArray = makeVertexArray();
    gpuBuffer vertices, indices{GL_ELEMENT_ARRAY_BUFFER};
};

// The GPU objects stay, so a list that is refilled goes on using them.
void quadList::clear() {
    vertices_.clear(), textureRuns_.clear();
    setFrame({});
    clearClip();
    needsUpload_ = true;
}

void quadList::setFrame(vector2 origin, vector2 x, vector2 y) { origin_ = origin, xAxis_ = x, yAxis_ = y; }

// The rectangle travels in each vertex, so quads with different clips can still share a run.
void quadList::setClip(vector2 low, vector2 high) { clip_[0] = low.x, clip_[1] = low.y, clip_[2] = high.x, clip_[3] = high.y; }

void quadList::clearClip() { setClip({-1e9f, -1e9f}, {1e9f, 1e9f}); }

// Must be called before the vertices are added, because a new run starts at the present count().
// Runs therefore cover the quads in order and without gaps.
void quadList::extendRuns(const ref<texture>& picture, const ref<material>& customMaterial, int addedCount) {
    if (textureRuns_.empty() || !(textureRuns_.back().picture == picture) || !(textureRuns_.back().customMaterial == customMaterial))
        textureRuns_.push_back({picture, customMaterial, this->count(), 0});
    textureRuns_.back().count += addedCount;
    needsUpload_ = true;
}

// Starts at the first run that ends after `first` and cuts the range at run borders: with runs of
// 5 and 5 quads, 3 to 7 is copied as 3 to 5 and 5 to 7. `end` must not exceed the count of `from`,
// and `from` must be another list, since both its arrays are read while these grow. Positions and
// clips are copied as stored; this list's frame does not touch them.
void quadList::append(const quadList& from, int first, int end) {
    for (auto r = std::ranges::partition_point(from.textureRuns_, [first](const textureRun& r) { return r.first + r.count <= first; });
            first < end; ++r) {
        const int until = std::min(end, r->first + r->count);
        extendRuns(r->picture, r->customMaterial, until - first);
        vertices_.insert(vertices_.end(), from.vertices_.begin() + first * 4, from.vertices_.begin() + until * 4);
        first = until;
    }
}

void quadList::addQuad(const ref<texture>& picture, const ref<material>& customMaterial, const std::array<vector2, 4>& corners,
        const std::array<vector2, 4>& uvs, color c, const std::array<float, 4>& alphas) {
    extendRuns(picture, customMaterial, 1);
    for (int i = 0; i < 4; ++i)
        vertices_.push_back({origin_ + xAxis_ * corners[i].x + yAxis_ * corners[i].y, uvs[i], packColor(c.withAlpha(c.a * alphas[i])),
                {clip_[0], clip_[1], clip_[2], clip_[3]}});
}

void quadList::addAxisAlignedQuad(const ref<texture>& picture, const ref<material>& customMaterial, vector2 low, vector2 high,
        vector2 uvLow, vector2 uvHigh, color c) {
    addQuad(picture, customMaterial, {low, {low.x, high.y}, high, {high.x, low.y}},
            {uvLow, {uvLow.x, uvHigh.y}, uvHigh, {uvHigh.x, uvLow.y}}, c);
}

static constexpr vector2 whiteUv{2.f / glyphAtlas::size, 2.f / glyphAtlas::size};  // a place on the letters' picture that is white

void quadList::addTexturedQuad(const ref<texture>& t, const std::array<vector2, 4>& corners, const std::array<vector2, 4>& uvs, color c,
        const std::array<float, 4>& alphas) {
    // Without a texture the letters' atlas is bound, so the given uvs would show pieces of
    // letters; the white spot leaves the plain colour.
    addQuad(t, {}, corners, t ? uvs : std::array<vector2, 4>{whiteUv, whiteUv, whiteUv, whiteUv}, c, alphas);
}

void quadList::addRectangle(vector2 low, vector2 high, color c) { addAxisAlignedQuad({}, {}, low, high, whiteUv, whiteUv, c); }

void quadList::addTexturedRectangle(const ref<texture>& t, vector2 low, vector2 high, color c, vector2 uvLow, vector2 uvHigh,
        const ref<material>& customMaterial) {
    // A material without a texture still gets the caller's uvs, since it may draw with pictures of
    // its own.
    if (t || customMaterial) addAxisAlignedQuad(t, customMaterial, low, high, uvLow, uvHigh, c);
    else addRectangle(low, high, c);
}

void quadList::addGlyph(const font::glyph& glyph, vector2 pen, float scale, color c) {
    // Glyphs without extent, such as a space, add no quad; addText still moves the pen past them.
    if (!(glyph.low == glyph.high))
        addAxisAlignedQuad({}, {}, pen + glyph.low * scale, pen + glyph.high * scale, glyph.uvLow, glyph.uvHigh, c);
}

float quadList::addText(font& f, int pixels, vector2 pen, std::string_view t, color c, float scale) {
    char32_t previous = 0;
    // Ends at the end of the text, or early at a zero character. Kerning goes in before the
    // letter, for it shifts this letter against the previous one.
    while (const char32_t codePoint = nextCodePoint(t)) {
        pen.x += f.kerning(previous, codePoint, pixels) * scale;
        const auto& glyph = f.glyphOf(codePoint, pixels);
        addGlyph(glyph, pen, scale, c);
        pen.x += glyph.advance * scale;
        previous = codePoint;
    }
    return pen.x;
}

/// Sends only the rows with new letters.
GLuint updatedGlyphTexture() {
    glyphAtlas& atlas = glyphAtlas::get();
    static textureObject glTexture;
    if (!glTexture) {
        glTexture = makeTexture(0);
        glTexStorage2D(GL_TEXTURE_2D, 1, GL_R8, glyphAtlas::size, glyphAtlas::size);
        // The atlas stores one byte per pixel. Reading it as white with that byte as alpha lets
        // letters take their vertex colour like any other picture.
        for (GLenum c : {GL_TEXTURE_SWIZZLE_R, GL_TEXTURE_SWIZZLE_G, GL_TEXTURE_SWIZZLE_B}) glTexParameteri(GL_TEXTURE_2D, c, GL_ONE);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_A, GL_RED);
        // New storage has no defined content, so all rows count as dirty once.
        atlas.dirtyRowsBegin = 0, atlas.dirtyRowsEnd = glyphAtlas::size;
    }
    if (atlas.dirtyRowsBegin < atlas.dirtyRowsEnd) {
        bindTexture(0, glTexture);
        // Rows are sent as tightly packed bytes, while OpenGL by default expects each to start at
        // a multiple of 4. The default is put back afterwards for other uploads.
        glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
        glTexSubImage2D(GL_TEXTURE_2D, 0, 0, atlas.dirtyRowsBegin, glyphAtlas::size, atlas.dirtyRowsEnd - atlas.dirtyRowsBegin, GL_RED,
                GL_UNSIGNED_BYTE, &atlas.bytes[static_cast<std::size_t>(atlas.dirtyRowsBegin) * glyphAtlas::size]);
        glPixelStorei(GL_UNPACK_ALIGNMENT, 4);
        // Begin above end stands for an empty range.
        atlas.dirtyRowsBegin = glyphAtlas::size, atlas.dirtyRowsEnd = 0;
    }
    return glTexture;
}

void quadList::draw(const matrix4& toClip, float alpha) {
    if (vertices_.empty() || !hasGlContext()) return;
    if (!gpuCopy_) gpuCopy_ = std::make_shared<gpuQuads>();
    gpuQuads& gpu = *gpuCopy_;
    glBindVertexArray(gpu.vertexArray);
    // The vertex array remembers the attribute layout, so an unchanged list skips this whole
    // block.
    if (std::exchange(needsUpload_, false)) {
        gpu.vertices.fill(vertices_);
        constexpr int stride = sizeof(vertex);
        setVertexAttribute(0, 2, GL_FLOAT, false, stride, offsetof(vertex, position));
        setVertexAttribute(2, 2, GL_FLOAT, false, stride, offsetof(vertex, uv));
        // Normalized, so the bytes 0 to 255 arrive in the shader as 0 to 1.
        setVertexAttribute(3, 4, GL_UNSIGNED_BYTE, true, stride, offsetof(vertex, tint));
        setVertexAttribute(4, 4, GL_FLOAT, false, stride, offsetof(vertex, clip));
        gpu.indices.ensureQuadIndices(vertices_.size() / 4);
    }
    static const ref<material> plain = makeMaterial(shaderNamed("plain"));
    // A frame with one axis reversed also reverses the winding, and culling could then drop its
    // quads.
    glDisable(GL_CULL_FACE);
    glEnable(GL_BLEND);
    // Alpha has its own factors so that coverage adds up: 0.5 drawn onto 0 leaves 0.5, where the
    // colour factors would leave 0.25.
    glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    for (const textureRun& r : textureRuns_) {
        const material& m = r.customMaterial ? *r.customMaterial : *plain;
        if (m.shader() && gpuShader::of(*m.shader()).readsSceneColor) copySceneColor();
        const auto* variant = bindMaterial(m, shaderVariant::uiQuads);
        if (!variant) continue;
        // Comes after bindMaterial, so the run's picture wins slot 0. A custom material without a
        // picture keeps what it bound itself.
        if (r.picture) bindTexture(0, r.picture);
        else if (!r.customMaterial) bindTexture(0, updatedGlyphTexture());
        variant->linkedProgram.set(variant->toClip, toClip);
        glUniform1f(variant->alpha, alpha);
        // The offset is in bytes, with 6 indices of 4 bytes per quad: a run starting at quad 5
        // begins at 120.
        glDrawElements(GL_TRIANGLES, r.count * 6, GL_UNSIGNED_INT,
                reinterpret_cast<const void*>(static_cast<std::size_t>(r.first) * 6 * 4));
    }
}
