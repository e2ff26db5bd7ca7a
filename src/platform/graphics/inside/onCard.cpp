/*
 * Makes textures, shaders and meshes into objects on the graphics card and draws with them. Copies
 * are made on the first call of `of` and kept in their asset; a mesh is sent again when its change
 * count differs from the one last sent. To draw, a material makes a program current, sets its
 * uniforms and binds its textures, then a mesh's layout supplies the corners. `prepare` and
 * `begin` must count texture units alike, in the order of the shader's properties. Much here acts
 * on OpenGL's current bindings, so the order of calls matters.
 */
#include "platform/graphics/inside/onCard.h"
#include "platform/time/counters.h"
#include <map>
#include <sstream>
#include <tuple>

textureOnCard& textureOnCard::of(const texture& t) {
    if (!t.onCard_) t.onCard_ = std::make_shared<textureOnCard>(t);
    return *t.onCard_;
}
textureOnCard::textureOnCard(const texture& t) {
    if (t.target_) {
        GLint before;                         // it may be made in the middle of a picture, because that shows it
        glGetIntegerv(GL_DRAW_FRAMEBUFFER_BINDING, &before);
        target_ = std::make_unique<drawTarget>(t.width_, t.height_, 1, false);
        // Zeros make a new target transparent black, since fresh storage has no defined contents.
        // The upload goes to whichever texture is bound, so it relies on the target's picture
        // still being bound from its making.
        const std::vector<std::uint8_t> nothing(static_cast<std::size_t>(t.width_) * t.height_ * 4);
        glTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, t.width_, t.height_, GL_RGBA, GL_UNSIGNED_BYTE, nothing.data());
        glBindFramebuffer(GL_FRAMEBUFFER, static_cast<GLuint>(before));
        return;
    }
    const bool far = t.filter_ == texture::filtering::smoothFarAway, smooth = t.filter_ != texture::filtering::none;
    own_ = makeTexture(0, far ? GL_LINEAR_MIPMAP_LINEAR : smooth ? GL_LINEAR : GL_NEAREST, smooth ? GL_LINEAR : GL_NEAREST);
    const image& i = t.image_;
    std::vector<std::uint8_t> upright(i.pixels.size());       // the card counts rows from below
    const std::size_t row = static_cast<std::size_t>(i.width) * 4;
    // With a height of 3, rows 0, 1 and 2 land in rows 2, 1 and 0.
    for (int y = 0; y < i.height; ++y) std::copy_n(&i.pixels[y * row], row, &upright[(i.height - 1 - y) * row]);
    const std::uint8_t white[4] = {255, 255, 255, 255};
    // An image without pixels becomes one white texel, so there is still something to sample.
    const bool any = i.width > 0 && i.height > 0;
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, any ? i.width : 1, any ? i.height : 1, 0, GL_RGBA, GL_UNSIGNED_BYTE, any ? upright.data() : white);
    // The far filter reads the smaller levels; without them the texture would be incomplete and
    // sample as black.
    if (far) glGenerateMipmap(GL_TEXTURE_2D);
}
void bindTexture(int unit, const ref<texture>& t) {
    static auto& white = *new ref<texture>(asset::make<texture>("white"));
    bindTexture(unit, textureOnCard::of(t ? *t : *white).id());
}

