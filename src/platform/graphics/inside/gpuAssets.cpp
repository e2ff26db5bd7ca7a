/*
 * Makes the graphics card's copies of textures, shaders and meshes, and draws with them. A copy is
 * made at first use and kept in the asset itself; a mesh's copy is also refilled when the mesh's
 * version has changed. Binding a material compiles the shader variant if necessary, activates its
 * program and sets uniforms and textures, after which a mesh part can be drawn. Both ways of
 * filling a mesh gather their data in the same two vectors before the upload, so only one may run
 * at a time.
 */
#include "platform/graphics/inside/gpuAssets.h"
#include "platform/time/counters.h"
#include <map>
#include <sstream>
#include <tuple>

gpuTexture& gpuTexture::of(const texture& t) {
    if (!t.gpuCopy_) t.gpuCopy_ = std::make_shared<gpuTexture>(t);
    return *t.gpuCopy_;
}

gpuTexture::gpuTexture(const texture& t) {
    if (t.isRenderTarget_) {
        GLint previousFramebuffer;  // it may be made while another picture is drawn, which must stay bound
        glGetIntegerv(GL_DRAW_FRAMEBUFFER_BINDING, &previousFramebuffer);
        target_ = std::make_unique<renderTarget>(t.width_, t.height_, 1, false);
        // New texture storage has undefined content, so it is filled with zeros, which is
        // transparent black. The upload reaches the right texture because the target's constructor
        // leaves it bound to unit 0.
        const std::vector<std::uint8_t> blank(static_cast<std::size_t>(t.width_) * t.height_ * 4);
        glTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, t.width_, t.height_, GL_RGBA, GL_UNSIGNED_BYTE, blank.data());
        glBindFramebuffer(GL_FRAMEBUFFER, static_cast<GLuint>(previousFramebuffer));
        return;
    }
    const bool hasMipmaps = t.filter_ == texture::filtering::trilinear, isFiltered = t.filter_ != texture::filtering::nearest;
    texture_ = makeTexture(0,
            hasMipmaps           ? GL_LINEAR_MIPMAP_LINEAR
                    : isFiltered ? GL_LINEAR
                                 : GL_NEAREST,
            isFiltered ? GL_LINEAR : GL_NEAREST);
    const image& source = t.image_;
    std::vector<std::uint8_t> flipped(source.pixels.size());  // the card counts rows from below
    const std::size_t rowBytes = static_cast<std::size_t>(source.width) * 4;
    for (int y = 0; y < source.height; ++y)
        std::copy_n(&source.pixels[y * rowBytes], rowBytes, &flipped[(source.height - 1 - y) * rowBytes]);
    const std::uint8_t white[4] = {255, 255, 255, 255};
    const bool hasPixels = source.width > 0 && source.height > 0;
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, hasPixels ? source.width : 1, hasPixels ? source.height : 1, 0, GL_RGBA, GL_UNSIGNED_BYTE,
            hasPixels ? flipped.data() : white);
    if (hasMipmaps) glGenerateMipmap(GL_TEXTURE_2D);
}

void bindTexture(int unit, const ref<texture>& t) {
    // Used in place of a null texture. It is allocated once and never deleted, so no destructor
    // runs for it at exit.
    static auto& white = *new ref<texture>(asset::make<texture>("white"));
    bindTexture(unit, gpuTexture::of(t ? *t : *white).id());
}

/// Textures cannot be copied from a multisampled framebuffer: binds a resolved copy of it for reading.
static void bindResolvedForReading(const GLint viewport[4]) {
    GLint samples, sourceFramebuffer;
    glGetIntegerv(GL_SAMPLES, &samples);
    if (samples < 2) return;
    glGetIntegerv(GL_DRAW_FRAMEBUFFER_BINDING, &sourceFramebuffer);
    // The copy reaches from (0, 0) to the viewport's far corner: a viewport of 400 x 600 at (400,
    // 0) needs 800 x 600. It is kept between calls and replaced when either side is too short.
    const int right = viewport[0] + viewport[2], top = viewport[1] + viewport[3];
    static std::unique_ptr<renderTarget> resolved;
    if (!resolved || resolved->width() < right || resolved->height() < top) resolved = std::make_unique<renderTarget>(right, top, 1, false);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, sourceFramebuffer);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, resolved->framebuffer());
    glBlitFramebuffer(viewport[0], viewport[1], right, top, viewport[0], viewport[1], right, top, GL_COLOR_BUFFER_BIT, GL_NEAREST);
    // Reading stays with the resolved copy for the caller's next step, while drawing goes back to
    // where it was.
    glBindFramebuffer(GL_READ_FRAMEBUFFER, resolved->framebuffer());
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, sourceFramebuffer);
}

