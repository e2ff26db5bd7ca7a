#include "platform/graphics/inside/joinedMesh.h"
#include "platform/graphics/inside/onCard.h"

int joinedMesh::numberFor(const ref<mesh>& shape, int part) const {
    const auto wasHere = [&](const thing& t) { return !t.isThere && t.shape == shape && t.part == part && t.changes == shape->changes(); };
    return static_cast<int>(std::ranges::find_if(things_, wasHere) - things_.begin());
}
int joinedMesh::enter(const ref<mesh>& shape, int part, const ref<material>& itsLook) {
    const int number = numberFor(shape, part);
    if (number == static_cast<int>(things_.size())) {
        things_.push_back({shape, part, shape->changes()});
        isComplete_ = false;
    }
    things_[number].look = itsLook;
    things_[number].isThere = true;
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
