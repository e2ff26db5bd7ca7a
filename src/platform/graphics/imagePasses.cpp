#include "platform/graphics/inside/pictureOnCard.h"
#include "platform/graphics/renderedImage.h"
#include "platform/scene/steadyList.h"
#include <algorithm>

static ref<texture> imageDestination;
static bool imageWritten = false;

void pictureSystem::raiseImageDrawn(camera& c, drawTarget& to, const int part[4]) {
    struct hook { static bool on(const component* k) { return k->isEnabled() && !k->isRemoved() && k->type().overridesCallback(callback::imageDrawn); } };
    const auto& parts = c.object().components();
    if (std::none_of(parts.begin(), parts.end(), hook::on)) return;
    glDisable(GL_SCISSOR_TEST);
    const auto make = [&] {
        const auto t = asset::make<texture>("image");
        t->makeTarget(part[2], part[3]);
        return t;
    };
    renderedImage image{sized(images_, part[2], part[3], make), sized(imagesAfter_, part[2], part[3], make), &c};
    const auto& flat = sized(flat_, to.width(), to.height(), [&] { return std::make_unique<drawTarget>(to.width(), to.height(), 1, false); });
    to.copyTo(*flat);
    flat->copyPart(*textureOnCard::of(*image.source).target(), part[0], part[1]);
    const steadyList<component> steady(parts);
    for (std::size_t i = 0; i < steady.size(); ++i) {
        component* k = &steady[i];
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
