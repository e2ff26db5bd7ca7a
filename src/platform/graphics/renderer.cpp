/*
 * Holds what renderers share and what mesh and skinned ones add. Renderers without a mesh register
 * in a list of the render system, while mesh renderers override the switching and live in its
 * batches. The public setters change a setting and then call onChanged(), by which a mesh renderer
 * has its batch entry renewed. Materials and meshes are shared until a renderer asks for its own;
 * it then keeps track of those copies, remakes them when it is copied itself and gives them up
 * when it leaves the scene.
 */
#include "platform/graphics/inside/renderSystem.h"

void renderer::switchedOn() { rendering().meshlessRenderers.add(*this); }

void renderer::switchedOff() { rendering().meshlessRenderers.remove(*this); }

void renderer::removedFromScene() {
    if (!ownMaterials_.empty()) rendering().retireMaterials(std::move(ownMaterials_));
}

// The copied setting still points at the original's own materials, and writing to them would
// change both renderers. Those are copied again; shared ones stay shared.
void renderer::copiedFrom(const component& original) {
    auto all = materials();
    for (auto& m : all)
        if (m && contains(static_cast<const renderer&>(original).ownMaterials_, m)) m = makeOwnCopy(m);
    materials.change(std::move(all));
}

void renderer::setMaterials(std::vector<ref<material>> all) {
    materials.change(std::move(all));
    onChanged();
}

void renderer::setMaterial(int part, ref<material> m) {
    if (part < 0 || part > 255) return;
    auto all = materials();
    // Parts skipped over get empty entries, which materialOf fills with defaults: setting part 3
    // of an empty list makes 4 entries, 3 of them empty.
    all.resize(std::max<std::size_t>(all.size(), part + 1));
    all[part] = m;
    setMaterials(std::move(all));
}

void renderer::setColor(::color c) {
    color.change(c);
    onChanged();
}

void renderer::setCastsShadow(bool on) {
    castsShadow.change(on);
    onChanged();
}

ref<material> renderer::materialOf(int part) const {
    const auto& all = materials();
    part = std::max(part, 0);
    return part < static_cast<int>(all.size()) && all[part] ? all[part] : defaultMaterial(part);
}

// The copy is noted in ownMaterials_, by which it is later recognised as own and finally retired.
// An empty original gives a fresh material.
ref<material> renderer::makeOwnCopy(const ref<material>& original) {
    ownMaterials_.push_back(asset::make<material>(original ? original->file() : ""));
    if (original) ownMaterials_.back()->copyFrom(*original);
    return ownMaterials_.back();
}

const std::vector<ref<material>>& renderer::useOwnMaterials() {
    const auto& all = materials();
    const auto isOwn = [&](const ref<material>& m) { return m && contains(ownMaterials_, m); };
    // Nothing is copied if the list covers all parts and each entry is already own. Otherwise only
    // the missing ones are made: with 3 parts and one own material, the first is kept and two
    // defaults are copied.
    if (static_cast<int>(all.size()) >= partCount() && std::all_of(all.begin(), all.end(), isOwn)) return all;
    std::vector<ref<material>> copies;
    for (int i = 0; i < std::max(partCount(), static_cast<int>(all.size())); ++i) {
        const ref<material> current = materialOf(i);
        copies.push_back(isOwn(current) ? current : makeOwnCopy(current));
    }
    setMaterials(std::move(copies));
    return materials;
}

ref<material> renderer::useOwnMaterial(int part) {
    const auto& all = useOwnMaterials();
    return part >= 0 && part < static_cast<int>(all.size()) ? all[part] : ref<material>();
}

bool renderer::isVisible() const {
    // Without a batch entry the last seen frame decides, where 0 means never. Seen in frame 9, it
    // counts as visible in 9 and 10 but not in 11.
    return batchEntry_ >= 0 ? rendering().sceneBatches.isSeen(batchEntry_, batches::byCamera)
                            : lastSeenFrame_ && lastSeenFrame_ + 1 >= gameTime().frame;
}

bool renderer::isDrawn() const {
    return batchEntry_ >= 0 ? rendering().sceneBatches.isSeen(batchEntry_, batches::byCamera | batches::bySun) : isVisible();
}

