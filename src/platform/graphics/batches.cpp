#include "platform/graphics/inside/batches.h"
#include "platform/graphics/inside/gpuAssets.h"
#include <cstring>

std::size_t batches::batchKeyHash::operator()(const batchKey& k) const {
    std::size_t h = k.batchMesh.id.slot;
    for (const int n : {int(k.batchMaterial.id.slot), k.part, k.castsShadow | k.isSkinned << 1 | k.mirrored << 2, k.batchCell.x,
                 k.batchCell.z, k.batchCell.layer, k.batchCell.meshIndex, int(k.batchCell.isDynamic)})
        h = h * 0x9E3779B1u + static_cast<unsigned>(n);
    return h;
}

int& batches::firstEntryOn(handle transform) {
    if (transform.slot >= firstEntryByTransform_.size()) firstEntryByTransform_.resize(transform.slot + transform.slot / 2 + 64, -1);
    return firstEntryByTransform_[transform.slot];
}

void batches::add(meshRenderer& r) {
    if (emptyEntries_.empty())
        emptyEntries_.push_back(static_cast<int>(renderers_.size())), renderers_.emplace_back(), entries_.emplace_back();
    const int e = emptyEntries_.back();
    emptyEntries_.pop_back();
    r.batchEntry_ = e;
    transform& t = r.object().transform;
    int& first = firstEntryOn(t.id());
    if (first < 0) t.addWatcher(renderWatcherIndex);
    renderers_[e] = &r;
    entries_[e].object = &r.object();
    entries_[e].nextOnObject = std::exchange(first, e);
    if (auto* skinned = dynamic_cast<skinnedRenderer*>(&r)) skinned_.add(*skinned);
    invalidate(r);
}

void batches::remove(meshRenderer& r) {
    const int e = std::exchange(r.batchEntry_, -1);
    if (e < 0) return;
    expects(renderers_[e] == &r, "what is drawn has its entry for itself");
    removeFromBatches(e);
    transform& t = r.object().transform;
    int* link = &firstEntryOn(t.id());
    while (*link != e) link = &entries_[*link].nextOnObject;
    *link = entries_[e].nextOnObject;
    if (firstEntryOn(t.id()) < 0) t.removeWatcher(renderWatcherIndex);
    if (auto* skinned = dynamic_cast<skinnedRenderer*>(&r)) skinned_.remove(*skinned);
    renderers_[e] = nullptr;
    emptyEntries_.push_back(e);
}

void batches::invalidate(meshRenderer& r) {
    if (r.batchEntry_ < 0) return;
    entries_[r.batchEntry_].recentChanges |= entry::edited;
    queueRebatch(r.batchEntry_);
}

void batches::queueRebatch(int entryIndex) {
    if (!std::exchange(entries_[entryIndex].isQueued, true)) rebatchQueue_.push_back(entryIndex);
}

void batches::invalidate(const mesh& m) { changedMeshes_.push_back(m.id()); }

void batches::invalidate(const material& m) { materialsChanged_ |= drawnMaterialSlots_.contains(m.id().slot); }

void batches::removeFromBatches(int entryIndex) {
    for (const batchSlot& p : slotsOf(entryIndex)) {
        batch& b = *batches_[p.batch];
        b.version = ++version_;
        const int last = b.size() - 1;
        if (b.joinedMesh) {
            b.joinedMesh->remove(p.index);
            b.boxes.set(p.index, {}, 0);
            b.instances[p.index] = {};  // a thing without size
            b.entryIndices[p.index] = -1;
            staticVersion_ += b.isStatic();
            if (!b.joinedMesh->isEmpty()) continue;
            b.resize(0);
        } else {
            if (p.index != last) {
                b.boxes.set(p.index, b.boxes.at(last), b.boxes.layerBit(last));
                b.instances[p.index] = b.instances.back();
                b.entryIndices[p.index] = b.entryIndices.back();
                for (batchSlot& moved : slotsOf(b.entryIndices[p.index]))
                    if (moved.batch == p.batch && moved.index == last) moved.index = p.index;
            }
            b.resize(last);
        }
        if (b.size()) continue;
        batchByKey_.erase(b);
        b.batchMesh = {}, b.batchMaterial = {}, b.joinedMesh = nullptr, b.gpuCopy = nullptr;
        ++batchListVersion_;
        emptyBatches_.push_back(p.batch);
    }
    entries_[entryIndex].slotCount = 0;
}

