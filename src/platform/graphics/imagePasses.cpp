/*
 * Lets a camera's components rework its finished picture, one after another. `runImagePasses`
 * copies the viewport out of the frame buffer into the first of two textures; each callback reads
 * the source and may draw to the destination through `drawImage`, and the two swap after each that
 * did. The last source is drawn back into the viewport. `currentPass` is the link between them, by
 * which `drawImage` tells the running pass that its destination was written.
 */
#include "platform/graphics/inside/gpuResources.h"
#include "platform/graphics/renderedImage.h"
#include "platform/scene/listSnapshot.h"

/// What the camera saw, and room for what becomes of it.
class pingPongTargets {
public:
    pingPongTargets(int width, int height) {
        for (const auto& t : {source, destination}) t->makeRenderTarget(width, height);
    }

    ~pingPongTargets() { asset::discard(source), asset::discard(destination); }

    int width() const { return source->width(); }

    int height() const { return source->height(); }

    const ref<texture> source = asset::make<texture>("image"), destination = asset::make<texture>("image");
};

/// One component's `imageDrawn`; within it others may draw, with passes of their own.
struct imagePass {
    ref<texture> destination;
    bool written = false;
};

// Null outside of callbacks, where `drawImage` just draws.
static imagePass* currentPass = nullptr;

void renderSystem::runImagePasses(camera& c, renderTarget& frameBuffer, const int viewport[4]) {
    struct receiver {
        static bool matches(const component* candidate) {
            return candidate->isEnabled() && !candidate->isRemoved() && candidate->type().overridesCallback(callbackKind::imageDrawn);
        }
    };

    const auto& components = c.object().components();
    // Without a receiver nothing is copied and no target is taken from the pools.
    if (std::none_of(components.begin(), components.end(), receiver::matches)) return;
    // The scissor test would also cut copies and fullscreen draws into the other targets; it is
    // switched on again at the end.
    glDisable(GL_SCISSOR_TEST);
    const auto pair =
            acquire(pingPongPool_, viewport[2], viewport[3], [&] { return std::make_shared<pingPongTargets>(viewport[2], viewport[3]); });
    renderedImage image{pair->source, pair->destination, &c};
    const auto resolved = acquire(resolvedTargetPool_, frameBuffer.width(), frameBuffer.height(),
            [&] { return std::make_shared<renderTarget>(frameBuffer.width(), frameBuffer.height(), 1, false); });
    frameBuffer.copyTo(*resolved);
    resolved->copyTo(*gpuTexture::of(*image.source).target(), viewport[0], viewport[1]);
    // Callbacks may add or remove components, so the loop runs over a snapshot, and each one is
    // asked again whether it still matches.
    const listSnapshot<component> snapshot(components);
    for (std::size_t i = 0; i < snapshot.size(); ++i) {
        component* candidate = &snapshot[i];
        if (!receiver::matches(candidate)) continue;
        imagePass pass{image.destination};
        // The outer pass is kept because a callback may make another camera draw, which runs
        // passes of its own.
        imagePass* const outer = std::exchange(currentPass, &pass);
        callBack(*candidate, callbackKind::imageDrawn, &image);
        currentPass = outer;
        // A callback that drew nothing into the destination leaves the source for the next. With
        // textures A and B and three receivers of which the second doesn't draw, the third reads
        // B, writes A, and A is shown.
        if (pass.written) std::swap(image.source, image.destination);
    }
    // The passes have bound targets of their own, so frame buffer and viewport are set again
    // before the result is drawn.
    frameBuffer.bind();
    glViewport(viewport[0], viewport[1], viewport[2], viewport[3]);
    drawFullscreen({}, image.source);
    glEnable(GL_SCISSOR_TEST);
}

void drawImage(ref<texture> source, ref<texture> destination, ref<material> customMaterial) {
    // Drawing to some other texture doesn't count, so a callback can fill textures of its own
    // first without causing a swap.
    if (currentPass && destination && destination == currentPass->destination) currentPass->written = true;
    if (!hasGlContext() || !destination || !destination->isTarget()) return;
    gpuTexture::of(*destination).target()->bind();
    glDisable(GL_BLEND);
    glDisable(GL_DEPTH_TEST);
    drawFullscreen(customMaterial, source);
}