void meshRenderer::setMesh(ref<::mesh> m) {
    mesh.change(m);
    onChanged();
}

// The own mesh begins as a new one, without the shape of the mesh it replaces.
ref<mesh> meshRenderer::useOwnMesh() {
    if (!ownMesh_) ownMesh_ = asset::make<::mesh>("own mesh of " + object().path());
    if (mesh() != ownMesh_) setMesh(ownMesh_);
    return ownMesh_;
}

void meshRenderer::copiedFrom(const component& original) {
    renderer::copiedFrom(original);
    const ref<::mesh> originalMesh = static_cast<const meshRenderer&>(original).ownMesh_;
    // As with the materials, the copy must not write into the original's mesh. The shape is taken
    // over only if the original was showing its own mesh.
    if (originalMesh && mesh() == originalMesh) useOwnMesh()->setShape(originalMesh->shape());
}

void meshRenderer::onChanged() { rendering().sceneBatches.invalidate(*this); }

// Does not call the base version, which would also enter it among the meshless renderers.
void meshRenderer::switchedOn() { rendering().sceneBatches.add(*this); }

void meshRenderer::switchedOff() { rendering().sceneBatches.remove(*this); }

void meshRenderer::removedFromScene() {
    renderer::removedFromScene();
    // The mesh goes at once, while the materials handed over above stay for a while.
    asset::discard(ownMesh_);
}

// At least 1, so that a mesh without submeshes still has a part to draw.
int meshRenderer::partCount() const { return mesh() ? std::max(static_cast<int>(mesh()->shape().submeshIndices.size()), 1) : 1; }

ref<material> meshRenderer::defaultMaterial(int part) const {
    static const ref<material> levelMaterial = assetNamed<material>("level");
    if (mesh() && part < static_cast<int>(mesh()->materials().size()) && mesh()->materials()[part]) return mesh()->materials()[part];
    return levelMaterial;
}

// The upright box around the turned one: along each world axis the three half sizes add up,
// weighted by the absolute share of their axis. Half sizes (2, 1, 1) turned 45 degrees about y
// reach 0.71 * 2 + 0.71 * 1, about 2.12, along x.
bounds worldBounds(const bounds& b, const transform& t) {
    const auto& w = t.pose();
    const auto extentAlong = [&](float x, float y, float z) {
        return std::fabs(x) * b.halfSize.x + std::fabs(y) * b.halfSize.y + std::fabs(z) * b.halfSize.z;
    };
    return {t.pointToWorld(b.center),
            {extentAlong(w.xAxis.x, w.yAxis.x, w.zAxis.x), extentAlong(w.xAxis.y, w.yAxis.y, w.zAxis.y),
                    extentAlong(w.xAxis.z, w.yAxis.z, w.zAxis.z)}};
}

bounds meshRenderer::box() const {
    return mesh() ? worldBounds(mesh()->box(), object().transform) : bounds{object().transform.position(), {}};
}

void skinnedRenderer::findBones() {
    const auto searchRoot = skeleton      ? skeleton
            : object().transform.parent() ? object().transform.parent()
                                          : ref<transform>(&object().transform);
    // Cleared before the mesh is checked, so no bones of a former mesh remain.
    bones.clear();
    if (!mesh()) return;
    std::vector<const transform*> toVisit{searchRoot.get()};
    std::unordered_map<std::string_view, ref<transform>> byName;
    while (!toVisit.empty()) {
        const transform* t = toVisit.back();
        toVisit.pop_back();
        // try_emplace keeps the first transform met under a name; later ones with the same name
        // are ignored.
        byName.try_emplace(t->object().name, const_cast<transform*>(t));
        toVisit.insert(toVisit.end(), t->children().begin(), t->children().end());
    }
    for (const auto& j : mesh()->shape().joints) {
        const auto found = byName.find(j.name);
        // A joint without a matching transform gets an empty entry, so that bones and joints keep
        // the same indices.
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
    // Bones are only points, so the box grows by the reach of the mesh around its joints. Scale
    // enlarges that margin but never shrinks it: radius 0.3 gives 0.6 at scale 2 and still 0.3 at
    // scale 0.5.
    all->halfSize += vector3::one * mesh()->jointRadius() * std::max({1.f, std::fabs(object().transform.worldScale().x)});
    return *all;
}
