#include "platform/graphics/inside/picture.h"
#include "platform/graphics/lightSource.h"
#include "platform/graphics/renderedImage.h"
#include "platform/graphics/screen.h"
#include "platform/graphics/surroundings.h"
#include <algorithm>

// One camera's picture.

struct pictureSystem::onTheCard {
    cardBuffer scene{GL_UNIFORM_BUFFER}, objects, corners, order{GL_ELEMENT_ARRAY_BUFFER};
    layoutName spriteLayout = makeLayout(), nothing = makeLayout();
    textureName joints;
    std::size_t ordered = 0;
    textureName shadows;
    frameName shadowFrame;
    static constexpr int shadowSize = 2048;

    onTheCard() {
        GLuint n;
        glGenTextures(1, &n);
        shadows = textureName(n);
        bindTexture(shadowUnit, shadows);
        glTexStorage2D(GL_TEXTURE_2D, 1, GL_DEPTH_COMPONENT24, shadowSize, shadowSize);
        for (GLenum f : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER}) glTexParameteri(GL_TEXTURE_2D, f, GL_LINEAR);
        for (GLenum s : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T}) glTexParameteri(GL_TEXTURE_2D, s, GL_CLAMP_TO_EDGE);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
        glGenFramebuffers(1, &n);
        shadowFrame = frameName(n);
        glBindFramebuffer(GL_FRAMEBUFFER, shadowFrame);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, shadows, 0);
        const GLenum none = GL_NONE;
        glDrawBuffers(1, &none);
        glGenTextures(1, &n);
        joints = textureName(n);
        bindTexture(jointUnit, joints);
        for (GLenum f : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER}) glTexParameteri(GL_TEXTURE_2D, f, GL_NEAREST);
    }
    void send(const std::vector<scenery::four>& rows) {
        constexpr int width = 768;
        static std::vector<scenery::four> padded;
        padded.assign(rows.begin(), rows.end());
        padded.resize((rows.size() / width + 1) * width);
        bindTexture(jointUnit, joints);
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA32F, width, static_cast<int>(padded.size()) / width, 0, GL_RGBA, GL_FLOAT, padded.data());
    }
};

void pictureSystem::forgetCard() { smooth_.clear(), shown_ = nullptr, card_ = nullptr; }

/// All that the camera sees: solid parts batch by batch, the rest sorted from far to near.
void pictureSystem::collect(const camera& c, const matrix4& toClip) {
    solid_.clear();
    sorted_.clear();
    objects_.clear();
    spriteList_.clear();
    if (orderOf_ != meshes.changes()) {
        orderOf_ = meshes.changes();
        order_.clear();
        for (const auto& b : meshes.all()) if (b->size()) order_.push_back(b.get());
        std::sort(order_.begin(), order_.end(), [](auto* a, auto* b) { return std::pair(a->look.id.slot, a->shape.id.slot) < std::pair(b->look.id.slot, b->shape.id.slot); });
    }
    const transform& place = c.object().transform;
    const vector3 eye = place.position(), forward = place.forward();
    const visibleSpace space(toClip);
    for (const batches::batch* b : order_) {
        const auto seen = meshes.look(*b, space, c.layers);
        if (seen == visibleSpace::part::none || !cardIsThere() || !b->shape) continue;
        const material* look = b->look.get();
        if (!look || !look->shader() || !shaderOnCard::of(*look->shader()).transparent) {
            add(solid_, *b, seen);
            continue;
        }
        const auto sort = [&](int i) {
            const vector3 middle{b->centerX[i], b->centerY[i], b->centerZ[i]};
            sorted_.push_back({meshes.owner(b->owners[i]).sortingOrder, dot(middle - eye, forward), b, i});
        };
        if (seen == visibleSpace::part::all) for (int i = 0; i < b->size(); ++i) sort(i);
        else for (int i : meshes.visible()) sort(i);
    }

    spriteList_.eye = eye, spriteList_.forward = forward, spriteList_.right = place.right(), spriteList_.up = place.up();
    for (renderer* r : sprites) {
        if (!c.layers.has(r->object().layer())) continue;
        const bounds box = r->box();
        if (space.sees(box) == visibleSpace::part::none) continue;
        r->seenIn_ = gameTime().frame;
        if (!cardIsThere()) continue;
        const std::size_t before = spriteList_.runs.size();
        r->addSprites(spriteList_);
        for (std::size_t i = before; i < spriteList_.runs.size(); ++i)
            if (spriteList_.runs[i].count) sorted_.push_back({r->sortingOrder, dot(box.center - eye, forward), nullptr, static_cast<int>(i)});
    }
    std::sort(sorted_.begin(), sorted_.end(), [](const sortedThing& a, const sortedThing& b) { return a.order != b.order ? a.order < b.order : a.distance > b.distance; });
}

