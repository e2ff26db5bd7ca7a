#include "platform/graphics/inside/batches.h"
#include <algorithm>
#include <cstring>

std::size_t batches::keyHash::operator()(const key& k) const {
    std::size_t h = k.shape.slot;
    for (std::size_t n : {std::size_t(k.look.slot), std::size_t(k.part), std::size_t(k.casts | k.joints << 1 | k.mirrored << 2)}) h = h * 0x9E3779B1u + n;
    return h;
}

int& batches::firstOn(const transform& t) {
    const std::size_t slot = t.id().slot;
    if (slot >= byTransform_.size()) byTransform_.resize(slot + slot / 2 + 64, -1);
    return byTransform_[slot];
}

void batches::enter(meshRenderer& r) {
    int e = static_cast<int>(entries_.size());
    if (emptyEntries_.empty()) entries_.emplace_back();
    else {
        e = emptyEntries_.back();
        emptyEntries_.pop_back();
    }
    r.place_ = e;
    transform& t = r.object().transform;
    int& first = firstOn(t);
    if (first < 0) t.watch(pictureWatch);
    entries_[e].who = &r;
    entries_[e].next = std::exchange(first, e);
    if (dynamic_cast<skinnedRenderer*>(&r)) skinned_.push_back(e);
    changed(r);
}
void batches::leave(meshRenderer& r) {
    const int e = std::exchange(r.place_, -1);
    if (e < 0) return;
    remove(e);
    int* at = &firstOn(r.object().transform);
    while (*at != e) at = &entries_[*at].next;
    *at = entries_[e].next;
    if (firstOn(r.object().transform) < 0) r.object().transform.unwatch(pictureWatch);
    std::erase(skinned_, e);
    entries_[e].who = nullptr;
    emptyEntries_.push_back(e);
}
void batches::changed(meshRenderer& r) {
    if (r.place_ >= 0 && !std::exchange(entries_[r.place_].changed, true)) changed_.push_back(r.place_);
}
void batches::changed(const mesh& m) { changedMeshes_.push_back(m.id()); }

void batches::remove(int e) {
    for (const place& p : entries_[e].parts) {
        batch& b = *batches_[p.batch];
        b.version = ++version_;
        const int last = b.size() - 1;
        if (p.index != last) {
            for (auto* list : {&b.centerX, &b.centerY, &b.centerZ, &b.halfX, &b.halfY, &b.halfZ}) (*list)[p.index] = list->back();
            b.layers[p.index] = b.layers.back();
            b.seen[p.index] = b.seen.back();
            b.objects[p.index] = b.objects.back();
            b.owners[p.index] = b.owners.back();
            for (place& moved : entries_[b.owners[p.index]].parts) if (moved.batch == p.batch && moved.index == last) moved.index = p.index;
        }
        for (auto* list : {&b.centerX, &b.centerY, &b.centerZ, &b.halfX, &b.halfY, &b.halfZ}) list->pop_back();
        b.layers.pop_back();
        b.seen.pop_back();
        b.objects.pop_back();
        b.owners.pop_back();
        if (!b.size()) {
            std::erase_if(byKey_, [&](const auto& k) { return k.second == p.batch; });
            b.shape = {}, b.look = {}, b.onCard = nullptr;
            ++changes_;
            emptyBatches_.push_back(p.batch);
        }
    }
    entries_[e].parts.clear();
}

static bool isMirrored(const transform::worldPose& w) { return dot(cross(w.x, w.y), w.z) < 0; }

void batches::build(int e) {
    remove(e);
    entry& now = entries_[e];
    const meshRenderer& r = *now.who;
    if (!r.mesh()) return;
    const bool joints = !r.mesh()->shape().joints.empty() && dynamic_cast<const skinnedRenderer*>(&r), mirrored = !joints && isMirrored(r.object().transform.world());
    for (int part = 0; part < static_cast<int>(r.mesh()->shape().triangles.size()); ++part) {
        const ref<material> look = r.materialOf(part);
        const auto [known, isNew] = byKey_.try_emplace(key{r.mesh().id, look.id, part, r.castsShadow, joints, mirrored}, -1);
        if (isNew) {
            if (emptyBatches_.empty()) {
                emptyBatches_.push_back(static_cast<int>(batches_.size()));
                batches_.push_back(std::make_unique<batch>());
            }
            known->second = emptyBatches_.back();
            emptyBatches_.pop_back();
            ++changes_;
            batch& b = *batches_[known->second];
            b.shape = r.mesh(), b.look = look, b.part = part;
            b.casts = r.castsShadow, b.joints = joints, b.mirrored = mirrored;
        }
        batch& b = *batches_[known->second];
        now.parts.push_back({known->second, b.size()});
        for (auto* list : {&b.centerX, &b.centerY, &b.centerZ, &b.halfX, &b.halfY, &b.halfZ}) list->push_back(0);
        b.layers.push_back(0);
        b.seen.push_back(0);
        b.objects.push_back({});
        b.owners.push_back(e);
    }
    pose(e);
}