static bool isMirrored(const transform::worldPose& w) { return dot(cross(w.xAxis, w.yAxis), w.zAxis) < 0; }

/// Whatever is sorted or drawn twice stays by itself.
static bool canBeJoined(const ref<material>& mat) {
    if (!mat || !mat->shader()) return false;
    const gpuShader& compiled = gpuShader::of(*mat->shader());
    return !compiled.transparent && !compiled.outlined;
}

/// Many things have copies of their own, to fade or to glow one day, that still look the same.
ref<material> batches::findOrAddCommonMaterial(const material& mat) {
    for (const auto& known : commonMaterials_)
        if (known->looksLike(mat)) return known;
    commonMaterials_.push_back(asset::make<material>(mat.file()));
    commonMaterials_.back()->copyFrom(mat);
    return commonMaterials_.back();
}

void batches::onNewScene() {
    nextJoinTime_ = 0;
    std::erase_if(commonMaterials_, [&](const ref<material>& mat) {
        if (std::ranges::any_of(batches_, [&](const auto& b) { return b->batchMaterial == mat; })) return false;  // still in use
        asset::discard(mat);
        return true;
    });
}

int batches::findOrAddBatch(int entryIndex, int part, const ref<material>& mat) {
    constexpr float cellSize = 40;
    const auto& current = entries_[entryIndex];
    const meshRenderer& r = *renderers_[entryIndex];
    batchKey k{r.mesh, mat, part, r.castsShadow, current.isSkinned, !current.isSkinned && isMirrored(r.object().transform.pose())};
    const bool isJoined = current.joinedAs != entry::joinKind::none && canBeJoined(mat);
    if (isJoined) {
        const bool moves = current.joinedAs == entry::joinKind::moving;
        const vector3 cellPosition = moves ? vector3() : r.box().center / cellSize;
        k.batchMesh = {}, k.part = 0;
        k.batchMaterial = findOrAddCommonMaterial(*mat);
        k.batchCell = {toInt(std::floor(cellPosition.x)), toInt(std::floor(cellPosition.z)), r.object().layer(), 0, moves};
    }
    for (;; ++k.batchCell.meshIndex) {
        const auto [keyAndBatch, isNew] = batchByKey_.try_emplace(k, -1);
        if (!isNew) {
            if (isJoined && !batches_[keyAndBatch->second]->joinedMesh->hasRoomFor(r.mesh(), part)) continue;
            return keyAndBatch->second;
        }
        if (emptyBatches_.empty()) {
            emptyBatches_.push_back(static_cast<int>(batches_.size()));
            batches_.push_back(std::make_unique<batch>());
        }
        keyAndBatch->second = emptyBatches_.back();
        emptyBatches_.pop_back();
        ++batchListVersion_;
        batch& b = *batches_[keyAndBatch->second];
        static_cast<batchKey&>(b) = k;
        if (isJoined) b.joinedMesh = std::make_unique<joinedMeshes>();
        return keyAndBatch->second;
    }
}

void batches::rebatch(int entryIndex) {
    removeFromBatches(entryIndex);
    entry& current = entries_[entryIndex];
    const meshRenderer& r = *renderers_[entryIndex];
    if (!r.mesh()) return;
    current.meshBounds = r.mesh()->box();
    current.isSkinned = !r.mesh()->shape().joints.empty() && dynamic_cast<const skinnedRenderer*>(&r);
    const int partCount = static_cast<int>(r.mesh()->shape().submeshIndices.size());
    if (partCount > current.slotCapacity)
        current.firstSlot = static_cast<int>(slots_.size()), current.slotCapacity = partCount, slots_.resize(slots_.size() + partCount);
    for (int part = 0; part < partCount; ++part) {
        const ref<material> mat = r.materialOf(part);
        const int batchIndex = findOrAddBatch(entryIndex, part, mat);
        batch& b = *batches_[batchIndex];
        drawnMaterialSlots_.insert(mat.id.slot);
        const int index = b.joinedMesh ? b.joinedMesh->add(r.mesh(), part, mat) : b.size();
        staticVersion_ += b.isStatic();
        if (index == b.size()) b.resize(index + 1);
        b.entryIndices[index] = entryIndex;
        b.instances[index].tint = r.color;
        slots_[current.firstSlot + current.slotCount++] = {batchIndex, index};
    }
    updateInstance(entryIndex);
}

