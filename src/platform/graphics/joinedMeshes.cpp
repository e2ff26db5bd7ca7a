#include "platform/graphics/inside/joinedMeshes.h"
#include "platform/graphics/inside/gpuAssets.h"

/// One that still has the mesh's vertices, else an outdated or a new one; when there are no more, any free one.
int joinedMeshes::freeSlotFor(const ref<mesh>& newMesh, int part) const {
    const auto findFree = [&](auto fits) {
        return static_cast<int>(std::ranges::find_if(instances_, [&](const instance& t) { return !t.isUsed && fits(t); })
                - instances_.begin());
    };
    const int slotCount = static_cast<int>(instances_.size()),
              matchingSlot = findFree([&](const instance& t) { return t.matches(newMesh, part); });
    return matchingSlot < slotCount ? matchingSlot
                                    : findFree([&](const instance& t) { return t.isOutdated() || slotCount == maxInstances; });
}

int joinedMeshes::add(const ref<mesh>& newMesh, int part, const ref<material>& mat) {
    const int slot = freeSlotFor(newMesh, part);
    if (slot == static_cast<int>(instances_.size())) instances_.emplace_back();
    instance& added = instances_[slot];
    if (!added.matches(newMesh, part)) {
        added = {newMesh, part, newMesh->version()};
        isUploaded_ = false;
    }
    added.sourceMaterial = mat;
    added.isUsed = true;
    if (std::ranges::find(materials_, mat) == materials_.end()) materials_.push_back(mat);
    ++usedCount_;
    return slot;
}

void joinedMeshes::remove(int slot) {
    instances_[slot].isUsed = false;
    if (!--usedCount_) materials_.clear();
}

const gpuMesh& joinedMeshes::ensureUploaded() {
    if (!gpuCopy_) gpuCopy_ = std::make_shared<gpuMesh>();
    if (!std::exchange(isUploaded_, true)) gpuCopy_->fill(instances_);
    return *gpuCopy_;
}