void copySceneColor() {
    static textureObject sceneColor;
    static GLint size[2];
    GLint viewport[4];
    glGetIntegerv(GL_VIEWPORT, viewport);
    // Storage from `glTexStorage2D` cannot change its size, so another viewport size needs a new
    // texture. Its six levels halve each time, from 800 x 600 down to 25 x 18.
    if (!sceneColor || size[0] != viewport[2] || size[1] != viewport[3]) {
        sceneColor = makeTexture(sceneColorUnit, GL_LINEAR_MIPMAP_LINEAR, GL_LINEAR, GL_CLAMP_TO_EDGE);
        size[0] = viewport[2], size[1] = viewport[3];
        glTexStorage2D(GL_TEXTURE_2D, 6, GL_RGBA8, size[0], size[1]);
    }
    bindResolvedForReading(viewport);
    // The unit has to be chosen again: resolving may have made a render target, which switches the
    // active unit to 0.
    bindTexture(sceneColorUnit, sceneColor);
    glCopyTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, viewport[0], viewport[1], size[0], size[1]);
    glGenerateMipmap(GL_TEXTURE_2D);
}

gpuShader& gpuShader::of(const shader& s) {
    if (!s.gpuCopy_) s.gpuCopy_ = std::make_shared<gpuShader>(s);
    return *s.gpuCopy_;
}

/// For each `shaderVariant` its name in a shader's `//!` lines, and the macros that its code is compiled with.
static constexpr std::pair<std::string_view, const char*> variantMacros[] = {{"mesh", ""}, {"joints", "#define JOINTS\n"},
        {"joined", "#define JOINED\n"}, {"shadow", "#define SHADOW\n"}, {"jointShadow", "#define SHADOW\n#define JOINTS\n"},
        {"joinedShadow", "#define SHADOW\n#define JOINED\n"}, {"outline", "#define OUTLINE\n"},
        {"jointOutline", "#define OUTLINE\n#define JOINTS\n"}, {"sprite", "#define SPRITE\n"}, {"quads", "#define QUADS\n"},
        {"picture", "#define PICTURE\n"}};

// Words on lines that begin with `//!` set flags or name variants to compile ahead: `//! unlit
// shadow` sets `unlit` and queues the shadow variant. A word's position in `variantMacros` is cast
// to `shaderVariant`, so table and enumeration must keep the same order. Unknown words are only
// logged.
gpuShader::gpuShader(const shader& s) : shader_(s) {
    std::vector<shaderVariant> toPrecompile;
    std::istringstream lines(s.source_);
    for (std::string line; std::getline(lines, line);) {
        if (!line.starts_with("//!")) continue;
        std::istringstream words(line.substr(3));
        for (std::string w; words >> w;) {
            if (w == "transparent") transparent = true;
            else if (w == "unlit") unlit = true;
            else if (w == "adds") isAdditive = transparent = true;
            else if (w == "bothSides") bothSides = true;
            else if (w == "outlined") outlined = true;
            else if (w == "behind") readsSceneColor = transparent = true;
            else if (const auto variant =
                             std::find_if(std::begin(variantMacros), std::end(variantMacros), [&](const auto& f) { return f.first == w; });
                     variant != std::end(variantMacros))
                toPrecompile.push_back(static_cast<shaderVariant>(variant - variantMacros));
            else logWarning("shader " + s.file() + ": nobody knows what '" + w + "' means");
        }
    }
    // Compiling waits until all lines are read, since the flags decide which macros go in front of
    // the code and a later line may still set one.
    for (shaderVariant variant : toPrecompile) compile(variant);
}

