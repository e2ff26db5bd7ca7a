#include "platform/graphics/inside/batches.h"
#include "platform/graphics/inside/onCard.h"
#include <cstring>

std::size_t batches::kindHash::operator()(const kind& k) const {
    std::size_t h = k.shape.id.slot;
    for (const int n : {int(k.look.id.slot), k.part, k.casts | k.joints << 1 | k.mirrored << 2,
                        k.on.x, k.on.z, k.on.layer, k.on.crowd, int(k.on.moves)}) h = h * 0x9E3779B1u + static_cast<unsigned>(n);
    return h;
}

int& batches::firstOn(identity t) {
    if (t.slot >= byTransform_.size()) byTransform_.resize(t.slot + t.slot / 2 + 64, -1);
    return byTransform_[t.slot];
}

void batches::enter(meshRenderer& r) {
    if (emptyEntries_.empty()) emptyEntries_.push_back(static_cast<int>(who_.size())), who_.emplace_back(), entries_.emplace_back();
    const int e = emptyEntries_.back();
    emptyEntries_.pop_back();
    r.place_ = e;
    transform& t = r.object().transform;
    int& first = firstOn(t.id());
    if (first < 0) t.watch(pictureWatch);
    who_[e] = &r;
    entries_[e].object = &r.object();
    entries_[e].next = std::exchange(first, e);
    if (auto* skinned = dynamic_cast<skinnedRenderer*>(&r)) skinned_.enter(*skinned);
    changed(r);
}
void batches::leave(meshRenderer& r) {
    const int e = std::exchange(r.place_, -1);
    if (e < 0) return;
    remove(e);
    transform& t = r.object().transform;
    int* at = &firstOn(t.id());
    while (*at != e) at = &entries_[*at].next;
    *at = entries_[e].next;
    if (firstOn(t.id()) < 0) t.unwatch(pictureWatch);
    if (auto* skinned = dynamic_cast<skinnedRenderer*>(&r)) skinned_.leave(*skinned);
    who_[e] = nullptr;
    emptyEntries_.push_back(e);
}
void batches::changed(meshRenderer& r) {
    if (r.place_ < 0) return;
    entries_[r.place_].since |= entry::written;
    buildLater(r.place_);
}
void batches::buildLater(int e) { if (!std::exchange(entries_[e].changed, true)) changed_.push_back(e); }
void batches::changed(const mesh& m) { changedMeshes_.push_back(m.id()); }
void batches::changed(const material& m) { looksChanged_ |= drawnLooks_.contains(m.id().slot); }

void batches::remove(int e) {
    for (const place& p : partsOf(e)) {
        batch& b = *batches_[p.batch];
        b.version = ++version_;
        const int last = b.size() - 1;
        if (b.joined) {
            b.joined->leave(p.index);
            b.boxes.set(p.index, {}, 0);
            b.objects[p.index] = {};          // a thing without size
            b.owners[p.index] = -1;
            restVersion_ += b.rests();
            if (!b.joined->isEmpty()) continue;
            b.resize(0);
        } else {
            if (p.index != last) {
                b.boxes.set(p.index, b.boxes.at(last), b.boxes.layer(last));
                b.objects[p.index] = b.objects.back();
                b.owners[p.index] = b.owners.back();
                for (place& moved : partsOf(b.owners[p.index])) if (moved.batch == p.batch && moved.index == last) moved.index = p.index;
            }
            b.resize(last);
        }
        if (b.size()) continue;
        byKind_.erase(b);
        b.shape = {}, b.look = {}, b.joined = nullptr, b.onCard = nullptr;
        ++changes_;
        emptyBatches_.push_back(p.batch);
    }
    entries_[e].parts = 0;
}

static bool isMirrored(const transform::worldPose& w) { return dot(cross(w.x, w.y), w.z) < 0; }

/// Whatever is sorted or drawn twice stays by itself.
static bool canBeJoined(const ref<material>& look) {
    if (!look || !look->shader()) return false;
    const shaderOnCard& how = shaderOnCard::of(*look->shader());
    return !how.transparent && !how.outlined;
}

/// Many things have copies of their own, to fade or to glow one day, that still look the same.
ref<material> batches::commonLook(const material& look) {
    for (const auto& known : commonLooks_) if (known->looksLike(look)) return known;
    commonLooks_.push_back(asset::make<material>(look.file()));
    commonLooks_.back()->copyFrom(look);
    return commonLooks_.back();
}

