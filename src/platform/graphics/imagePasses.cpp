#include "platform/graphics/inside/pictureOnCard.h"
#include "platform/graphics/renderedImage.h"
#include "platform/scene/steadyList.h"

/// What the camera saw, and room for what becomes of it.
class imagePair {
public:
    imagePair(int width, int height) {
        for (const auto& t : {source, destination}) t->makeTarget(width, height);
    }
    ~imagePair() { asset::discard(source), asset::discard(destination); }
    int width() const { return source->width(); }
    int height() const { return source->height(); }
    const ref<texture> source = asset::make<texture>("image"), destination = asset::make<texture>("image");
};
/// The turn of one component that hears `imageDrawn`; within it others may draw, and theirs have their turns.
struct imageTurn { ref<texture> destination; bool written = false; };
static imageTurn* turn = nullptr;

void pictureSystem::raiseImageDrawn(camera& c, drawTarget& to, const int part[4]) {
    struct hook { static bool on(const component* k) { return k->isEnabled() && !k->isRemoved() && k->type().overridesCallback(callback::imageDrawn); } };
    const auto& parts = c.object().components();
    if (std::none_of(parts.begin(), parts.end(), hook::on)) return;
    glDisable(GL_SCISSOR_TEST);
    const auto pair = spare(images_, part[2], part[3], [&] { return std::make_shared<imagePair>(part[2], part[3]); });
    renderedImage image{pair->source, pair->destination, &c};
    const auto flat = spare(flat_, to.width(), to.height(), [&] { return std::make_shared<drawTarget>(to.width(), to.height(), 1, false); });
    to.copyTo(*flat);
    flat->copyTo(*textureOnCard::of(*image.source).target(), part[0], part[1]);
    const steadyList<component> steady(parts);
    for (std::size_t i = 0; i < steady.size(); ++i) {
        component* k = &steady[i];
        if (!hook::on(k)) continue;
        imageTurn now{image.destination};
        imageTurn* const outer = std::exchange(turn, &now);
        callBack(*k, callback::imageDrawn, &image);
        turn = outer;
        if (now.written) std::swap(image.source, image.destination);
    }
    to.bind();
    glViewport(part[0], part[1], part[2], part[3]);
    drawAllOver({}, image.source);
    glEnable(GL_SCISSOR_TEST);
}

void drawImage(ref<texture> source, ref<texture> destination, ref<material> through) {
    if (turn && destination && destination == turn->destination) turn->written = true;
    if (!cardIsThere() || !destination || !destination->isTarget()) return;
    textureOnCard::of(*destination).target()->bind();
    glDisable(GL_BLEND);
    glDisable(GL_DEPTH_TEST);
    drawAllOver(through, source);
}
