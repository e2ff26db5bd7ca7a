#include "platform/graphics/inside/picture.h"

void renderer::switchedOn() { picture().sprites.enter(*this); }
void renderer::switchedOff() { picture().sprites.leave(*this); }
void renderer::removedFromScene() { if (!own_.empty()) picture().keepForAWhile(std::move(own_)); }
void renderer::copied(const component& original) {
    auto all = materials();
    for (auto& m : all) if (m && contains(static_cast<const renderer&>(original).own_, m)) m = ownCopy(m);
    materials.change(std::move(all));
}

void renderer::setMaterials(std::vector<ref<material>> all) {
    materials.change(std::move(all));
    changed();
}
void renderer::setMaterial(int slot, ref<material> m) {
    if (slot < 0 || slot > 255) return;
    auto all = materials();
    all.resize(std::max<std::size_t>(all.size(), slot + 1));
    all[slot] = m;
    setMaterials(std::move(all));
}
void renderer::setColor(::color c) {
    color.change(c);
    changed();
}
void renderer::setCastsShadow(bool on) {
    castsShadow.change(on);
    changed();
}
ref<material> renderer::materialOf(int part) const {
    const auto& all = materials();
    part = std::max(part, 0);
    return part < static_cast<int>(all.size()) && all[part] ? all[part] : usualMaterial(part);
}
ref<material> renderer::ownCopy(const ref<material>& shared) {
    own_.push_back(asset::make<material>(shared ? shared->file() : ""));
    if (shared) own_.back()->copyFrom(*shared);
    return own_.back();
}
const std::vector<ref<material>>& renderer::ownMaterials() {
    const auto& all = materials();
    const auto isOwn = [&](const ref<material>& m) { return m && contains(own_, m); };
    if (static_cast<int>(all.size()) >= partCount() && std::all_of(all.begin(), all.end(), isOwn)) return all;
    std::vector<ref<material>> copies;
    for (int i = 0; i < std::max(partCount(), static_cast<int>(all.size())); ++i) {
        const ref<material> shared = materialOf(i);
        copies.push_back(isOwn(shared) ? shared : ownCopy(shared));
    }
    setMaterials(std::move(copies));
    return materials;
}
ref<material> renderer::ownMaterial(int slot) {
    const auto& all = ownMaterials();
    return slot >= 0 && slot < static_cast<int>(all.size()) ? all[slot] : ref<material>();
}
bool renderer::isVisible() const { return place_ >= 0 ? picture().meshes.isSeen(place_, batches::byCamera) : seenIn_ && seenIn_ + 1 >= gameTime().frame; }
bool renderer::isDrawn() const { return place_ >= 0 ? picture().meshes.isSeen(place_, batches::byCamera | batches::bySun) : isVisible(); }

void meshRenderer::setMesh(ref<::mesh> m) {
    mesh.change(m);
    changed();
}
ref<mesh> meshRenderer::ownMesh() {
    if (!own_) own_ = asset::make<::mesh>("own mesh of " + object().path());
    if (mesh() != own_) setMesh(own_);
    return own_;
}
void meshRenderer::copied(const component& original) {
    renderer::copied(original);
    const ref<::mesh> its = static_cast<const meshRenderer&>(original).own_;
    if (its && mesh() == its) ownMesh()->setShape(its->shape());
}
void meshRenderer::changed() { picture().meshes.changed(*this); }
void meshRenderer::switchedOn() { picture().meshes.enter(*this); }
void meshRenderer::switchedOff() { picture().meshes.leave(*this); }
void meshRenderer::removedFromScene() {
    renderer::removedFromScene();
    asset::discard(own_);
}
int meshRenderer::partCount() const { return mesh() ? std::max(static_cast<int>(mesh()->shape().triangles.size()), 1) : 1; }
ref<material> meshRenderer::usualMaterial(int part) const {
    static const ref<material> level = assetNamed<material>("level");
    if (mesh() && part < static_cast<int>(mesh()->materials().size()) && mesh()->materials()[part]) return mesh()->materials()[part];
    return level;
}

bounds placed(const bounds& b, const transform& t) {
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
bounds skinnedRenderer::box() const {
    std::optional<bounds> all;
    for (const auto& b : bones) {
        if (!b) continue;
        if (all) all->include(b->position());
        else all = bounds{b->position(), {}};
    }
    if (!all) return meshRenderer::box();
    all->halfSize += vector3::one * mesh()->jointReach() * std::max({1.f, std::fabs(object().transform.worldScale().x)});
    return *all;
}