void batches::sceneIsNew() {
    joinDue_ = 0;
    std::erase_if(commonLooks_, [&](const ref<material>& look) {
        if (std::ranges::any_of(batches_, [&](const auto& b) { return b->look == look; })) return false;     // of what survives
        asset::discard(look);
        return true;
    });
}

int batches::batchFor(int entry, int part, const ref<material>& look) {
    constexpr float pieceOfGround = 40;
    const auto& e = entries_[entry];
    const meshRenderer& r = *who_[entry];
    kind k{r.mesh, look, part, r.castsShadow, e.hasJoints, !e.hasJoints && isMirrored(r.object().transform.world())};
    const bool joins = e.in != entry::company::none && canBeJoined(look);
    if (joins) {
        const bool moves = e.in == entry::company::moving;
        const vector3 middle = moves ? vector3() : r.box().center / pieceOfGround;
        k.shape = {}, k.part = 0;
        k.look = commonLook(*look);
        k.on = {toInt(std::floor(middle.x)), toInt(std::floor(middle.z)), r.object().layer(), 0, moves};
    }
    for (;; ++k.on.crowd) {
        const auto [known, isNew] = byKind_.try_emplace(k, -1);
        if (!isNew) {
            if (joins && !batches_[known->second]->joined->hasRoomFor(r.mesh(), part)) continue;
            return known->second;
        }
        if (emptyBatches_.empty()) {
            emptyBatches_.push_back(static_cast<int>(batches_.size()));
            batches_.push_back(std::make_unique<batch>());
        }
        known->second = emptyBatches_.back();
        emptyBatches_.pop_back();
        ++changes_;
        batch& b = *batches_[known->second];
        static_cast<kind&>(b) = k;
        if (joins) b.joined = std::make_unique<joinedMesh>();
        return known->second;
    }
}

void batches::build(int e) {
    remove(e);
    entry& now = entries_[e];
    const meshRenderer& r = *who_[e];
    if (!r.mesh()) return;
    now.shape = r.mesh()->box();
    now.hasJoints = !r.mesh()->shape().joints.empty() && dynamic_cast<const skinnedRenderer*>(&r);
    const int parts = static_cast<int>(r.mesh()->shape().triangles.size());
    if (parts > now.room) now.first = static_cast<int>(places_.size()), now.room = parts, places_.resize(places_.size() + parts);
    for (int part = 0; part < parts; ++part) {
        const ref<material> look = r.materialOf(part);
        const int itsBatch = batchFor(e, part, look);
        batch& b = *batches_[itsBatch];
        drawnLooks_.insert(look.id.slot);
        const int index = b.joined ? b.joined->enter(r.mesh(), part, look) : b.size();
        restVersion_ += b.rests();
        if (index == b.size()) b.resize(index + 1);
        b.owners[index] = e;
        b.objects[index].tint = r.color;
        places_[now.first + now.parts++] = {itsBatch, index};
    }
    pose(e);
}

void batches::pose(int e) {
    entry& now = entries_[e];
    if (!now.parts) return;
    const place& first = places_[now.first];
    const auto& w = now.object->transform.world();
    const bounds box = now.hasJoints ? who_[e]->box() : placed(now.shape, now.object->transform);
    const unsigned layer = 1u << now.object->layer();
    object here{{}, {}, {}, batches_[first.batch]->objects[first.index].tint};
    if (!now.hasJoints) here.x = {w.x.x, w.y.x, w.z.x, w.position.x}, here.y = {w.x.y, w.y.y, w.z.y, w.position.y}, here.z = {w.x.z, w.y.z, w.z.z, w.position.z};

    if (const batch& b = *batches_[first.batch]; b.boxes.layer(first.index)) {    // it was here before
        const bounds last = b.boxes.at(first.index);
        const bool isSame = !now.hasJoints && b.boxes.layer(first.index) == layer && !std::memcmp(&b.objects[first.index], &here, sizeof here) && !std::memcmp(&last, &box, sizeof box);
        if (isSame) return;
        now.since |= entry::moved;
        const bool isOfAnotherLayer = b.joined && b.on.layer != now.object->layer(), isTurnedOver = !b.joints && b.mirrored != isMirrored(w);
        if (now.in == entry::company::resting || isOfAnotherLayer || isTurnedOver) return buildLater(e);
    }
    for (const place& p : partsOf(e)) {
        batch& b = *batches_[p.batch];
        b.boxes.set(p.index, box, layer);
        b.objects[p.index] = here;
        b.version = ++version_;
    }
}