/// Reads from a copy whose smooth edges are worked out, if what is drawn into has any: textures cannot be filled from those.
static void readFlat(const GLint view[4]) {
    GLint samples, smooth;
    glGetIntegerv(GL_SAMPLES, &samples);
    if (samples < 2) return;
    glGetIntegerv(GL_DRAW_FRAMEBUFFER_BINDING, &smooth);
    // The copy reaches to the view's far corner, so that the same coordinates serve on both sides:
    // a view of 640 by 360 at 100, 50 needs 740 by 410. OpenGL ES demands equal rectangles when it
    // resolves samples.
    const int right = view[0] + view[2], top = view[1] + view[3];
    static std::unique_ptr<drawTarget> flat;
    if (!flat || flat->width() < right || flat->height() < top) flat = std::make_unique<drawTarget>(right, top, 1, false);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, smooth);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, flat->frame());
    glBlitFramebuffer(view[0], view[1], right, top, view[0], view[1], right, top, GL_COLOR_BUFFER_BIT, GL_NEAREST);
    // Reading stays on the flat copy for the caller's glCopyTexSubImage2D, while drawing goes back
    // to where it was.
    glBindFramebuffer(GL_READ_FRAMEBUFFER, flat->frame());
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, smooth);
}
void copyBehind() {
    static textureName copy;
    static GLint size[2];
    GLint view[4];
    glGetIntegerv(GL_VIEWPORT, view);
    // Storage from glTexStorage2D cannot change its size, so another view size needs a new
    // texture. Six levels of a width of 1280 go down to 40.
    if (!copy || size[0] != view[2] || size[1] != view[3]) {
        copy = makeTexture(behindUnit, GL_LINEAR_MIPMAP_LINEAR, GL_LINEAR, GL_CLAMP_TO_EDGE);
        size[0] = view[2], size[1] = view[3];
        glTexStorage2D(GL_TEXTURE_2D, 6, GL_RGBA8, size[0], size[1]);
    }
    readFlat(view);
    bindTexture(behindUnit, copy);
    // The view's lower left corner becomes texel 0, 0 of the copy, wherever the view lies in its
    // target. `behindFrom` tells shaders about that shift.
    glCopyTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, view[0], view[1], size[0], size[1]);
    glGenerateMipmap(GL_TEXTURE_2D);
}

shaderOnCard& shaderOnCard::of(const shader& s) {
    if (!s.onCard_) s.onCard_ = std::make_shared<shaderOnCard>(s);
    return *s.onCard_;
}
/// As shaders name them, and as their code is told.
static constexpr std::pair<std::string_view, const char*> forms[] = {{"mesh", ""}, {"joints", "#define JOINTS\n"}, {"joined", "#define JOINED\n"}, {"shadow", "#define SHADOW\n"},
    {"jointShadow", "#define SHADOW\n#define JOINTS\n"}, {"joinedShadow", "#define SHADOW\n#define JOINED\n"}, {"outline", "#define OUTLINE\n"},
    {"jointOutline", "#define OUTLINE\n#define JOINTS\n"}, {"sprite", "#define SPRITE\n"}, {"quads", "#define QUADS\n"}, {"picture", "#define PICTURE\n"}};

// Reads the words on lines that start with `//!`, without any space before it. For example, `//!
// adds mesh` sets `adds` and `transparent` and has the mesh form compiled at once. A form's
// position in `forms` is taken as its `drawnAs` value, so both lists must keep the same order.
shaderOnCard::shaderOnCard(const shader& s) : shader_(s) {
    std::vector<drawnAs> ahead;
    std::istringstream lines(s.source_);
    for (std::string line; std::getline(lines, line);) {
        if (!line.starts_with("//!")) continue;
        std::istringstream words(line.substr(3));
        for (std::string w; words >> w;) {
            if (w == "transparent") transparent = true;
            else if (w == "unlit") unlit = true;
            else if (w == "adds") adds = transparent = true;
            else if (w == "bothSides") bothSides = true;
            else if (w == "outlined") outlined = true;
            else if (w == "behind") seesBehind = transparent = true;
            else if (const auto form = std::find_if(std::begin(forms), std::end(forms), [&](const auto& f) { return f.first == w; }); form != std::end(forms))
                ahead.push_back(static_cast<drawnAs>(form - forms));
            else logWarning("shader " + s.file() + ": nobody knows what '" + w + "' means");
        }
    }
    // Waits until all lines are read, because the flags become defines in the code: compiled
    // earlier, a form would miss those that are named after it.
    for (drawnAs form : ahead) prepare(form);
}
void shaderOnCard::prepare(drawnAs kind) {
    auto& slot = uses_[static_cast<int>(kind)];
    // A failed program fills its slot too, so a broken shader is not compiled again with each
    // draw.
    if (slot) return;
    static const std::string common = shaderText("frame/common"), vertex = shaderText("frame/vertex"), before = shaderText("frame/surface"), after = shaderText("frame/main");
    const std::string head = std::string("#version 300 es\nprecision highp float;\nprecision highp int;\n") + forms[static_cast<int>(kind)].second
        + (unlit ? "" : "#define LIT\n") + (adds ? "#define ADDS\n" : "") + (transparent ? "#define TRANSPARENT\n" : "") + common + "#line 1\n";
    slot = std::make_unique<use>(use{program(head + vertex, head + before + (seesBehind ? "uniform sampler2D behind;\nuniform vec2 behindFrom;\n" : "")
        + "#line 1\n" + shader_.source_ + after, shader_.file()), {}});
    if (*slot) {
        const program& p = slot->code;
        // glUniform1i writes to the current program. Samplers keep their unit from then on, so
        // this is done once for each program.
        p.use();
        int unit = 0;
        for (const auto& property : shader_.properties()) {
            slot->places.push_back(p.place(property.name.c_str()));
            // Numbers take no unit: of a colour, a picture, a float and a second picture, the
            // pictures get 0 and 1. Units 0 to 4 are free for this, as `behindUnit` is 5.
            if (property.isTexture) glUniform1i(slot->places.back(), unit++);
        }
        slot->textureFrame = p.place("_TextureFrame");
        slot->toPicture = p.place("toPicture");
        slot->alpha = p.place("alpha");
        slot->behindFrom = p.place("behindFrom");
        glUniform1i(p.place("behind"), behindUnit);
        glUniform1i(p.place("shadows"), shadowUnit);
        glUniform1i(p.place("joints"), jointUnit);
        p.bindBlock("scenery", 0);
        p.bindBlock("things", thingsBlock);
    }
}
const shaderOnCard::use* shaderOnCard::begin(drawnAs kind) {
    prepare(kind);
    const auto& slot = uses_[static_cast<int>(kind)];
    if (!*slot) return nullptr;
    slot->code.use();
    return slot.get();
}