void gpuShader::compile(shaderVariant kind) {
    auto& slot = variants_[static_cast<int>(kind)];
    // A variant that failed fills its slot as well, so it is neither compiled nor logged again at
    // each draw.
    if (slot) return;
    static const std::string commonText = shaderText("frame/common"), vertexText = shaderText("frame/vertex"),
                             surfaceText = shaderText("frame/surface"), mainText = shaderText("frame/main");
    const std::string head = std::string("#version 300 es\nprecision highp float;\nprecision highp int;\n")
            + variantMacros[static_cast<int>(kind)].second + (unlit ? "" : "#define LIT\n") + (isAdditive ? "#define ADDS\n" : "")
            + (transparent ? "#define TRANSPARENT\n" : "") + commonText + "#line 1\n";
    slot = std::make_unique<compiledVariant>(compiledVariant{
            program(head + vertexText,
                    head + surfaceText + (readsSceneColor ? "uniform sampler2D behind;\nuniform vec2 behindFrom;\n" : "") + "#line 1\n"
                            + shader_.source_ + mainText,
                    shader_.file()),
            {}});
    if (*slot) {
        const program& p = slot->linkedProgram;
        // `glUniform1i` acts on the program in use, hence this order. Texture units are dealt out
        // in the order of the properties, and `materialBinder` counts the same way: for number,
        // texture, number, texture the units are 0 and 1.
        p.use();
        int unit = 0;
        for (const auto& property : shader_.properties()) {
            // A property that the program does not use gets -1 but still takes its place, so that
            // locations and properties share an index.
            slot->propertyLocations.push_back(p.location(property.name.c_str()));
            if (property.isTexture) glUniform1i(slot->propertyLocations.back(), unit++);
        }
        slot->textureScaleOffset = p.location("_TextureFrame");
        slot->toClip = p.location("toPicture");
        slot->alpha = p.location("alpha");
        slot->sceneColorOrigin = p.location("behindFrom");
        glUniform1i(p.location("behind"), sceneColorUnit);
        glUniform1i(p.location("shadows"), shadowUnit);
        glUniform1i(p.location("joints"), jointUnit);
        p.bindUniformBlock("scenery", 0);
        p.bindUniformBlock("things", instancesBinding);
    }
}

const gpuShader::compiledVariant* gpuShader::bind(shaderVariant kind) {
    compile(kind);
    const auto& slot = variants_[static_cast<int>(kind)];
    if (!*slot) return nullptr;
    slot->linkedProgram.use();
    return slot.get();
}

// Goes through the shader's properties and not the material's values, so that what the material
// lacks is set to its default. Otherwise values of a material drawn earlier with the same program
// would linger.
class materialBinder {
public:
    static const gpuShader::compiledVariant* bind(const material& m, shaderVariant kind) {
        const shader* s = m.shader_.get();
        static const ref<shader> standardShader = shaderNamed("standard");
        if (!s) s = standardShader.get();
        const auto* variant = gpuShader::of(*s).bind(kind);
        if (!variant) return nullptr;
        int unit = 0, i = 0;
        for (const auto& property : s->properties()) {
            const auto* value = m.findOwnValue(property.id);
            const GLint location = variant->propertyLocations[i++];
            if (property.isTexture) bindTexture(unit++, value ? value->texture : ref<texture>());
            else if (const float* n = value ? value->floats : property.defaultValue; location >= 0) {
                if (property.floatCount == 1) glUniform1f(location, n[0]);
                else if (property.floatCount == 2) glUniform2fv(location, 1, n);
                else if (property.floatCount == 3) glUniform3fv(location, 1, n);
                else glUniform4fv(location, 1, n);
            }
        }
        glUniform4f(variant->textureScaleOffset, m.textureScale_.x, m.textureScale_.y, m.textureOffset_.x, m.textureOffset_.y);
        // The scene copy starts at the viewport's corner, so the shader is told where that is:
        // (400, 0) for the right half of a picture 800 wide.
        if (variant->sceneColorOrigin >= 0) {
            GLint viewport[4];
            glGetIntegerv(GL_VIEWPORT, viewport);
            glUniform2f(variant->sceneColorOrigin, static_cast<float>(viewport[0]), static_cast<float>(viewport[1]));
        }
        return variant;
    }
};

const gpuShader::compiledVariant* bindMaterial(const material& m, shaderVariant kind) { return materialBinder::bind(m, kind); }

void drawFullscreen(const ref<material>& customMaterial, const ref<texture>& picture) {
    static const ref<material> plain = makeMaterial(shaderNamed("plain"));
    static const vertexArrayObject emptyVertexArray = makeVertexArray();
    if (!bindMaterial(customMaterial ? *customMaterial : *plain, shaderVariant::fullscreen)) return;
    // No attributes are enabled in this vertex array, so the vertex shader can tell the three
    // corners apart only by their number.
    glBindVertexArray(emptyVertexArray);
    // This follows the material, which binds its own textures from unit 0 on: the picture takes
    // the place of the first.
    bindTexture(0, picture);
    glDisable(GL_CULL_FACE);
    glDrawArrays(GL_TRIANGLES, 0, 3);
}