/// Once a second, so that joined meshes are not made anew all the time; sooner what moves from the beginning of a scene.
void batches::join() {
    using company = entry::company;
    if (gameTime().realTime < joinDue_ || !cardIsThere()) return;
    const bool isNewScene = !joinDue_;
    joinDue_ = gameTime().realTime + (isNewScene ? 0.2 : 1);
    for (int i = 0; i < static_cast<int>(entries_.size()); ++i) {
        entry& e = entries_[i];
        const unsigned since = std::exchange(e.since, 0);
        if (e.hasJoints || !e.parts || (since & entry::written && !isNewScene)) continue;
        const company best = since & entry::moved && !isNewScene ? company::moving : company::resting;
        if (std::exchange(e.in, best) != best) build(i);
    }
    if (isNewScene) for (const auto& b : batches_) if (b->joined) b->joined->onCard();     // or the first look around would be felt as a hitch
}
void batches::wakeChangedLooks() {
    if (!looksChanged_) return;
    const auto hasChanged = [this](const ref<material>& look) { return look && look->lastChange() > looks_; };
    for (const auto& b : batches_) {
        if (!(b->joined ? std::ranges::any_of(b->joined->looks(), hasChanged) : hasChanged(b->look))) continue;
        for (int i = 0; i < b->size(); ++i) {
            if (b->owners[i] < 0 || (b->joined && !hasChanged(b->joined->things()[i].look))) continue;
            entry& e = entries_[b->owners[i]];
            e.since |= entry::written;
            if (e.in != entry::company::none) buildLater(b->owners[i]);
        }
    }
}

/// Where each joint of each skinned mesh leads its vertices, as rows for the shaders.
void batches::poseJoints() {
    joints_.clear();
    ++poses_;
    for (skinnedRenderer& r : skinned_) {
        const int e = r.place_;
        if (!r.mesh() || !entries_[e].parts || !entries_[e].hasJoints) continue;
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
        for (const place& p : partsOf(e)) batches_[p.batch]->objects[p.index].x.x = start;
    }
    joints_.resize((joints_.size() / jointsInRow + 1) * jointsInRow);
}

void batches::update(layerMask seen) {
    for (identity m : changedMeshes_)
        for (int e = 0; e < static_cast<int>(entries_.size()); ++e) {
            entry& its = entries_[e];
            if (!who_[e] || !(who_[e]->mesh().id == m)) continue;
            const mesh* now = who_[e]->mesh().get();
            const bool staysInPlace = its.in == entry::company::none && now && static_cast<int>(now->shape().triangles.size()) == its.parts;
            if (!staysInPlace) {
                changed(*who_[e]);
                continue;
            }
            its.since |= entry::written;
            its.shape = now->box();
            for (const place& p : partsOf(e)) batches_[p.batch]->version = ++version_;     // its shadow is another one, even in the same box
            pose(e);
        }
    changedMeshes_.clear();
    for (const auto& t : world().takeMoved(pictureWatch)) if (t) for (int e = firstOn(t.id); e >= 0; e = entries_[e].next) if (!entries_[e].changed && !entries_[e].hasJoints) pose(e);
    wakeChangedLooks();
    for (std::size_t i = 0; i < changed_.size(); ++i) {
        entry& e = entries_[changed_[i]];
        e.changed = false;
        e.in = entry::company::none;
        if (who_[changed_[i]]) build(changed_[i]);
    }
    changed_.clear();
    join();
    looks_ = material::changes(), looksChanged_ = false;     // those loaded meanwhile are new, not changed
    for (const skinnedRenderer& r : skinned_) if (seen.has(r.object().layer())) return poseJoints();
}

visibleSpace::visibleSpace(const matrix4& c) {
    for (int row = 0; row < 4; ++row) {
        rows_[row] = {c.m[row], c.m[4 + row], c.m[8 + row], c.m[12 + row]};
        reach_[row] = {std::fabs(c.m[row]), std::fabs(c.m[4 + row]), std::fabs(c.m[8 + row]), 0};
    }
}
/// In clip space |x|, |y|, |z| <= w is inside; half a box's size h adds |row|·h to either side.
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

