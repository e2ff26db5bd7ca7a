/*
 * Keeps a fixed row of slots and moves two marks around it, so no element is shifted. `endSlot`
 * lies `size` slots after `start`, counted round the end; the two are equal both when the buffer
 * is empty and when it is full, and `size` tells which. Indexing and iteration turn a position
 * counted from the front into a slot.
 */
#pragma once
#include <iterator>
#include <stdexcept>
#include <string>
#include <utility>
#include <vector>

namespace PlixModules::PlixUtilities::CircularBuffer {

/// So many of the latest elements, open at both ends. A full one loses what stands at its other end.
template <class T>
class RingBuffer {
public:
    explicit RingBuffer(int capacity) : RingBuffer(capacity, {}) {}

    // The items come front first; T needs a default value, which fills the free slots.
    RingBuffer(int capacity, std::vector<T> items) : size(static_cast<int>(items.size())) {
        if (capacity < 1) throw std::invalid_argument("Circular buffer cannot have negative or zero capacity.");
        if (size > capacity) throw std::invalid_argument("Too many items to fit circular buffer");
        buffer = std::move(items);
        buffer.resize(static_cast<std::size_t>(capacity));
        // With 3 items in 5 slots the next one goes to slot 3; with 5 it wraps to slot 0, where
        // the front stands.
        endSlot = size == capacity ? 0 : size;
    }

    int Capacity() const { return static_cast<int>(buffer.size()); }

    int Size() const { return size; }

    bool IsEmpty() const { return size == 0; }

    bool IsFull() const { return size == Capacity(); }

    T& operator[](int index) { return at(slotAt(index)); }  ///< 0 is the front.

    const T& operator[](int index) const { return at(slotAt(index)); }

    T& Front() { return at(slotUnlessEmpty("Cannot access an empty buffer.", start)); }

    T& Back() { return at(slotUnlessEmpty("Cannot access an empty buffer.", previousSlot(endSlot))); }

    void PushBack(T item) {
        at(endSlot) = std::move(item);
        endSlot = nextSlot(endSlot);
        // In a full buffer the slot just written was the front's. With a, b, c in 3 slots, pushing
        // d overwrites a in slot 0 and both marks go to 1: b, c, d.
        if (IsFull()) start = endSlot;
        else ++size;
    }

    void PushFront(T item) {
        start = previousSlot(start);
        at(start) = std::move(item);
        if (IsFull()) endSlot = start;
        else ++size;
    }

    T PopBack() {
        // Checked before anything changes, so a throw leaves the buffer as it was.
        endSlot = slotUnlessEmpty("Cannot take elements from an empty buffer.", previousSlot(endSlot));
        --size;
        // The slot gets T(), so it does not hold on to what the element owned.
        return std::exchange(at(endSlot), T());
    }

    T PopFront() {
        const int first = slotUnlessEmpty("Cannot take elements from an empty buffer.", start);
        start = nextSlot(start);
        --size;
        return std::exchange(at(first), T());
    }

    std::vector<T> ToArray() const { return std::vector<T>(begin(), end()); }

    /// Goes from front to back.
    class iterator {
    public:
        using value_type = T;
        using reference = const T&;
        using pointer = const T*;
        using difference_type = std::ptrdiff_t;
        using iterator_category = std::forward_iterator_tag;

        // Holds a position, not a slot: after a PopFront on the way it stands one element further
        // on, while an end taken before keeps the old size.
        iterator(const RingBuffer* ring, int index) : ring_(ring), index_(index) {}

        const T& operator*() const { return (*ring_)[index_]; }

        iterator& operator++() {
            ++index_;
            return *this;
        }

        bool operator==(const iterator&) const = default;

    private:
        const RingBuffer* ring_;
        int index_;
    };

    iterator begin() const { return {this, 0}; }

    iterator end() const { return {this, size}; }

private:
    T& at(int slot) { return buffer[static_cast<std::size_t>(slot)]; }

    const T& at(int slot) const { return buffer[static_cast<std::size_t>(slot)]; }

    int nextSlot(int slot) const { return slot + 1 == Capacity() ? 0 : slot + 1; }

    int previousSlot(int slot) const { return slot == 0 ? Capacity() - 1 : slot - 1; }

    int slotAt(int index) const {
        if (IsEmpty()) throw std::out_of_range("Cannot access index " + std::to_string(index) + ". Buffer is empty");
        if (index < 0 || index >= size)
            throw std::out_of_range("Cannot access index " + std::to_string(index) + ". Buffer size is " + std::to_string(size));
        // With 5 slots and `start` 3, index 1 is slot 4 and index 2 wraps to slot 0.
        return index < Capacity() - start ? start + index : start + index - Capacity();
    }

    int slotUnlessEmpty(const char* complaint, int slot) const {
        if (IsEmpty()) throw std::logic_error(complaint);
        return slot;
    }

    std::vector<T> buffer;
    int start = 0, endSlot = 0, size = 0;  // the slots of the first element and behind the last one
};

}