namespace {
struct vertex {
    vector3 position;
    std::uint32_t normal, outlineNormal;
    vector2 uv;
    std::uint32_t tint;
    std::uint8_t jointIndices[4];  // in a batch of several meshes the first is the instance's index
    std::uint32_t jointWeights;
};

std::uint32_t packNormal(vector3 n) {
    // Signed ten-bit numbers in two's complement: 1 becomes 511, and -1 becomes -511, which the
    // mask turns into 513.
    const auto toTenBits = [](float f) { return static_cast<std::uint32_t>(std::lrint(clamp(f, -1, 1) * 511)) & 1023u; };
    return toTenBits(n.x) | toTenBits(n.y) << 10 | toTenBits(n.z) << 20;
}

// Texture coordinates and colours may be fewer than the positions: the rest get default
// coordinates and white. Normals have no such fallback and must match the positions. The 255 lies
// in the first weight's byte, so a vertex without joint data gives its whole weight to index 0.
vertex makeVertex(const meshShape& s, std::size_t i) {
    const std::uint32_t normal = packNormal(s.normals[i]);
    return {s.positions[i], normal, normal, i < s.uvs.size() ? s.uvs[i] : vector2(), i < s.colors.size() ? packColor(s.colors[i]) : ~0u, {},
            255};
}

// What is on its way to the card.
std::vector<vertex> vertices;
std::vector<int> indices;

/// Leaves out triangles with invalid indices. `firstVertex`: where the
/// mesh's vertex 0 lies in `vertices`, or would lie if it had been added.
void addTriangles(const std::vector<int>& partIndices, const meshShape& s, int firstVertex) {
    const auto isVertex = [count = static_cast<int>(s.positions.size())](int n) { return n >= 0 && n < count; };
    for (std::size_t i = 0; i + 2 < partIndices.size(); i += 3)
        if (isVertex(partIndices[i]) && isVertex(partIndices[i + 1]) && isVertex(partIndices[i + 2]))
            indices.insert(indices.end(),
                    {firstVertex + partIndices[i], firstVertex + partIndices[i + 1], firstVertex + partIndices[i + 2]});
}
}

gpuMesh& gpuMesh::of(const mesh& m) {
    if (!m.gpuCopy_) m.gpuCopy_ = std::make_shared<gpuMesh>();
    if (m.gpuCopy_->meshVersion_ != m.version()) m.gpuCopy_->fill(m);
    return *m.gpuCopy_;
}

static unsigned lastMeshId = 0;

// The attributes are recorded once. Later fills change the buffers' storage but not their names,
// so the vertex array stays valid.
gpuMesh::gpuMesh() : id(++lastMeshId), vertexArray_(makeVertexArray()) {
    glBindVertexArray(vertexArray_);
    setVertexAttributes();
}

/// Averaged over all vertices in one place, or the outline would have gaps at edges. Dynamic meshes do without.
static std::vector<vector3> outlineNormals(const meshShape& s, bool isDynamic) {
    if (isDynamic) return s.normals;

    struct less {
        bool operator()(vector3 a, vector3 b) const { return std::tie(a.x, a.y, a.z) < std::tie(b.x, b.y, b.z); }
    };

    std::map<vector3, vector3, less> sums;
    // A sum suffices because only its direction counts: (1, 0, 0), (0, 1, 0) and (0, 0, 1) at a
    // cube's corner add up to (1, 1, 1). Positions must be exactly equal to share one.
    for (std::size_t i = 0; i < s.positions.size(); ++i) sums[s.positions[i]] += s.normals[i];
    std::vector<vector3> r;
    for (vector3 p : s.positions) r.push_back(normalized(sums[p]));
    return r;
}

void gpuMesh::fill(const mesh& m) {
    const meshShape& s = m.shape();
    // An earlier version other than 0 means that the mesh was filled before and has changed: it
    // then counts as dynamic, with streamed buffers and without averaged normals.
    const bool isDynamic = std::exchange(meshVersion_, m.version()) != 0;
    vertices.clear(), indices.clear(), parts.clear();
    const auto smoothNormals = outlineNormals(s, isDynamic);
    for (std::size_t i = 0; i < s.positions.size(); ++i) {
        vertices.push_back(makeVertex(s, i));
        vertex& added = vertices.back();
        added.outlineNormal = packNormal(smoothNormals[i]);
        if (i < s.jointIndices.size()) std::copy_n(s.jointIndices[i].begin(), 4, added.jointIndices);
        if (i < s.jointWeights.size())
            added.jointWeights = packColor(color{s.jointWeights[i][0], s.jointWeights[i][1], s.jointWeights[i][2],
                    s.jointWeights[i][3]});  // both pack numbers from 0 to 1
    }
    // Each submesh gets an entry in `parts`, even an empty one, so both share an index. Submeshes
    // of 36 and 12 indices become {0, 36} and {36, 12}.
    for (const auto& partIndices : s.submeshIndices) {
        const int first = static_cast<int>(indices.size());
        addTriangles(partIndices, s, 0);
        parts.push_back({first, static_cast<int>(indices.size()) - first});
    }
    upload(isDynamic);
}