class materialOnCard {
public:
    // Falls back to the standard shader if the material has none. On null nothing has been set,
    // and the caller must not draw.
    static const shaderOnCard::use* begin(const material& m, drawnAs kind) {
        const shader* s = m.shader_.get();
        static const ref<shader> plain = shaderNamed("standard");
        if (!s) s = plain.get();
        const auto* use = shaderOnCard::of(*s).begin(kind);
        if (!use) return nullptr;
        int unit = 0, i = 0;
        // `i` counts all properties and `unit` just the textures, as in `prepare`. What the
        // material doesn't write is set as well, to white or to the shader's own value: a program
        // keeps its uniforms, and those of the material before would show through.
        for (const auto& property : s->properties()) {
            const auto* written = m.find(property.number);
            const GLint place = use->places[i++];
            if (property.isTexture) bindTexture(unit++, written ? written->picture : ref<texture>());
            else if (const float* n = written ? written->numbers : property.value; place >= 0) {
                if (property.size == 1) glUniform1f(place, n[0]);
                else if (property.size == 2) glUniform2fv(place, 1, n);
                else if (property.size == 3) glUniform3fv(place, 1, n);
                else glUniform4fv(place, 1, n);
            }
        }
        glUniform4f(use->textureFrame, m.scale_.x, m.scale_.y, m.offset_.x, m.offset_.y);
        if (use->behindFrom >= 0) {
            GLint view[4];
            glGetIntegerv(GL_VIEWPORT, view);
            glUniform2f(use->behindFrom, static_cast<float>(view[0]), static_cast<float>(view[1]));
        }
        return use;
    }
};
const shaderOnCard::use* beginMaterial(const material& m, drawnAs kind) { return materialOnCard::begin(m, kind); }
void drawAllOver(const ref<material>& through, const ref<texture>& picture) {
    static const ref<material> plain = makeMaterial(shaderNamed("plain"));
    static const layoutName nothing = makeLayout();
    if (!beginMaterial(through ? *through : *plain, drawnAs::picture)) return;
    glBindVertexArray(nothing);
    // Comes after the material, whose first texture also lies on unit 0, so `picture` takes its
    // place there. Without a picture that is white.
    bindTexture(0, picture);
    // Culling stays off afterwards; whoever needs it has to turn it on again.
    glDisable(GL_CULL_FACE);
    // No buffer feeds these three corners, so the vertex shader has to work them out from their
    // index.
    glDrawArrays(GL_TRIANGLES, 0, 3);
}

