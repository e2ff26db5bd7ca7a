#pragma once
#include "ai/support/tools/RingBuffer.h"
#include "blocks/calls.h"
#include <functional>
#include <mutex>

namespace PlixModules::PlixUtilities {

/// What a pool lends. Whoever has it gives it back by raising `OnDespawn`, instead of destroying it.
class IPoolable {
public:
    virtual ~IPoolable() = 0;
    calls<> OnSpawn;                           ///< It is handed out.
    calls<> OnDespawn;                         ///< It goes back.

private:
    template <class T> friend class ObjectPool;
    const void* waitsIn = nullptr;             // the pool in which it lies
};
void beginUse(IPoolable&);                     ///< A thing of the scene may hurt anew each time that it is handed out.

/// Lends things and makes a new one when none lies there. Who made it owns it: a scene, or the generator. What is gone is
/// passed over; what comes back twice is there once.
template <class T> class ObjectPool {
public:
    /// `whenBack` is called with each thing that comes back, whichever way.
    explicit ObjectPool(std::function<ref<T>()> generator, std::function<void(T&)> whenBack = {}) : objectGenerator(std::move(generator)), returned(std::move(whenBack)) {
        if (!objectGenerator) throw std::invalid_argument("_objectGenerator");
    }
    ~ObjectPool() { Clear(); }
    ObjectPool(const ObjectPool&) = delete;

    ref<T> GetObject() {
        ref<T> item = take();
        if (!item) item = make();
        if (!item) return {};
        beginUse(*item);
        item->OnSpawn();
        return item;
    }
    /// Without a word to it.
    void PutObject(const ref<T>& item) { if (item && lay(item) && returned) returned(*item); }
    void Clear() { while (take()) {} }         ///< What lay there is nobody's, and may come back.

private:
    /// One thing's way back. It goes with the pool.
    class wayHome : public entity {
    public:
        wayHome(ObjectPool& to, const ref<T>& item) : to_(to), item_(item) {}
        void take() { to_.PutObject(item_); }
        bool isUseless() const { return !item_; }
        const classInfo& type() const override { return classOf<IPoolable>(); }
        std::string label() const override { return "a pool"; }

    private:
        ObjectPool& to_;
        const ref<T> item_;
    };
    ref<T> make() {
        const ref<T> item = objectGenerator();
        if (!item) return {};
        std::erase_if(ways, [](const auto& way) { return way->isUseless(); });
        ways.push_back(std::make_unique<wayHome>(*this, item));
        item->OnDespawn.add({ways.back().get(), &wayHome::take});
        return item;
    }
    ref<T> take() {
        const std::lock_guard busy(lock);
        while (!objects.IsEmpty())
            if (const ref<T> first = objects.PopFront()) { first->waitsIn = nullptr; return first; }
        return {};
    }
    bool lay(const ref<T>& item) {
        const std::lock_guard busy(lock);
        if (std::exchange(item->waitsIn, this)) return false;
        if (objects.IsFull()) objects = {objects.Capacity() * 2, objects.ToArray()};
        objects.PushBack(item);
        return true;
    }
    const std::function<ref<T>()> objectGenerator;
    const std::function<void(T&)> returned;
    std::mutex lock;                           // any thread may put and take
    CircularBuffer::RingBuffer<ref<T>> objects{16};
    std::vector<std::unique_ptr<wayHome>> ways;
};

}
