#include "platform/graphics/inside/pictureOnCard.h"
#include "platform/graphics/screen.h"

// One camera's picture, from what `collect` found.

void pictureSystem::forgetCard() { smooth_.clear(), flat_.clear(), images_.clear(), shown_ = nullptr, card_ = nullptr; }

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
    if (b.joined) {
        card.objects.reserve(joinedMesh::mostThings * sizeof(batches::object));
        glBindBufferBase(GL_UNIFORM_BUFFER, thingsBlock, card.objects.name());
    }
    if (std::exchange(card.version, b.version) != b.version) card.objects.fill(b.objects, b.on.moves);
    if (std::exchange(card.shape, shape.number) == shape.number) return;
    shape.describe();
    card.objects.bind();
    describeObjects(0);
}

drawnAs pictureSystem::formOf(const batches::batch& b, passes pass) {
    if (pass == passes::shadow) return b.joints ? drawnAs::jointShadow : b.joined ? drawnAs::joinedShadow : drawnAs::shadow;
    if (pass == passes::line) return b.joints ? drawnAs::jointOutline : drawnAs::outline;
    return b.joints ? drawnAs::joints : b.joined ? drawnAs::joined : drawnAs::mesh;
}
void pictureSystem::drawMesh(const meshDraw& d, const batches::batch*& before, passes pass) {
    const bool shadows = pass == passes::shadow;
    const auto& b = *d.of;
    const meshOnCard& shape = b.joined ? b.joined->onCard() : meshOnCard::of(*b.shape);
    static const ref<material> standIn = makeMaterial({});
    const material& look = b.look ? *b.look : *standIn;
    static const ref<shader> standard = shaderNamed("standard");
    shaderOnCard& how = shaderOnCard::of(look.shader() ? *look.shader() : *standard);
    if (shadows && how.transparent) return;
    const bool sameLook = before && before->look == b.look && before->joints == b.joints && !before->joined == !b.joined;
    if (!sameLook && !beginMaterial(look, formOf(b, pass))) return;
    if (!sameLook || before->mirrored != b.mirrored) {
        if (how.bothSides || pass != passes::surface) glDisable(GL_CULL_FACE);
        else glEnable(GL_CULL_FACE);
        glCullFace(b.mirrored ? GL_FRONT : GL_BACK);
    }
    before = &b;
    if (d.first < 0) bindWhole(b, shape);
    else {
        shape.bind();
        card_->objects.bind();
        describeObjects(d.first);
    }
    shape.draw(b.part, d.count);
    ++callsSoFar_;
}
void pictureSystem::drawMeshes(const std::vector<meshDraw>& all, passes pass) {
    const batches::batch* before = nullptr;
    for (const meshDraw& d : all) drawMesh(d, before, pass);
}
/// First all of them a little larger, in the colour of the line, then themselves over it: so the line runs around the whole
/// of a thing, also where that touches a wall.
void pictureSystem::drawOutlined() {
    if (outlined_.empty()) return;
    glDepthMask(false);
    drawMeshes(outlined_, passes::line);
    glDepthMask(true);
    drawMeshes(outlined_, passes::surface);
}

void pictureSystem::drawSprites(const spriteList::run& r) {
    if (!r.look || !beginMaterial(*r.look, drawnAs::sprite)) return;
    if (r.letters) bindTexture(0, letterPicture());
    glBindVertexArray(card_->spriteLayout);
    glDisable(GL_CULL_FACE);
    glDrawElements(GL_TRIANGLES, r.count * 6, GL_UNSIGNED_INT, reinterpret_cast<const void*>(static_cast<std::size_t>(r.first) * 6 * sizeof(std::uint32_t)));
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
            spriteList::run r = spriteList_.runs[t.index];
            for (; i + 1 < sorted_.size() && !sorted_[i + 1].of; ++i) {      // all that look alike: the signs of a place
                const spriteList::run& next = spriteList_.runs[sorted_[i + 1].index];
                if (next.look != r.look || next.letters != r.letters) break;
                r.count += next.count;
            }
            drawSprites(r);
            before = nullptr;
            continue;
        }
        int count = 1;
        while (i + 1 < sorted_.size() && sorted_[i + 1].of == t.of) ++i, ++count;
        drawMesh({t.of, object, count}, before, passes::surface);
        object += count;
    }
    glDepthMask(true);
    glDisable(GL_BLEND);
}

