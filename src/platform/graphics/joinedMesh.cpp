#include "platform/graphics/inside/joinedMesh.h"
#include "platform/graphics/inside/onCard.h"

/// Of one like him who left, or one that nobody comes back to; when all are given, of anybody who left.
int joinedMesh::numberFor(const ref<mesh>& shape, int part) const {
    const auto freed = [&](auto fits) {
        return static_cast<int>(std::ranges::find_if(things_, [&](const thing& t) { return !t.isThere && fits(t); }) - things_.begin());
    };
    const int all = static_cast<int>(things_.size()), ofHisLike = freed([&](const thing& t) { return t.isLike(shape, part); });
    return ofHisLike < all ? ofHisLike : freed([&](const thing& t) { return t.isOutdated() || all == mostThings; });
}
int joinedMesh::enter(const ref<mesh>& shape, int part, const ref<material>& itsLook) {
    const int number = numberFor(shape, part);
    if (number == static_cast<int>(things_.size())) things_.emplace_back();
    thing& its = things_[number];
    if (!its.isLike(shape, part)) {
        its = {shape, part, shape->changes()};
        isComplete_ = false;
    }
    its.look = itsLook;
    its.isThere = true;
    if (std::ranges::find(looks_, itsLook) == looks_.end()) looks_.push_back(itsLook);
    ++count_;
    return number;
}
void joinedMesh::leave(int number) {
    things_[number].isThere = false;
    if (!--count_) looks_.clear();
}
const meshOnCard& joinedMesh::onCard() {
    if (!onCard_) onCard_ = std::make_shared<meshOnCard>();
    if (!std::exchange(isComplete_, true)) onCard_->fill(things_);
    return *onCard_;
}
