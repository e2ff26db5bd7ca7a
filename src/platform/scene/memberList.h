#pragma once
#include <cstddef>
#include <vector>

class component;

/// What all lists of members have in common, whatever their members are.
class memberListBase {
public:
    /// In which of its lists a component stands: in one of each kind at most.
    enum kind { step, frame, lateFrame, beforeDrawing, instances, system, kindCount };

    memberListBase(kind k) : kind_(k) {}

    memberListBase(const memberListBase&) = delete;
    ~memberListBase();
    static void closeAllGaps();  ///< Of all lists, when a frame has ended and nobody walks one.

protected:
    void add(component&);
    void remove(component&);
    void closeOwnGaps();
    void swap(std::size_t, std::size_t);
    std::vector<component*> all_;  // null where somebody left
    int count_ = 0;

private:
    const kind kind_;
    bool hasGaps_ = false;
};

/// Components that take part in something, in the order in which they came. Coming and leaving cost the same however many
/// there are, and may happen while somebody walks the list: who comes waits for the next walk, who has left is passed over.
template <class T>
class memberList : public memberListBase {
public:
    memberList(kind k = system) : memberListBase(k) {}

    void add(T& m) { memberListBase::add(m); }  ///< Once is enough.

    void remove(T& m) { memberListBase::remove(m); }  ///< Harmless when it is not there.

    bool empty() const { return !count_; }

    T* last() const {  ///< Who came last; null when there is none.
        std::size_t i = size();
        while (i && !all_[i - 1]) --i;
        return i ? (*this)[i - 1] : nullptr;
    }

    /// By index, for whoever keeps something beside each member for the length of a walk. Null where one has left.
    T* operator[](std::size_t index) const { return static_cast<T*>(all_[index]); }

    std::size_t size() const { return all_.size(); }  ///< With such gaps.

    class iterator {
    public:
        explicit iterator(const memberList& l) : list_(l), end_(l.size()) { skipGaps(); }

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
            while (at_ < end_ && !list_.all_[at_]) ++at_;
        }

        const memberList& list_;
        std::size_t at_ = 0;
        const std::size_t end_;
    };

    iterator begin() const { return iterator(*this); }

    std::nullptr_t end() const { return nullptr; }

    /// The least first, equal ones as they stand. Cheap when they are nearly in order; not during a walk.
    template <class F>
    void sortBy(F&& rank) {
        closeOwnGaps();
        for (std::size_t i = 1; i < size(); ++i)
            for (std::size_t k = i; k && rank(*(*this)[k]) < rank(*(*this)[k - 1]); --k) swap(k, k - 1);
    }
};