namespace {
// One corner as it lies in the buffer. `describe` tells the card its types and offsets, so a
// change here needs one there.
struct corner {
    vector3 position;
    std::uint32_t normal, outward;
    vector2 place;
    std::uint32_t tint;
    std::uint8_t holders[4];                  // of a joined mesh the first is the instance
    std::uint32_t holds;
};
// Three signed numbers of ten bits, with the top two bits left at 0. 1 becomes 511, and -1 becomes
// -511, which is stored as 513.
std::uint32_t packed(vector3 n) {
    const auto ten = [](float f) { return static_cast<std::uint32_t>(std::lrint(clamp(f, -1, 1) * 511)) & 1023u; };
    return ten(n.x) | ten(n.y) << 10 | ten(n.z) << 20;
}
// Each position needs a normal; places and colours may be missing and become zero and white. 255
// fills the first byte of `holds`, so a corner without holders of its own hangs wholly on holder
// 0.
corner cornerOf(const meshShape& s, std::size_t i) {
    const std::uint32_t normal = packed(s.normals[i]);
    return {s.positions[i], normal, normal, i < s.places.size() ? s.places[i] : vector2(), i < s.colors.size() ? packed(s.colors[i]) : ~0u, {}, 255};
}

// What is on its way to the card.
std::vector<corner> corners;
// Both lists are shared by all meshes and keep their room between fills. Each `fill` must clear
// them first and send them before another begins.
std::vector<int> triangles;
/// A part's, but those with corners that its mesh doesn't have. `first` is where corner 0 lies, or would lie.
void addTriangles(const std::vector<int>& part, const meshShape& s, int first) {
    const auto fits = [count = static_cast<int>(s.positions.size())](int n) { return n >= 0 && n < count; };
    // Leftover indices that make no whole triangle are dropped: 7 of them give two triangles.
    for (std::size_t i = 0; i + 2 < part.size(); i += 3)
        if (fits(part[i]) && fits(part[i + 1]) && fits(part[i + 2])) triangles.insert(triangles.end(), {first + part[i], first + part[i + 1], first + part[i + 2]});
}
}

meshOnCard& meshOnCard::of(const mesh& m) {
    if (!m.onCard_) m.onCard_ = std::make_shared<meshOnCard>();
    // A new copy starts at 0, so a count of 0 means nothing was sent yet.
    if (m.onCard_->changes_ != m.changes()) m.onCard_->fill(m);
    return *m.onCard_;
}
static unsigned meshNumber = 0;
meshOnCard::meshOnCard() : number(++meshNumber), layout_(makeLayout()) {
    // The layout remembers buffers and inputs, so later fills need not describe them again.
    glBindVertexArray(layout_);
    describe();
}

/// Where corners meet, the outline must not tear. Shapes that code makes anew all the time do without.
static std::vector<vector3> outwardNormals(const meshShape& s, bool often) {
    if (often) return s.normals;
    struct less { bool operator()(vector3 a, vector3 b) const { return std::tie(a.x, a.y, a.z) < std::tie(b.x, b.y, b.z); } };
    // Adds up the normals of corners at exactly the same position. At a cube's corner, the normals
    // along x, y and z sum to 1, 1, 1, and all three corners get about 0.58, 0.58, 0.58, so they
    // move outward together.
    std::map<vector3, vector3, less> sums;
    for (std::size_t i = 0; i < s.positions.size(); ++i) sums[s.positions[i]] += s.normals[i];
    std::vector<vector3> r;
    for (vector3 p : s.positions) r.push_back(normalized(sums[p]));
    return r;
}