// Joins parts of several meshes into a single one, so that one call can draw them together. Each
// vertex carries its instance's index in a byte, which has room for 0 to 255. Skipped instances
// still use up their index, so it keeps matching the entry in `instances`.
void gpuMesh::fill(const std::vector<joinedMeshes::instance>& instances) {
    vertices.clear(), indices.clear();
    for (std::size_t instanceIndex = 0; instanceIndex < instances.size(); ++instanceIndex) {
        const joinedMeshes::instance& instance = instances[instanceIndex];
        if (!instance.sourceMesh) continue;
        const meshShape& s = instance.sourceMesh->shape();
        // An empty part must not reach `minmax`, which needs at least one element.
        if (instance.part >= static_cast<int>(s.submeshIndices.size()) || s.submeshIndices[instance.part].empty()) continue;
        const auto [low, high] = std::ranges::minmax(s.submeshIndices[instance.part]);  // files keep each part's corners together
        const int end = std::min(high + 1, static_cast<int>(s.positions.size()));
        for (int i = std::max(low, 0); i < end; ++i) {
            vertices.push_back(makeVertex(s, i));
            vertices.back().jointIndices[0] = static_cast<std::uint8_t>(instanceIndex);
        }
        // Shifts the part's indices to where its vertices now lie. If it uses 100 to 149 and 30
        // vertices were there before, there are now 80 and `end` is 150: -70 is added, and 100
        // becomes 30.
        addTriangles(s.submeshIndices[instance.part], s, static_cast<int>(vertices.size()) - end);
    }
    parts = {{0, static_cast<int>(indices.size())}};
    upload(false);
}

void gpuMesh::upload(bool isDynamic) {
    glBindVertexArray(vertexArray_);  // binding the indices changes the vertex array that is bound
    vertexBuffer_.fill(vertices, isDynamic);
    indexBuffer_.fill(indices, isDynamic);
}

// Needs this mesh's vertex array to be bound, which then remembers the buffers. Normalized bytes
// reach the shader as fractions, 255 as 1; joint indices are not normalized, so 7 arrives as 7.0.
void gpuMesh::setVertexAttributes() const {
    vertexBuffer_.bind();
    indexBuffer_.bind();
    constexpr int stride = sizeof(vertex);
    setVertexAttribute(0, 3, GL_FLOAT, false, stride, offsetof(vertex, position));
    setVertexAttribute(1, 4, GL_INT_2_10_10_10_REV, true, stride, offsetof(vertex, normal));
    setVertexAttribute(2, 2, GL_FLOAT, false, stride, offsetof(vertex, uv));
    setVertexAttribute(3, 4, GL_UNSIGNED_BYTE, true, stride, offsetof(vertex, tint));
    setVertexAttribute(4, 4, GL_UNSIGNED_BYTE, false, stride, offsetof(vertex, jointIndices));
    setVertexAttribute(5, 4, GL_UNSIGNED_BYTE, true, stride, offsetof(vertex, jointWeights));
    setVertexAttribute(6, 4, GL_INT_2_10_10_10_REV, true, stride, offsetof(vertex, outlineNormal));
    for (int i = 7; i < 11; ++i) {  // each instance's own: `setInstanceAttributes` says where they lie
        glEnableVertexAttribArray(i);
        glVertexAttribDivisor(i, 1);
    }
}

// Expects this mesh's vertex array to be bound and the instance attributes to be set. The part's
// start is passed in bytes: index 36 lies at 144. Ten instances of 36 indices count as 120
// triangles and 360 vertices.
void gpuMesh::draw(int partIndex, int instanceCount) const {
    if (partIndex >= static_cast<int>(parts.size()) || !parts[partIndex].count) return;
    glDrawElementsInstanced(GL_TRIANGLES, parts[partIndex].count, GL_UNSIGNED_INT,
            reinterpret_cast<const void*>(parts[partIndex].first * sizeof(int)), instanceCount);
    addToCounter(drawCounter::triangles, parts[partIndex].count / 3 * instanceCount);
    addToCounter(drawCounter::vertices, parts[partIndex].count * instanceCount);
}
