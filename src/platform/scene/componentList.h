#pragma once
#include "platform/expects.h"
#include <cstddef>
#include <vector>

class component;

/// What all lists of components have in common, whatever their type.
class componentListBase {
public:
    /// In which of its lists a component stands: in one of each kind at most.
    enum kind { step, frame, lateFrame, beforeDrawing, instances, inSystem, kindCount };

    componentListBase(kind k) : kind_(k) {}

    componentListBase(const componentListBase&) = delete;
    ~componentListBase();
    static void closeAllGaps();  ///< Of all lists, when a frame has ended and nobody walks one.

protected:
    void add(component&);
    void remove(component&);
    void closeOwnGaps();
    bool stands(const component&) const;
    void swap(std::size_t, std::size_t);
    std::vector<component*> slots_;  // null where somebody left
    int count_ = 0;
    mutable int walkCount_ = 0;  // how many walk it now, for `expects`

private:
    const kind kind_;
    bool hasGaps_ = false;
};

/// Components that take part in something, in the order in which they came. Coming and leaving cost the same however many
/// there are, and may happen while somebody walks the list: who comes waits for the next walk, who has left is passed over.
template <class T>
class componentList : public componentListBase {
public:
    componentList(kind k = inSystem) : componentListBase(k) {}

    void add(T& m) { componentListBase::add(m); }  ///< Once is enough.

    void remove(T& m) { componentListBase::remove(m); }  ///< Harmless when it is not there.

    bool empty() const { return !count_; }

    T* last() const {  ///< Who came last; null when there is none.
        std::size_t i = slotCount();
        while (i && !slots_[i - 1]) --i;
        return i ? (*this)[i - 1] : nullptr;
    }

    /// By index, for whoever keeps something beside each one for the length of a walk. Null where one has left.
    T* operator[](std::size_t index) const { return static_cast<T*>(slots_[index]); }

    std::size_t slotCount() const { return slots_.size(); }  ///< Gaps included.

    class iterator {
    public:
        explicit iterator(const componentList& l) : list_(l), end_(l.slotCount()) {
            if constexpr (checksPromises) ++list_.walkCount_;
            skipGaps();
        }

        iterator(const iterator&) = delete;

        ~iterator() {
            if constexpr (checksPromises) --list_.walkCount_;
        }

        T& operator*() const { return *list_[at_]; }

        T* operator->() const { return list_[at_]; }

        iterator& operator++() {
            ++at_;
            skipGaps();
            return *this;
        }

        bool operator==(std::nullptr_t) const { return at_ == end_; }

    private:
        void skipGaps() {
            while (at_ < end_ && !list_.slots_[at_]) ++at_;
        }

        const componentList& list_;
        std::size_t at_ = 0;
        const std::size_t end_;
    };

    iterator begin() const { return iterator(*this); }

    std::nullptr_t end() const { return nullptr; }

    /// The least first, equal ones as they stand. Cheap when they are nearly in order; not during a walk.
    template <class F>
    void sortBy(F&& rank) {
        closeOwnGaps();
        for (std::size_t i = 1; i < slotCount(); ++i)
            for (std::size_t k = i; k && rank(*(*this)[k]) < rank(*(*this)[k - 1]); --k) swap(k, k - 1);
    }
};