void batches::pose(int e) {
    const entry& now = entries_[e];
    if (now.parts.empty()) return;
    const meshRenderer& r = *now.who;
    const auto& w = r.object().transform.world();
    const bounds box = r.box();
    for (const place& p : now.parts) {
        batch& b = *batches_[p.batch];
        if (!b.joints && b.mirrored != isMirrored(w)) return changed(const_cast<meshRenderer&>(r));
        b.centerX[p.index] = box.center.x, b.centerY[p.index] = box.center.y, b.centerZ[p.index] = box.center.z;
        b.halfX[p.index] = box.halfSize.x, b.halfY[p.index] = box.halfSize.y, b.halfZ[p.index] = box.halfSize.z;
        b.layers[p.index] = 1u << r.object().layer();
        b.version = ++version_;
        object& o = b.objects[p.index];
        if (!b.joints) o.x = {w.x.x, w.y.x, w.z.x, w.position.x}, o.y = {w.x.y, w.y.y, w.z.y, w.position.y}, o.z = {w.x.z, w.y.z, w.z.z, w.position.z};
        o.tint = r.color;
    }
}

/// Where each joint of each skinned mesh leads its vertices, as rows for the shaders.
void batches::poseJoints() {
    joints_.clear();
    ++poses_;
    for (int e : skinned_) {
        auto& r = static_cast<skinnedRenderer&>(*entries_[e].who);
        if (!r.mesh() || entries_[e].parts.empty()) continue;
        const auto& joints = r.mesh()->shape().joints;
        if (r.bones.size() != joints.size()) r.findBones();
        const auto start = static_cast<float>(joints_.size() / 3);
        for (std::size_t i = 0; i < joints.size(); ++i) {
            const auto& w = (r.bones[i] ? *r.bones[i] : r.object().transform).world();
            matrix4 m = matrix4::from(w.x, w.y, w.z, w.position);
            if (r.bones[i]) m = m * joints[i].fromMesh;
            for (int row = 0; row < 3; ++row) joints_.push_back({m.m[row], m.m[4 + row], m.m[8 + row], m.m[12 + row]});
        }
        pose(e);
        for (const place& p : entries_[e].parts) batches_[p.batch]->objects[p.index].x.x = start;
    }
}

void batches::update() {
    for (identity m : changedMeshes_)
        for (int e = 0; e < static_cast<int>(entries_.size()); ++e) {
            if (!entries_[e].who || !(entries_[e].who->mesh().id == m)) continue;
            if (const mesh* now = entries_[e].who->mesh().get(); now && now->shape().triangles.size() == entries_[e].parts.size()) pose(e);
            else changed(*entries_[e].who);
        }
    changedMeshes_.clear();
    for (const auto& t : world().takeMoved(pictureWatch)) if (t) for (int e = firstOn(*t); e >= 0; e = entries_[e].next) if (!entries_[e].changed) pose(e);
    for (std::size_t i = 0; i < changed_.size(); ++i) {
        entry& e = entries_[changed_[i]];
        e.changed = false;
        if (e.who) build(changed_[i]);
    }
    changed_.clear();
    poseJoints();
}

visibleSpace::visibleSpace(const matrix4& c) {
    for (int row = 0; row < 4; ++row) {
        rows_[row] = {c.m[row], c.m[4 + row], c.m[8 + row], c.m[12 + row]};
        reach_[row] = {std::fabs(c.m[row]), std::fabs(c.m[4 + row]), std::fabs(c.m[8 + row]), 0};
    }
}
visibleSpace::part visibleSpace::sees(const bounds& b) const {
    const auto at = [&](int r) { return rows_[r].x * b.center.x + rows_[r].y * b.center.y + rows_[r].z * b.center.z + rows_[r].w; };
    const auto reach = [&](int r) { return reach_[r].x * b.halfSize.x + reach_[r].y * b.halfSize.y + reach_[r].z * b.halfSize.z; };
    const float w = at(3), wide = reach(3);
    bool all = true;
    for (int r = 0; r < 3; ++r) {
        const float out = std::fabs(at(r)), by = reach(r) + wide;
        if (out > w + by) return part::none;
        all = all && out + by <= w;
    }
    return all ? part::all : part::some;
}

