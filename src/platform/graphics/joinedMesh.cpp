#include "platform/graphics/inside/joinedMesh.h"
#include "platform/graphics/inside/onCard.h"

int joinedMesh::enter(const ref<mesh>& shape, int part, const ref<material>& itsLook) {
    const auto wasHere = [&](const thing& t) { return !t.isThere && t.shape == shape && t.part == part && t.changes == shape->changes(); };
    auto place = std::find_if(things_.begin(), things_.end(), wasHere);
    if (place == things_.end()) {
        isComplete_ = false;
        place = std::find_if(things_.begin(), things_.end(), [](const thing& t) { return !t.isThere; });
        if (place == things_.end()) place = things_.emplace(place);
        *place = {shape, part, shape->changes()};
    }
    place->look = itsLook;
    if (std::ranges::find(looks_, itsLook) == looks_.end()) looks_.push_back(itsLook);
    place->isThere = true;
    ++count_;
    return static_cast<int>(place - things_.begin());
}
void joinedMesh::leave(int number) {
    things_[number].isThere = false;
    if (!--count_) looks_.clear();
}
const meshOnCard& joinedMesh::onCard() {
    if (!onCard_) onCard_ = std::make_shared<meshOnCard>();
    if (std::exchange(isComplete_, true)) return *onCard_;
    for (thing& t : things_) if (!t.isThere) t = {};       // its corners go: if it comes back, it is somebody new
    onCard_->fill(things_);
    return *onCard_;
}