void batches::updateInstance(int entryIndex) {
    entry& current = entries_[entryIndex];
    if (!current.slotCount) return;
    const batchSlot& first = slots_[current.firstSlot];
    const auto& w = current.object->transform.pose();
    const bounds box = current.isSkinned ? renderers_[entryIndex]->box() : worldBounds(current.meshBounds, current.object->transform);
    const unsigned layerBit = 1u << current.object->layer();
    instance newInstance{{}, {}, {}, batches_[first.batch]->instances[first.index].tint};
    if (!current.isSkinned)
        newInstance.x = {w.xAxis.x, w.yAxis.x, w.zAxis.x, w.position.x}, newInstance.y = {w.xAxis.y, w.yAxis.y, w.zAxis.y, w.position.y},
        newInstance.z = {w.xAxis.z, w.yAxis.z, w.zAxis.z, w.position.z};

    if (const batch& b = *batches_[first.batch]; b.boxes.layerBit(first.index)) {  // it was here before
        const bounds lastBounds = b.boxes.at(first.index);
        const bool isSame = !current.isSkinned && b.boxes.layerBit(first.index) == layerBit
                && !std::memcmp(&b.instances[first.index], &newInstance, sizeof newInstance) && !std::memcmp(&lastBounds, &box, sizeof box);
        if (isSame) return;
        current.recentChanges |= entry::moved;
        const bool isOfAnotherLayer = b.joinedMesh && b.batchCell.layer != current.object->layer(),
                   isMirrorChanged = !b.isSkinned && b.mirrored != isMirrored(w);
        if (current.joinedAs == entry::joinKind::resting || isOfAnotherLayer || isMirrorChanged) return queueRebatch(entryIndex);
    }
    for (const batchSlot& p : slotsOf(entryIndex)) {
        batch& b = *batches_[p.batch];
        b.boxes.set(p.index, box, layerBit);
        b.instances[p.index] = newInstance;
        b.version = ++version_;
    }
}

/// Once a second, so that joined meshes are not made anew all the time. In
/// a new scene the second time comes sooner: by then it shows what moves.
void batches::updateJoinKinds() {
    using joinKind = entry::joinKind;
    if (gameTime().realTime < nextJoinTime_ || !hasGlContext()) return;
    const bool isNewScene = !nextJoinTime_;
    nextJoinTime_ = gameTime().realTime + (isNewScene ? 0.2 : 1);
    for (int i = 0; i < static_cast<int>(entries_.size()); ++i) {
        entry& current = entries_[i];
        const unsigned changes = std::exchange(current.recentChanges, 0);
        if (current.isSkinned || !current.slotCount || (changes & entry::edited && !isNewScene)) continue;
        const joinKind wanted = changes & entry::moved && !isNewScene ? joinKind::moving : joinKind::resting;
        if (std::exchange(current.joinedAs, wanted) != wanted) rebatch(i);
    }
    // or the first look around would be felt as a hitch
    if (isNewScene)
        for (const auto& b : batches_)
            if (b->joinedMesh) b->joinedMesh->ensureUploaded();
}

void batches::handleMaterialChanges() {
    if (!materialsChanged_) return;
    const auto hasChanged = [this](const ref<material>& mat) { return mat && mat->version() > handledMaterialVersion_; };
    for (const auto& b : batches_) {
        if (!(b->joinedMesh ? std::ranges::any_of(b->joinedMesh->materials(), hasChanged) : hasChanged(b->batchMaterial))) continue;
        for (int i = 0; i < b->size(); ++i) {
            if (b->entryIndices[i] < 0 || (b->joinedMesh && !hasChanged(b->joinedMesh->instances()[i].sourceMaterial))) continue;
            entry& current = entries_[b->entryIndices[i]];
            current.recentChanges |= entry::edited;
            if (current.joinedAs != entry::joinKind::none) queueRebatch(b->entryIndices[i]);
        }
    }
}

/// Where each joint of each skinned mesh leads its vertices, as rows for the shaders.
void batches::updateJoints() {
    jointTexels_.clear();
    ++jointsVersion_;
    for (skinnedRenderer& r : skinned_) {
        const int e = r.batchEntry_;
        if (!r.mesh() || !entries_[e].slotCount || !entries_[e].isSkinned) continue;
        const auto& joints = r.mesh()->shape().joints;
        if (r.bones.size() != joints.size()) r.findBones();
        const auto firstJoint = static_cast<float>(jointTexels_.size() / 3);
        for (std::size_t i = 0; i < joints.size(); ++i) {
            const auto& w = (r.bones[i] ? *r.bones[i] : r.object().transform).pose();
            matrix4 m = matrix4::fromAxes(w.xAxis, w.yAxis, w.zAxis, w.position);
            if (r.bones[i]) m = m * joints[i].inverseBind;
            for (int row = 0; row < 3; ++row) jointTexels_.push_back({m.m[row], m.m[4 + row], m.m[8 + row], m.m[12 + row]});
        }
        updateInstance(e);
        for (const batchSlot& p : slotsOf(e)) batches_[p.batch]->instances[p.index].x.x = firstJoint;
    }
    jointTexels_.resize((jointTexels_.size() / texelsPerRow + 1) * texelsPerRow);
}

