#include "platform/graphics/renderer.h"
#include "platform/graphics/meshRenderer.h"
#include "platform/graphics/skinnedRenderer.h"
#include "platform/scene/sceneObject.h"

void renderer::switchedOn() {}
void renderer::switchedOff() {}
void renderer::removedFromScene() {}
void renderer::setMaterials(std::vector<ref<material>> all) { materials.change(std::move(all)); }
void renderer::setMaterial(int slot, ref<material> m) {
    if (slot < 0) return;
    auto all = materials();
    all.resize(std::max<std::size_t>(all.size(), slot + 1));
    all[slot] = m;
    setMaterials(std::move(all));
}
void renderer::setColor(::color c) { color.change(c); }
const std::vector<ref<material>>& renderer::ownMaterials() { return materials; }
ref<material> renderer::ownMaterial(int slot) {
    const auto& all = ownMaterials();
    return slot >= 0 && slot < static_cast<int>(all.size()) ? all[slot] : ref<material>();
}

void meshRenderer::setMesh(ref<::mesh> m) { mesh.change(m); }
ref<mesh> meshRenderer::ownMesh() {
    if (!own_) own_ = asset::make<::mesh>("own mesh of " + object().path());
    if (mesh() != own_) setMesh(own_);
    return own_;
}
void meshRenderer::removedFromScene() {
    renderer::removedFromScene();
    asset::discard(own_);
}

/// A box that was turned, scaled and moved, along the world's axes again.
static bounds placed(const bounds& b, const transform& t) {
    const auto& w = t.world();
    const auto reach = [&](float x, float y, float z) { return std::fabs(x) * b.halfSize.x + std::fabs(y) * b.halfSize.y + std::fabs(z) * b.halfSize.z; };
    return {t.pointToWorld(b.center), {reach(w.x.x, w.y.x, w.z.x), reach(w.x.y, w.y.y, w.z.y), reach(w.x.z, w.y.z, w.z.z)}};
}
bounds meshRenderer::box() const { return mesh() ? placed(mesh()->box(), object().transform) : bounds{object().transform.position(), {}}; }

void skinnedRenderer::findBones() {
    const auto from = skeleton ? skeleton : object().transform.parent() ? object().transform.parent() : ref<transform>(&object().transform);
    bones.clear();
    if (!mesh()) return;
    std::vector<const transform*> open{from.get()};
    std::unordered_map<std::string_view, ref<transform>> byName;
    while (!open.empty()) {
        const transform* t = open.back();
        open.pop_back();
        byName.try_emplace(t->object().name, const_cast<transform*>(t));
        open.insert(open.end(), t->children().begin(), t->children().end());
    }
    for (const auto& j : mesh()->shape().joints) {
        const auto found = byName.find(j.name);
        bones.push_back(found == byName.end() ? ref<transform>() : found->second);
    }
}
bounds skinnedRenderer::box() const { return meshRenderer::box(); }
