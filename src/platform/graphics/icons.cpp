/*
 * Draws pictures of templates into textures, for use as icons. `queueIconRender` only prepares the
 * texture and notes the template's name; the drawing happens in `present`, once there is a GL
 * context. There `renderIcon` builds a bare copy of the template in a studio, fits a camera of its
 * own to the copy's bounds, draws once and destroys it all. Studio position and layer are the same
 * for each icon, so they must be drawn one after the other.
 */
#include "platform/graphics/inside/icons.h"
#include "platform/graphics/inside/gpu.h"
#include "platform/graphics/camera.h"
#include "platform/graphics/meshRenderer.h"
#include "platform/scene/ensureInstalled.h"
#include "platform/scene/layers.h"
#include "platform/scene/loading.h"
#include <bit>

// A thing has its picture taken once, far below the scene and on a layer that
// no other camera sees: one of `layersApart`, lit by night, too.

static int studioLayer() { return layersApart().bits ? std::countr_zero(layersApart().bits) : 31; }

static constexpr vector3 studioPosition{0, -10000, 0};

/// Only what can be seen of the template, once it is switched on: nobody wakes up for a picture.
static void copyVisible(const sceneObject& original, transform& parent, int layer, bounds& totalBounds) {
    const auto o = world().create(original.name, &parent.object());
    o->setLayer(layer);
    o->transform.setLocalPose(original.transform.localPosition(), original.transform.localRotation());
    o->transform.setLocalScale(original.transform.localScale());
    for (const auto& r : original.all<meshRenderer>()) {
        if (!r->isEnabled() || !r->mesh()) continue;
        const auto copy = o->add<meshRenderer>();
        copy->setMesh(r->mesh);
        copy->setMaterials(r->materials);
        copy->setColor(r->color);
        copy->setCastsShadow(false);
        // A half size of zero means that nothing is in the bounds yet. The first box replaces
        // them; including it instead would keep the studio's origin in view.
        totalBounds.halfSize == vector3::zero ? void(totalBounds = copy->box()) : totalBounds.include(copy->box());
    }
    for (const transform* child : original.transform.children())
        if (child->object().isActive()) copyVisible(child->object(), o->transform, layer, totalBounds);
}

static void renderIcon(const ref<texture>& picture, const sceneObject& original) {
    const auto studioRoot = world().create("studio");
    studioRoot->transform.setPosition(studioPosition);
    bounds totalBounds{studioPosition, {}};
    const int layer = studioLayer();
    copyVisible(original, studioRoot->transform, layer, totalBounds);
    const auto eye = world().create("eye", studioRoot);
    const auto c = eye->add<camera>();
    c->setEnabled(false);
    c->layers.bits = 1u << layer;
    c->orthographic = true;
    c->clears = camera::clearing::color;
    c->background = {0, 0, 0, 0};
    c->target = picture;
    // Half the diagonal of the bounds, with a minimum so that an empty template doesn't give a
    // camera of size zero. A half size of (3, 4, 0) gives 5: the eye stands 10 away and sees as
    // far as 20, well behind the thing.
    const float radius = std::max(length(totalBounds.halfSize), 0.01f);
    eye->transform.setRotation(rotation::fromEuler(22, 215, 0));  // from its front, a little to the side and above
    eye->transform.setPosition(totalBounds.center - eye->transform.forward() * (radius * 2));
    c->orthographicSize = radius * 0.9f;
    c->farthest = radius * 4;
    c->drawNow();
    // Must happen at once: the next icon in the queue is set up in the same place on the same
    // layer.
    world().destroyNow(studioRoot);
}

class iconPainter : public frameSystem {
public:
    std::vector<std::pair<ref<texture>, std::string>> queue;

    void present() override {
        if (queue.empty() || !hasGlContext()) return;
        // The queue is emptied before drawing, so what is added meanwhile waits for the next call.
        // A name without a template is dropped, not tried again.
        for (const auto& [picture, name] : std::exchange(queue, {}))
            if (const auto original = templateNamed(name); original && picture) renderIcon(picture, *original);
    }
};

void queueIconRender(texture& into, const std::string& templateName) {
    constexpr int pixels = 256;
    into.makeRenderTarget(pixels, pixels);
    ensureInstalled<iconPainter>().queue.emplace_back(&into, templateName);
}