void batches::update(layerMask seenLayers) {
    for (handle m : changedMeshes_)
        for (int e = 0; e < static_cast<int>(entries_.size()); ++e) {
            entry& current = entries_[e];
            if (!renderers_[e] || !(renderers_[e]->mesh().id == m)) continue;
            const mesh* newMesh = renderers_[e]->mesh().get();
            const bool keepsSlots = current.joinedAs == entry::joinKind::none && newMesh
                    && static_cast<int>(newMesh->shape().submeshIndices.size()) == current.slotCount;
            if (!keepsSlots) {
                invalidate(*renderers_[e]);
                continue;
            }
            current.recentChanges |= entry::edited;
            current.meshBounds = newMesh->box();
            for (const batchSlot& p : slotsOf(e))
                batches_[p.batch]->version = ++version_;  // its shadow is another one, even in the same box
            updateInstance(e);
        }
    changedMeshes_.clear();
    for (const auto& t : world().takeMovedTransforms(renderWatcherIndex))
        if (t)
            for (int e = firstEntryOn(t.id); e >= 0; e = entries_[e].nextOnObject)
                if (!entries_[e].isQueued && !entries_[e].isSkinned) updateInstance(e);
    handleMaterialChanges();
    for (std::size_t i = 0; i < rebatchQueue_.size(); ++i) {
        entry& current = entries_[rebatchQueue_[i]];
        current.isQueued = false;
        current.joinedAs = entry::joinKind::none;
        if (renderers_[rebatchQueue_[i]]) rebatch(rebatchQueue_[i]);
    }
    rebatchQueue_.clear();
    updateJoinKinds();
    handledMaterialVersion_ = material::latestVersion(), materialsChanged_ = false;  // those loaded meanwhile are new, not changed
    for (const skinnedRenderer& r : skinned_)
        if (seenLayers.has(r.object().layer())) return updateJoints();
}

frustum::frustum(const matrix4& toClip) {
    for (int row = 0; row < 4; ++row) {
        rows_[row] = {toClip.m[row], toClip.m[4 + row], toClip.m[8 + row], toClip.m[12 + row]};
        absRows_[row] = {std::fabs(toClip.m[row]), std::fabs(toClip.m[4 + row]), std::fabs(toClip.m[8 + row]), 0};
    }
}

/// In clip space |x|, |y|, |z| <= w is inside; half a box's size h adds |row|·h to either side.
frustum::overlap frustum::test(const bounds& b) const {
    const auto centerAlong = [&](int r) {
        return rows_[r].x * b.center.x + rows_[r].y * b.center.y + rows_[r].z * b.center.z + rows_[r].w;
    };
    const auto radiusAlong = [&](int r) {
        return absRows_[r].x * b.halfSize.x + absRows_[r].y * b.halfSize.y + absRows_[r].z * b.halfSize.z;
    };
    const float w = centerAlong(3), wExtent = radiusAlong(3);
    bool all = true;
    for (int r = 0; r < 3; ++r) {
        const float distance = std::fabs(centerAlong(r)), extent = radiusAlong(r) + wExtent;
        if (distance > w + extent) return overlap::none;
        all = all && distance + extent <= w;
    }
    return all ? overlap::all : overlap::some;
}