#if defined __x86_64__ && defined __linux__ && !defined __SANITIZE_ADDRESS__
__attribute__((target_clones("avx2", "default")))
#endif
static int testBoxes(std::span<const boxList::eight> boxes, const scenery::four* rows, const scenery::four* reach, unsigned layers, int* passes) {
    boxList::bits count{};
    const scenery::four r0 = rows[0], r1 = rows[1], r2 = rows[2], r3 = rows[3], s0 = reach[0], s1 = reach[1], s2 = reach[2], s3 = reach[3];
    for (const boxList::eight& b : boxes) {
        const boxList::floats x = b.x, y = b.y, z = b.z, u = b.halfX, v = b.halfY, w = b.halfZ;
        const boxList::floats most = r3.x * x + r3.y * y + r3.z * z + r3.w + s3.x * u + s3.y * v + s3.z * w;
        const boxList::floats a0 = r0.x * x + r0.y * y + r0.z * z + r0.w, a1 = r1.x * x + r1.y * y + r1.z * z + r1.w, a2 = r2.x * x + r2.y * y + r2.z * z + r2.w;
        const boxList::floats by0 = most + (s0.x * u + s0.y * v + s0.z * w), by1 = most + (s1.x * u + s1.y * v + s1.z * w), by2 = most + (s2.x * u + s2.y * v + s2.z * w);
        const auto seen = (a0 <= by0) & (-a0 <= by0) & (a1 <= by1) & (-a1 <= by1) & (a2 <= by2) & (-a2 <= by2) & ((b.layers & layers) != 0);
        const auto each = (boxList::bits)seen & 1;
        std::memcpy(passes, &each, sizeof each);
        passes += 8;
        count += each;
    }
    int sum = 0;
    for (int i = 0; i < 8; ++i) sum += static_cast<int>(count[i]);
    return sum;
}

static void measure(const batches::batch& b) {
    b.measured = b.version;
    b.anyLayer = 0, b.everyLayer = ~0u;
    vector3 low = vector3::one * INFINITY, high = -low;
    for (int i = 0; i < b.size(); ++i) {
        if (!b.boxes.layer(i)) continue;
        const bounds own = b.boxes.at(i);
        const vector3 l = own.low(), h = own.high();
        low = {std::min(low.x, l.x), std::min(low.y, l.y), std::min(low.z, l.z)};
        high = {std::max(high.x, h.x), std::max(high.y, h.y), std::max(high.z, h.z)};
        b.anyLayer |= b.boxes.layer(i), b.everyLayer &= b.boxes.layer(i);
    }
    if (b.anyLayer) b.whole = bounds::between(low, high);
}

visibleSpace::part batches::look(const batch& b) {
    using part = visibleSpace::part;
    const auto& [space, layers, by] = views_.back();
    visible_.clear();
    if (b.measured != b.version) measure(b);
    const part whole = b.anyLayer & layers.bits ? space.sees(b.whole) : part::none;
    if (whole == part::none || (whole == part::all && (b.everyLayer & layers.bits))) return whole;
    passes_.resize(std::max(passes_.size(), b.boxes.all.size() * 8));
    const auto test = [&](std::span<const boxList::eight> boxes) { return testBoxes(boxes, space.rows_, space.reach_, layers.bits, passes_.data()); };
    if (b.joined) return std::ranges::any_of(b.boxes.all, [&](const boxList::eight& some) { return test({&some, 1}); }) ? part::some : part::none;
    const int count = test(b.boxes.all);
    if (count == b.size()) return part::all;
    if (!count) return part::none;
    visible_.resize(b.size());
    int* to = visible_.data();
    for (int i = 0, all = b.size(); i < all; ++i) {
        *to = i;
        to += passes_[i];
    }
    visible_.resize(count);
    return part::some;
}
bool batches::isSeen(int e, int by) const {
    if (!entries_[e].parts) return false;
    const place p = places_[entries_[e].first];
    const batch& b = *batches_[p.batch];
    return std::ranges::any_of(views_, [&](const view& v) {
        int passes[8];
        return v.by & by && (b.casts || v.by == byCamera) && testBoxes({&b.boxes.all[p.index / 8], 1}, v.space.rows_, v.space.reach_, v.layers.bits, passes) && passes[p.index % 8];
    });
}
