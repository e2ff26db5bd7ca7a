#include "platform/graphics/inside/icons.h"
#include "platform/graphics/inside/gpu.h"
#include "platform/graphics/camera.h"
#include "platform/graphics/meshRenderer.h"
#include "platform/scene/installedSystem.h"
#include "platform/scene/layers.h"
#include "platform/scene/loading.h"
#include <bit>

// A thing has its picture taken once, far below the scene and on a layer that no other camera sees there: one kept apart, or it would be dark by night.

static int studioLayer() { return layersApart().bits ? std::countr_zero(layersApart().bits) : 31; }
static constexpr vector3 studio{0, -10000, 0};

/// Only what can be seen of the template, once it is switched on: nobody wakes up for a picture.
static void copyVisible(const sceneObject& original, transform& parent, int layer, bounds& around) {
    const auto o = world().create(original.name, &parent.object());
    o->setLayer(layer);
    o->transform.setLocalPose(original.transform.localPosition(), original.transform.localRotation());
    o->transform.setLocalScale(original.transform.localScale());
    for (const auto& r : original.all<meshRenderer>()) {
        if (!r->isEnabled() || !r->mesh()) continue;
        const auto shown = o->add<meshRenderer>();
        shown->setMesh(r->mesh);
        shown->setMaterials(r->materials);
        shown->setColor(r->color);
        shown->setCastsShadow(false);
        around.halfSize == vector3::zero ? void(around = shown->box()) : around.include(shown->box());
    }
    for (const transform* child : original.transform.children()) if (child->object().isActive()) copyVisible(child->object(), o->transform, layer, around);
}

static void renderIcon(const ref<texture>& picture, const sceneObject& of) {
    const auto set = world().create("studio");
    set->transform.setPosition(studio);
    bounds around{studio, {}};
    const int layer = studioLayer();
    copyVisible(of, set->transform, layer, around);
    const auto eye = world().create("eye", set);
    const auto c = eye->add<camera>();
    c->setEnabled(false);
    c->layers.bits = 1u << layer;
    c->orthographic = true;
    c->clears = camera::clearing::color;
    c->background = {0, 0, 0, 0};
    c->target = picture;
    const float size = std::max(length(around.halfSize), 0.01f);
    eye->transform.setRotation(rotation::fromEuler(22, 215, 0));    // from its front, a little to the side and above
    eye->transform.setPosition(around.center - eye->transform.forward() * (size * 2));
    c->orthographicSize = size * 0.9f;
    c->farthest = size * 4;
    c->drawNow();
    world().destroyNow(set);
}

class iconPainter : public frameSystem {
public:
    std::vector<std::pair<ref<texture>, std::string>> queue;

    void draw() override {
        if (queue.empty() || !hasGlContext()) return;
        for (const auto& [picture, name] : std::exchange(queue, {})) if (const auto of = templateNamed(name); of && picture) renderIcon(picture, *of);
    }
};

void queueIcon(texture& into, const std::string& templateName) {
    constexpr int pixels = 256;
    into.makeTarget(pixels, pixels);
    installedSystem<iconPainter>().queue.emplace_back(&into, templateName);
}