#pragma GCC push_options
#pragma GCC optimize("O3")  // so that four objects are tested at a time, or eight
#if defined __x86_64__ && defined __linux__ && !defined __SANITIZE_ADDRESS__
__attribute__((target_clones("avx2", "default")))
#endif
static void testBoxes(const batches::batch& b, const scenery::four* rows, const scenery::four* reach, unsigned layers, unsigned char* __restrict passes) {
    const int count = b.size();
    const float *cx = b.centerX.data(), *cy = b.centerY.data(), *cz = b.centerZ.data(), *hx = b.halfX.data(), *hy = b.halfY.data(), *hz = b.halfZ.data();
    const unsigned* own = b.layers.data();
    const scenery::four r0 = rows[0], r1 = rows[1], r2 = rows[2], r3 = rows[3], s0 = reach[0], s1 = reach[1], s2 = reach[2], s3 = reach[3];
    for (int i = 0; i < count; ++i) {
        const float x = cx[i], y = cy[i], z = cz[i], u = hx[i], v = hy[i], w = hz[i];
        const float most = r3.x * x + r3.y * y + r3.z * z + r3.w + s3.x * u + s3.y * v + s3.z * w;
        const float a = std::fabs(r0.x * x + r0.y * y + r0.z * z + r0.w) - (s0.x * u + s0.y * v + s0.z * w);
        const float b1 = std::fabs(r1.x * x + r1.y * y + r1.z * z + r1.w) - (s1.x * u + s1.y * v + s1.z * w);
        const float c = std::fabs(r2.x * x + r2.y * y + r2.z * z + r2.w) - (s2.x * u + s2.y * v + s2.z * w);
        passes[i] = (a <= most) & (b1 <= most) & (c <= most) & ((own[i] & layers) != 0);
    }
}
static void note(unsigned char* __restrict seen, const unsigned char* __restrict passes, int count) { for (int i = 0; i < count; ++i) seen[i] |= passes[i]; }
#pragma GCC pop_options

static void measure(const batches::batch& b) {
    b.measured = b.version;
    b.anyLayer = 0, b.everyLayer = ~0u;
    for (int i = 0; i < b.size(); ++i) {
        const bounds own{{b.centerX[i], b.centerY[i], b.centerZ[i]}, {b.halfX[i], b.halfY[i], b.halfZ[i]}};
        if (i) b.whole.include(own);
        else b.whole = own;
        b.anyLayer |= b.layers[i], b.everyLayer &= b.layers[i];
    }
}

visibleSpace::part batches::look(const batch& b, const visibleSpace& space, layerMask layers, bool byCamera) const {
    using part = visibleSpace::part;
    visible_.clear();
    if (!b.size()) return part::none;
    if (b.measured != b.version) measure(b);
    const part whole = b.anyLayer & layers.bits ? space.sees(b.whole) : part::none;
    if (whole == part::none) return whole;
    const auto everyone = [&] {
        if (byCamera) std::fill(b.seen.begin(), b.seen.end(), 1);
        return part::all;
    };
    if (whole == part::all && (b.everyLayer & layers.bits)) return everyone();
    passes_.resize(std::max<std::size_t>(passes_.size(), b.size()));
    testBoxes(b, space.rows_, space.reach_, layers.bits, passes_.data());
    if (!std::memchr(passes_.data(), 0, b.owners.size())) return everyone();
    if (byCamera) note(b.seen.data(), passes_.data(), b.size());
    visible_.resize(b.size());
    int* const out = visible_.data();
    int count = 0;
    for (int i = 0, all = b.size(); i < all; ++i) {
        out[count] = i;
        count += passes_[i];
    }
    visible_.resize(count);
    return count ? part::some : part::none;
}
void batches::forgetSeen() { for (const auto& b : batches_) std::fill(b->seen.begin(), b->seen.end(), 0); }
bool batches::isSeen(int e) const {
    for (const place& p : entries_[e].parts) if (batches_[p.batch]->seen[p.index]) return true;
    return false;
}