void pictureSystem::add(std::vector<meshDraw>& to, const batches::batch& b, visibleSpace::part seen) {
    if (seen == visibleSpace::part::all) return to.push_back({&b, -1, b.size()});
    to.push_back({&b, static_cast<int>(objects_.size()), static_cast<int>(meshes.visible().size())});
    for (int i : meshes.visible()) objects_.push_back(b.objects[i]);
}

/// Lights, sky and the camera itself, for all shaders.
void pictureSystem::setScene(const camera& c, const matrix4& toClip, vector2 pixels) {
    static const surroundings usual;
    const surroundings& s = surroundingsHere.empty() ? usual : *surroundingsHere.back();
    const transform& place = c.object().transform;
    const matrix4 lens = c.projection();
    scenery& to = scenery_;
    to.toClip = toClip;
    to.eye = toFour(place.position(), static_cast<float>(std::fmod(gameTime().time, 3600)));
    to.eyeRight = toFour(place.right() / std::max(std::fabs(lens.m[0]), 1e-6f), s.ambient);
    to.eyeUp = toFour(place.up() / std::max(std::fabs(lens.m[5]), 1e-6f));
    to.eyeForward = toFour(place.forward());
    to.skyAbove = toFour(s.skyAbove, 0), to.skyHorizon = toFour(s.skyAtHorizon, 0), to.ground = toFour(s.ground, 0);
    to.haze = toFour(s.haze, s.hazeStart);
    to.measures = {pixels.x, pixels.y, s.hazeEnd > s.hazeStart ? 1 / (s.hazeEnd - s.hazeStart) : 0, 0};

    const auto bright = [](color l, float strength, float w) {
        const auto linear = [](float v) { return v * v * (v * 0.305306f + 0.682171f) + v * 0.012523f; };
        return scenery::four{linear(l.r) * strength, linear(l.g) * strength, linear(l.b) * strength, w};
    };
    const lightSource* sun = nullptr;
    struct near { float distance; const lightSource* light; };
    static std::vector<near> lamps;
    lamps.clear();
    for (const lightSource* l : lights) {
        if (l->kind == lightSource::lightKind::sun) sun = sun ? sun : l;
        else if (l->intensity > 0 && l->range > 0) lamps.push_back({distance(l->object().transform.position(), place.position()) - l->range, l});
    }
    const bool daylight = !sun && surroundingsHere.empty();
    const vector3 way = sun ? sun->object().transform.forward() : normalized(vector3{0.35f, -1, 0.55f});
    to.sunWay = toFour(-way, daylight || (sun && sun->castsShadows) ? 1.f : 0.f);
    to.sunLight = sun ? bright(sun->color, sun->intensity * 1.05f, 0) : daylight ? bright({1, 0.96f, 0.88f, 1}, 1.05f, 0) : scenery::four{};

    std::sort(lamps.begin(), lamps.end(), [](const near& a, const near& b) { return a.distance < b.distance; });
    const int count = std::min(static_cast<int>(lamps.size()), scenery::mostLamps);
    to.measures.w = static_cast<float>(count);
    for (int i = 0; i < count; ++i) {
        const lightSource& l = *lamps[i].light;
        const bool spot = l.kind == lightSource::lightKind::spot;
        to.lamps[i] = {toFour(l.object().transform.position(), l.range), bright(l.color, l.intensity, spot ? std::cos(clamp(l.spotAngle, 1, 179) * degreesToRadians / 2) : -2),
                       toFour(l.object().transform.forward())};
    }
}