void meshOnCard::fill(const mesh& m) {
    const meshShape& s = m.shape();
    // False for the first fill, when the old count is 0, and true for each later one: a mesh that
    // changed once is expected to change again.
    const bool often = std::exchange(changes_, m.changes()) != 0;
    corners.clear(), triangles.clear(), parts.clear();
    const auto outward = outwardNormals(s, often);
    for (std::size_t i = 0; i < s.positions.size(); ++i) {
        corners.push_back(cornerOf(s, i));
        corner& c = corners.back();
        c.outward = packed(outward[i]);
        if (i < s.holders.size()) std::copy_n(s.holders[i].begin(), 4, c.holders);
        if (i < s.holds.size()) c.holds = packed(color{s.holds[i][0], s.holds[i][1], s.holds[i][2], s.holds[i][3]});      // fractions, too
    }
    for (const auto& part : s.triangles) {
        const int first = static_cast<int>(triangles.size());
        addTriangles(part, s, 0);
        // Empty parts are listed too, so that a part keeps its number. `first` and `count` are in
        // indices: parts of 36 and 12 give 0, 36 and 36, 12.
        parts.push_back({first, static_cast<int>(triangles.size()) - first});
    }
    send(often);
}
void meshOnCard::fill(const std::vector<joinedMesh::thing>& things) {
    corners.clear(), triangles.clear();
    for (std::size_t number = 0; number < things.size(); ++number) {
        const joinedMesh::thing& t = things[number];
        // Skipped numbers stay gaps: the others keep theirs, by which the shaders find them.
        // `isThere` isn't asked, so those who left are still sent.
        if (!t.shape) continue;
        const meshShape& s = t.shape->shape();
        if (t.part >= static_cast<int>(s.triangles.size()) || s.triangles[t.part].empty()) continue;
        const auto [low, high] = std::ranges::minmax(s.triangles[t.part]);      // files keep each part's corners together
        const int end = std::min(high + 1, static_cast<int>(s.positions.size()));
        for (int i = std::max(low, 0); i < end; ++i) {
            corners.push_back(cornerOf(s, i));
            // A byte is enough, as `mostThings` is 256 and numbers end at 255.
            corners.back().holders[0] = static_cast<std::uint8_t>(number);
        }
        // Corner i of the shape lies at this sum plus i. With 100 corners before it and a part
        // that uses 20 to 49, it is 130 - 50 = 80, and corner 20 is found at 100. It may be
        // negative, but the indices made from it are not.
        addTriangles(s.triangles[t.part], s, static_cast<int>(corners.size()) - end);
    }
    parts = {{0, static_cast<int>(triangles.size())}};
    send(false);
}
void meshOnCard::send(bool often) {
    glBindVertexArray(layout_);               // the order of triangles belongs to it
    corners_.fill(corners, often);
    triangles_.fill(triangles, often);
}
// Acts on whichever layout is bound, so other layouts can take in this mesh as well. The holders
// are not scaled to 0..1, because they are numbers to look up with.
void meshOnCard::describe() const {
    corners_.bind();
    triangles_.bind();
    constexpr int step = sizeof(corner);
    vertexInput(0, 3, GL_FLOAT, false, step, offsetof(corner, position));
    vertexInput(1, 4, GL_INT_2_10_10_10_REV, true, step, offsetof(corner, normal));
    vertexInput(2, 2, GL_FLOAT, false, step, offsetof(corner, place));
    vertexInput(3, 4, GL_UNSIGNED_BYTE, true, step, offsetof(corner, tint));
    vertexInput(4, 4, GL_UNSIGNED_BYTE, false, step, offsetof(corner, holders));
    vertexInput(5, 4, GL_UNSIGNED_BYTE, true, step, offsetof(corner, holds));
    vertexInput(6, 4, GL_INT_2_10_10_10_REV, true, step, offsetof(corner, outward));
    for (int i = 7; i < 11; ++i) {            // the object's own, set with each call
        glEnableVertexAttribArray(i);
        // Moves on once per object instead of once per corner.
        glVertexAttribDivisor(i, 1);
    }
}
// Needs the layout bound and the inputs from 7 to 10 set. A part the mesh doesn't have, or an
// empty one, draws nothing.
void meshOnCard::draw(int p, int objects) const {
    if (p >= static_cast<int>(parts.size()) || !parts[p].count) return;
    // The offset is in bytes: index 36 lies at 144.
    glDrawElementsInstanced(GL_TRIANGLES, parts[p].count, GL_UNSIGNED_INT, reinterpret_cast<const void*>(parts[p].first * sizeof(int)), objects);
    count(counted::triangles, parts[p].count / 3 * objects);
    // Counts indices, not distinct corners: 36 of them for 10 objects make 360 vertices and 120
    // triangles.
    count(counted::vertices, parts[p].count * objects);
}
