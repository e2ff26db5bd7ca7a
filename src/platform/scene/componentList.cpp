#include "platform/scene/componentList.h"
#include "platform/scene/component.h"

static std::vector<componentListBase*>& listsWithGaps() {
    static auto& lists = *new std::vector<componentListBase*>;
    return lists;
}

componentListBase::~componentListBase() { std::erase(listsWithGaps(), this); }

void componentListBase::add(component& c) {
    int& index = c.listIndices_[kind_];
    if (index >= 0) return;
    index = static_cast<int>(slots_.size());
    slots_.push_back(&c);
    ++count_;
}

void componentListBase::remove(component& c) {
    int& index = c.listIndices_[kind_];
    if (index < 0) return;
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