/// Around what the camera looks at, in steps of whole texels, or the edges would crawl as it moves. They are kept until
/// something moves or the camera has gone a little.
void pictureSystem::drawShadows(const camera& c) {
    constexpr float reach = 28, depth = 200;
    shadowing_.clear();
    const vector3 way{-scenery_.sunWay.x, -scenery_.sunWay.y, -scenery_.sunWay.z};
    const rotation turn = rotation::looking(way, std::fabs(way.y) > 0.99f ? vector3::forward : vector3::up);
    const transform& place = c.object().transform;
    const float texel = 2 * reach / onTheCard::shadowSize * 32;
    vector3 middle = inverse(turn) * (place.position() + place.forward() * reach * 0.75f);
    middle = {std::floor(middle.x / texel) * texel, std::floor(middle.y / texel) * texel, std::floor(middle.z / texel) * texel};
    scenery_.toShadow = matrix4::orthographic(-reach, reach, -reach, reach, -depth, depth) * matrix4::viewFrom(turn * middle, turn);
    shadowsStand_ = scenery_.sunWay.w <= 0 || (shadowsOf_ == meshes.version() && shadowLayers_ == c.layers && std::equal(std::begin(shadowsTo_.m), std::end(shadowsTo_.m), scenery_.toShadow.m));
    if (shadowsStand_) return;
    shadowsOf_ = meshes.version(), shadowLayers_ = c.layers, shadowsTo_ = scenery_.toShadow;
    const visibleSpace space(scenery_.toShadow);
    for (const batches::batch* b : order_) {
        if (!b->casts || !b->shape) continue;
        if (const auto seen = meshes.look(*b, space, c.layers, false); seen != visibleSpace::part::none) add(shadowing_, *b, seen);
    }
}

static void describeObjects(int first) {
    for (int i = 0; i < 4; ++i) glVertexAttribPointer(7 + i, 4, GL_FLOAT, false, sizeof(batches::object), reinterpret_cast<const void*>(first * sizeof(batches::object) + i * 16));
}

/// All objects of a batch, kept on the card until one of them changes.
class batchOnCard {
public:
    layoutName layout = makeLayout();
    cardBuffer objects;
    unsigned version = ~0u, shape = 0;
};
static void bindWhole(const batches::batch& b, const meshOnCard& shape) {
    if (!b.onCard) b.onCard = std::make_shared<batchOnCard>();
    batchOnCard& card = *b.onCard;
    glBindVertexArray(card.layout);
    if (std::exchange(card.version, b.version) != b.version) card.objects.fill(b.objects);
    if (std::exchange(card.shape, shape.number) == shape.number) return;
    shape.describe();
    card.objects.bind();
    describeObjects(0);
}

void pictureSystem::drawMesh(const meshDraw& d, const batches::batch*& before, bool shadows) {
    const auto& b = *d.of;
    const meshOnCard& shape = meshOnCard::of(*b.shape);
    static const ref<material> standIn = makeMaterial({});
    const material& look = b.look ? *b.look : *standIn;
    static const ref<shader> standard = shaderNamed("standard");
    shaderOnCard& how = shaderOnCard::of(look.shader() ? *look.shader() : *standard);
    if (shadows && how.transparent) return;
    const bool sameLook = before && before->look == b.look && before->joints == b.joints && !how.outlined;
    if (!sameLook && !beginMaterial(look, shadows ? b.joints ? drawnAs::jointShadow : drawnAs::shadow : b.joints ? drawnAs::joints : drawnAs::mesh)) return;
    before = &b;
    if (d.first < 0) bindWhole(b, shape);
    else {
        shape.bind();
        card_->objects.bind();
        describeObjects(d.first);
    }
    const auto culled = [&](bool front) {
        if (how.bothSides || shadows) glDisable(GL_CULL_FACE);
        else glEnable(GL_CULL_FACE);
        glCullFace(front != b.mirrored ? GL_FRONT : GL_BACK);
    };
    culled(false);
    shape.draw(b.part, d.count);
    ++callsSoFar_;
    if (how.outlined && !shadows && beginMaterial(look, b.joints ? drawnAs::jointOutline : drawnAs::outline)) {
        glEnable(GL_CULL_FACE);
        glCullFace(b.mirrored ? GL_BACK : GL_FRONT);
        shape.draw(b.part, d.count);
        ++callsSoFar_;
        before = nullptr;
    }
}
void pictureSystem::drawMeshes(const std::vector<meshDraw>& all, bool shadows) {
    const batches::batch* before = nullptr;
    for (const meshDraw& d : all) drawMesh(d, before, shadows);
}

