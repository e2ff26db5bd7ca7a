#include "platform/scene/memberList.h"
#include "platform/scene/component.h"

static std::vector<memberListBase*>& listsWithGaps() {
    static auto& lists = *new std::vector<memberListBase*>;
    return lists;
}

memberListBase::~memberListBase() { std::erase(listsWithGaps(), this); }

void memberListBase::add(component& c) {
    int& index = c.indices_[kind_];
    if (index >= 0) return;
    index = static_cast<int>(all_.size());
    all_.push_back(&c);
    ++count_;
}

void memberListBase::remove(component& c) {
    int& index = c.indices_[kind_];
    if (index < 0) return;
    all_[index] = nullptr;
    index = -1;
    --count_;
    if (!std::exchange(hasGaps_, true)) listsWithGaps().push_back(this);
}

void memberListBase::swap(std::size_t a, std::size_t b) {
    std::swap(all_[a], all_[b]);
    std::swap(all_[a]->indices_[kind_], all_[b]->indices_[kind_]);
}

void memberListBase::closeOwnGaps() {
    int kept = 0;
    for (component* c : all_)
        if (c) all_[c->indices_[kind_] = kept++] = c;
    all_.resize(kept);
}

void memberListBase::closeAllGaps() {
    for (memberListBase* l : listsWithGaps()) {
        l->closeOwnGaps();
        l->hasGaps_ = false;
    }
    listsWithGaps().clear();
}