#if defined __x86_64__ && defined __linux__ && !defined __SANITIZE_ADDRESS__ && !defined __clang__  // clang omits what copies call
__attribute__((target_clones("avx2", "default")))
#endif
static int
markVisibleBoxes(std::span<const boxList::eightBoxes> boxes, const sceneUniforms::vec4* rows, const sceneUniforms::vec4* absRows,
        unsigned layers, int* visibilityFlags) {
    boxList::uint32x8 count{};
    const sceneUniforms::vec4 r0 = rows[0], r1 = rows[1], r2 = rows[2], r3 = rows[3], s0 = absRows[0], s1 = absRows[1], s2 = absRows[2],
                              s3 = absRows[3];
    for (const boxList::eightBoxes& b : boxes) {
        const boxList::float8 x = b.x, y = b.y, z = b.z, u = b.halfX, v = b.halfY, w = b.halfZ;
        const boxList::float8 maxW = r3.x * x + r3.y * y + r3.z * z + r3.w + s3.x * u + s3.y * v + s3.z * w;
        const boxList::float8 a0 = r0.x * x + r0.y * y + r0.z * z + r0.w, a1 = r1.x * x + r1.y * y + r1.z * z + r1.w,
                              a2 = r2.x * x + r2.y * y + r2.z * z + r2.w;
        const boxList::float8 limit0 = maxW + (s0.x * u + s0.y * v + s0.z * w), limit1 = maxW + (s1.x * u + s1.y * v + s1.z * w),
                              limit2 = maxW + (s2.x * u + s2.y * v + s2.z * w);
        const auto seen = (a0 <= limit0) & (-a0 <= limit0) & (a1 <= limit1) & (-a1 <= limit1) & (a2 <= limit2) & (-a2 <= limit2)
                & ((b.layers & layers) != 0);
        const auto flags = (boxList::uint32x8)seen & 1;
        std::memcpy(visibilityFlags, &flags, sizeof flags);
        visibilityFlags += 8;
        count += flags;
    }
    int sum = 0;
    for (int i = 0; i < 8; ++i) sum += static_cast<int>(count[i]);
    return sum;
}

static void updateBounds(const batches::batch& b) {
    b.boundsVersion = b.version;
    b.layerUnion = 0, b.layerIntersection = ~0u;
    vector3 low = vector3::one * INFINITY, high = -low;
    for (int i = 0; i < b.size(); ++i) {
        if (!b.boxes.layerBit(i)) continue;
        const bounds box = b.boxes.at(i);
        const vector3 l = box.low(), h = box.high();
        low = {std::min(low.x, l.x), std::min(low.y, l.y), std::min(low.z, l.z)};
        high = {std::max(high.x, h.x), std::max(high.y, h.y), std::max(high.z, h.z)};
        b.layerUnion |= b.boxes.layerBit(i), b.layerIntersection &= b.boxes.layerBit(i);
    }
    if (b.layerUnion) b.totalBounds = bounds::between(low, high);
}

frustum::overlap batches::cull(const batch& b) {
    using overlap = frustum::overlap;
    const auto& [volume, layers, viewer] = views_.back();
    visibleInBatch_.clear();
    if (b.boundsVersion != b.version) updateBounds(b);
    const overlap overlapOfAll = b.layerUnion & layers.bits ? volume.test(b.totalBounds) : overlap::none;
    if (overlapOfAll == overlap::none || (overlapOfAll == overlap::all && (b.layerIntersection & layers.bits))) return overlapOfAll;
    visibilityFlags_.resize(std::max(visibilityFlags_.size(), b.boxes.groups.size() * 8));
    const auto markVisible = [&](std::span<const boxList::eightBoxes> boxes) {
        return markVisibleBoxes(boxes, volume.rows_, volume.absRows_, layers.bits, visibilityFlags_.data());
    };
    if (b.joinedMesh)
        return std::ranges::any_of(b.boxes.groups,
                       [&](const boxList::eightBoxes& group) {
                           return markVisible({&group, 1});
                       })
                ? overlap::some
                : overlap::none;
    const int count = markVisible(b.boxes.groups);
    if (count == b.size()) return overlap::all;
    if (!count) return overlap::none;
    visibleInBatch_.resize(b.size());
    int* to = visibleInBatch_.data();
    for (int i = 0, total = b.size(); i < total; ++i) {
        *to = i;
        to += visibilityFlags_[i];
    }
    visibleInBatch_.resize(count);
    return overlap::some;
}

bool batches::isSeen(int entryIndex, int viewerMask) const {
    if (!entries_[entryIndex].slotCount) return false;
    const batchSlot p = slots_[entries_[entryIndex].firstSlot];
    const batch& b = *batches_[p.batch];
    return std::ranges::any_of(views_, [&](const view& v) {
        int visibilityFlags[8];
        return v.viewer & viewerMask && (b.castsShadow || v.viewer == byCamera)
                && markVisibleBoxes({&b.boxes.groups[p.index / 8], 1}, v.volume.rows_, v.volume.absRows_, v.layers.bits, visibilityFlags)
                && visibilityFlags[p.index % 8];
    });
}