void pictureSystem::drawSprites(const spriteList::run& r) {
    const auto* use = r.look ? beginMaterial(*r.look, drawnAs::sprite) : nullptr;
    if (!use) return;
    if (r.letters) bindTexture(0, letterPicture());
    glBindVertexArray(card_->spriteLayout);
    glDisable(GL_CULL_FACE);
    glDrawElements(GL_TRIANGLES, r.count * 6, GL_UNSIGNED_INT, reinterpret_cast<const void*>(static_cast<std::size_t>(r.first) * 24));
    ++callsSoFar_;
}
void pictureSystem::drawSorted() {
    if (sorted_.empty()) return;
    glEnable(GL_BLEND);
    glDepthMask(false);
    const batches::batch* before = nullptr;
    int object = static_cast<int>(objects_.size());
    for (const sortedThing& t : sorted_) if (t.of) objects_.push_back(t.of->objects[t.index]);
    card_->objects.fill(objects_, true);
    for (std::size_t i = 0; i < sorted_.size(); ++i) {
        const sortedThing& t = sorted_[i];
        const material* look = t.of ? t.of->look.get() : spriteList_.runs[t.index].look.get();
        const bool adds = look && look->shader() && shaderOnCard::of(*look->shader()).adds;
        glBlendFuncSeparate(GL_SRC_ALPHA, adds ? GL_ONE : GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
        if (!t.of) {
            drawSprites(spriteList_.runs[t.index]);
            before = nullptr;
            continue;
        }
        int count = 1;
        while (i + 1 < sorted_.size() && sorted_[i + 1].of == t.of) ++i, ++count;
        drawMesh({t.of, object, count}, before, false);
        object += count;
    }
    glDepthMask(true);
    glDisable(GL_BLEND);
}

drawTarget& pictureSystem::smoothTarget(int width, int height) {
    for (const auto& t : smooth_) if (t->width() == width && t->height() == height) return *t;
    if (smooth_.size() > 3) smooth_.erase(smooth_.begin());
    // Smooth edges double the work; a processor that plays the graphics card has none to spare while somebody plays.
    const std::string_view card = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    const bool inSoftware = card.find("llvmpipe") != card.npos || card.find("softpipe") != card.npos;
    return *smooth_.emplace_back(std::make_unique<drawTarget>(width, height, inSoftware && !isWindowHidden() ? 1 : 4));
}

void pictureSystem::drawCamera(camera& c) {
    const matrix4 toClip = c.projection() * c.view();
    collect(c, toClip);
    if (!cardIsThere()) return;
    if (!card_) card_ = std::make_shared<onTheCard>();

    const vector2 whole = c.target ? vector2{float(c.target->width()), float(c.target->height())} : screenSize();
    const int part[4] = {roundToInt(c.viewport.x * whole.x), roundToInt(c.viewport.y * whole.y), std::max(roundToInt(c.viewport.width * whole.x), 1), std::max(roundToInt(c.viewport.height * whole.y), 1)};
    setScene(c, toClip, {float(part[2]), float(part[3])});
    drawShadows(c);
    card_->scene.fill(&scenery_, sizeof scenery_, true);
    glBindBufferBase(GL_UNIFORM_BUFFER, 0, card_->scene.name());
    card_->objects.fill(objects_, true);
    if (!meshes.joints().empty() && std::exchange(jointsOf_, meshes.poses()) != meshes.poses()) card_->send(meshes.joints());
    if (!spriteList_.corners.empty()) {
        glBindVertexArray(card_->spriteLayout);
        card_->corners.fill(spriteList_.corners, true);
        constexpr int step = sizeof(spriteList::corner);
        vertexInput(0, 3, GL_FLOAT, false, step, offsetof(spriteList::corner, at));
        vertexInput(2, 2, GL_FLOAT, false, step, offsetof(spriteList::corner, place));
        vertexInput(3, 4, GL_UNSIGNED_BYTE, true, step, offsetof(spriteList::corner, tint));
        if (card_->ordered < spriteList_.corners.size() / 4) {
            std::vector<std::uint32_t> order;
            const std::uint32_t most = static_cast<std::uint32_t>(spriteList_.corners.size()) * 2;
            for (std::uint32_t q = 0; q < most; q += 4) order.insert(order.end(), {q, q + 1, q + 2, q, q + 2, q + 3});
            card_->order.fill(order);
            card_->ordered = most / 4;
        }
    }

    glFrontFace(GL_CW);
    glEnable(GL_DEPTH_TEST);
    glDepthFunc(GL_LEQUAL);
    glDepthMask(true);
    glDisable(GL_BLEND);
    glDisable(GL_SCISSOR_TEST);
    if (!shadowsStand_) {
        glBindFramebuffer(GL_FRAMEBUFFER, card_->shadowFrame);
        glViewport(0, 0, onTheCard::shadowSize, onTheCard::shadowSize);
        glClear(GL_DEPTH_BUFFER_BIT);
        glEnable(GL_POLYGON_OFFSET_FILL);
        glPolygonOffset(1.5f, 2);
        drawMeshes(shadowing_, true);
        glDisable(GL_POLYGON_OFFSET_FILL);
    }
    bindTexture(shadowUnit, card_->shadows);

    const drawTarget& to = smoothTarget(toInt(whole.x), toInt(whole.y));
    to.bind();
    glViewport(part[0], part[1], part[2], part[3]);
    glEnable(GL_SCISSOR_TEST);
    glScissor(part[0], part[1], part[2], part[3]);
    glClearColor(c.background.r, c.background.g, c.background.b, c.background.a);
    const GLbitfield cleared = c.clears == camera::clearing::nothing ? 0 : c.clears == camera::clearing::color ? GL_DEPTH_BUFFER_BIT | GL_COLOR_BUFFER_BIT : GL_DEPTH_BUFFER_BIT;
    if (cleared) glClear(cleared);
    drawMeshes(solid_, false);
    if (c.clears == camera::clearing::sky) {
        static const ref<material> sky = makeMaterial(shaderNamed("sky"));
        glBindVertexArray(card_->nothing);
        glDisable(GL_CULL_FACE);
        if (beginMaterial(*sky, drawnAs::picture)) glDrawArrays(GL_TRIANGLES, 0, 3);
        ++callsSoFar_;
    }
    drawSorted();
    for (pictureLayer* l : layers_) l->inWorld(c);
    glDisable(GL_DEPTH_TEST);
    raiseImageDrawn(c, const_cast<drawTarget&>(to), part);
    to.bind();
    glViewport(part[0], part[1], part[2], part[3]);
    glDisable(GL_DEPTH_TEST);
    for (pictureLayer* l : layers_) l->overCamera(c);
    glDisable(GL_SCISSOR_TEST);
    if (c.target) if (const drawTarget* own = textureOnCard::of(*c.target).target()) to.copyTo(*own);
}

static ref<texture> imageDestination;
static bool imageWritten = false;

void pictureSystem::raiseImageDrawn(camera& c, drawTarget& to, const int part[4]) {
    struct hook { static bool on(const component* k) { return k->isEnabled() && !k->isRemoved() && k->type().overridesCallback(callback::imageDrawn); } };
    const auto& parts = c.object().components();
    if (std::none_of(parts.begin(), parts.end(), hook::on)) return;
    glDisable(GL_SCISSOR_TEST);
    renderedImage image{asset::make<texture>("image of " + c.object().name), asset::make<texture>("image for " + c.object().name), &c};
    for (const auto& t : {image.source, image.destination}) t->makeTarget(part[2], part[3]);
    const drawTarget flat(to.width(), to.height(), 1, false);
    to.copyTo(flat);
    flat.copyPart(*textureOnCard::of(*image.source).target(), part[0], part[1]);
    for (component* k : std::vector<component*>(parts)) {
        if (!hook::on(k)) continue;
        imageDestination = image.destination;
        imageWritten = false;
        callBack(*k, callback::imageDrawn, &image);
        if (imageWritten) std::swap(image.source, image.destination);
    }
    imageDestination = {};
    to.bind();
    glViewport(part[0], part[1], part[2], part[3]);
    static const ref<material> plain = makeMaterial(shaderNamed("plain"));
    if (beginMaterial(*plain, drawnAs::picture)) {
        bindTexture(0, image.source);
        glBindVertexArray(card_->nothing);
        glDrawArrays(GL_TRIANGLES, 0, 3);
    }
    glEnable(GL_SCISSOR_TEST);
    asset::discard(image.source);
    asset::discard(image.destination);
}

void drawImage(ref<texture> source, ref<texture> destination, ref<material> through) {
    if (destination && destination == imageDestination) imageWritten = true;
    if (!cardIsThere() || !destination || !destination->isTarget()) return;
    static const ref<material> plain = makeMaterial(shaderNamed("plain"));
    textureOnCard::of(*destination).target()->bind();
    static const layoutName nothing = makeLayout();
    glBindVertexArray(nothing);
    glDisable(GL_BLEND);
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_CULL_FACE);
    if (!beginMaterial(through ? *through : *plain, drawnAs::picture)) return;
    bindTexture(0, source);
    glDrawArrays(GL_TRIANGLES, 0, 3);
}
