#include "platform/scene/componentList.h"
#include "platform/scene/component.h"

static std::vector<componentListBase*>& listsWithGaps() {
    static auto& lists = *new std::vector<componentListBase*>;
    return lists;
}

componentListBase::~componentListBase() { std::erase(listsWithGaps(), this); }

bool componentListBase::stands(const component& c) const {
    const auto index = static_cast<std::size_t>(c.listIndices_[kind_]);
    return index < slots_.size() && slots_[index] == &c;
}

void componentListBase::add(component& c) {
    int& index = c.listIndices_[kind_];
    expects(index < 0 || stands(c), "a component stands in one list of a kind at most");
    if (index >= 0) return;
    index = static_cast<int>(slots_.size());
    slots_.push_back(&c);
    ++count_;
}

void componentListBase::remove(component& c) {
    int& index = c.listIndices_[kind_];
    if (index < 0) return;
    expects(stands(c), "a component is taken out of the list in which it stands");
    slots_[index] = nullptr;
    index = -1;
    --count_;
    if (!std::exchange(hasGaps_, true)) listsWithGaps().push_back(this);
}

void componentListBase::swap(std::size_t a, std::size_t b) {
    std::swap(slots_[a], slots_[b]);
    std::swap(slots_[a]->listIndices_[kind_], slots_[b]->listIndices_[kind_]);
}

void componentListBase::closeOwnGaps() {
    expects(!walkCount_, "nobody walks a list while it is put in order");
    int kept = 0;
    for (component* c : slots_)
        if (c) slots_[c->listIndices_[kind_] = kept++] = c;
    slots_.resize(kept);
}

void componentListBase::closeAllGaps() {
    for (componentListBase* l : listsWithGaps()) {
        l->closeOwnGaps();
        l->hasGaps_ = false;
    }
    listsWithGaps().clear();
}