shared<drawTarget> pictureSystem::smoothTarget(int width, int height) {
    return spare(smooth_, width, height, [&] { return std::make_shared<drawTarget>(width, height, cardIsSlow() ? 1 : 4); });
}

void pictureSystem::sendToCard() {
    card_->scene.fill(&scenery_, sizeof scenery_, true);
    glBindBufferBase(GL_UNIFORM_BUFFER, 0, card_->scene.name());
    card_->objects.fill(objects_, true);
    if (!meshes.joints().empty() && std::exchange(jointsOf_, meshes.poses()) != meshes.poses()) card_->send(meshes.joints());
    if (spriteList_.corners.empty()) return;
    glBindVertexArray(card_->spriteLayout);
    card_->corners.fill(spriteList_.corners, true);
    constexpr int step = sizeof(spriteList::corner);
    vertexInput(0, 3, GL_FLOAT, false, step, offsetof(spriteList::corner, at));
    vertexInput(2, 2, GL_FLOAT, false, step, offsetof(spriteList::corner, place));
    vertexInput(3, 4, GL_UNSIGNED_BYTE, true, step, offsetof(spriteList::corner, tint));
    card_->order.fillQuads(spriteList_.corners.size() / 4);
}
void pictureSystem::drawSky() {
    static const ref<material> sky = makeMaterial(shaderNamed("sky"));
    drawAllOver(sky);
    ++callsSoFar_;
}

void pictureSystem::drawCamera(camera& c) {
    if (c.target.isLost()) return;
    look(c);
    if (!cardIsThere()) return;
    if (!card_) card_ = std::make_shared<onTheCard>();

    const ref<texture> target = c.target;      // as it is now: whoever hears `imageDrawn` may exchange it
    const vector2 whole = target ? vector2{float(target->width()), float(target->height())} : screenSize();
    const int part[4] = {roundToInt(c.viewport.x * whole.x), roundToInt(c.viewport.y * whole.y), std::max(roundToInt(c.viewport.width * whole.x), 1),
        std::max(roundToInt(c.viewport.height * whole.y), 1)};
    scenery_.measures.x = float(part[2]), scenery_.measures.y = float(part[3]);
    placeShadows(c);
    sendToCard();

    glFrontFace(GL_CW);
    glEnable(GL_DEPTH_TEST);
    glDepthFunc(GL_LEQUAL);
    glDepthMask(true);
    glDisable(GL_BLEND);
    glDisable(GL_SCISSOR_TEST);
    if (!shadowsStand_) drawShadows();
    if (card_->shadows) bindTexture(shadowUnit, card_->shadows->all.picture);

    const auto held = target || !screen_ ? smoothTarget(toInt(whole.x), toInt(whole.y)) : screen_;    // others may draw in between
    drawTarget& to = *held;
    to.bind();
    glViewport(part[0], part[1], part[2], part[3]);
    glEnable(GL_SCISSOR_TEST);
    glScissor(part[0], part[1], part[2], part[3]);
    glClearColor(c.background.r, c.background.g, c.background.b, c.background.a);
    const GLbitfield cleared = c.clears == camera::clearing::nothing ? 0 : c.clears == camera::clearing::color ? GL_DEPTH_BUFFER_BIT | GL_COLOR_BUFFER_BIT : GL_DEPTH_BUFFER_BIT;
    if (cleared) glClear(cleared);
    drawMeshes(solid_, passes::surface);
    if (c.clears == camera::clearing::sky) drawSky();
    drawOutlined();
    drawSorted();
    glDepthMask(false);  // flat things lie in one plane: the later ones cover
    for (pictureLayer* l : layers_) l->inWorld(c);
    glDepthMask(true);
    glDisable(GL_DEPTH_TEST);
    raiseImageDrawn(c, to, part);
    to.bind();
    glViewport(part[0], part[1], part[2], part[3]);
    glDisable(GL_DEPTH_TEST);
    for (pictureLayer* l : layers_) l->overCamera(c);
    glDisable(GL_SCISSOR_TEST);
    if (target) if (const drawTarget* own = textureOnCard::of(*target).target()) to.copyTo(*own);
}

