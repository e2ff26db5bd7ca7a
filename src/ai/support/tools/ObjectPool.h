#pragma once
#include "ai/support/tools/RingBuffer.h"
#include "blocks/callbackList.h"
#include <functional>
#include <mutex>

namespace PlixModules::PlixUtilities {

/// What a pool lends. Whoever has it gives it back by raising `OnDespawn`, instead of destroying it.
class IPoolable {
public:
    virtual ~IPoolable() = 0;
    callbackList<> OnSpawn;    ///< It is handed out.
    callbackList<> OnDespawn;  ///< It goes back.

private:
    template <class T>
    friend class ObjectPool;
    const void* storedIn = nullptr;  // the pool in which it lies
};

void forgetPastHitsOf(IPoolable&);  ///< A thing of the scene may hurt anew each time that it is handed out.

/// Lends things and makes a new one when none lies there. Who made it owns it: a scene, or the generator. What is gone is
/// passed over; what comes back twice is there once.
template <class T>
class ObjectPool {
public:
    /// `returnCallback` is called with each thing that comes back, whichever way.
    explicit ObjectPool(std::function<ref<T>()> generator, std::function<void(T&)> returnCallback = {})
        : objectGenerator(std::move(generator)),
          onReturn(std::move(returnCallback)) {
        if (!objectGenerator) throw std::invalid_argument("_objectGenerator");
    }

    ~ObjectPool() { Clear(); }

    ObjectPool(const ObjectPool&) = delete;

    ref<T> GetObject() {
        ref<T> item = takeFree();
        if (!item) item = make();
        if (!item) return {};
        forgetPastHitsOf(*item);
        item->OnSpawn();
        return item;
    }

    /// Without raising its `OnDespawn`.
    void PutObject(const ref<T>& item) {
        if (item && store(item) && onReturn) onReturn(*item);
    }

    /// What lay there is nobody's, and may come back.
    void Clear() {
        while (takeFree()) {}
    }

private:
    /// Puts one item back. It goes with the pool.
    class returnHandler : public objectBase {
    public:
        returnHandler(ObjectPool& pool, const ref<T>& item) : pool_(pool), item_(item) {}

        void returnItem() { pool_.PutObject(item_); }

        bool isExpired() const { return !item_; }

        const classInfo& type() const override { return classOf<IPoolable>(); }

        std::string label() const override { return "a pool"; }

    private:
        ObjectPool& pool_;
        const ref<T> item_;
    };

    ref<T> make() {
        const ref<T> item = objectGenerator();
        if (!item) return {};
        std::erase_if(returnHandlers, [](const auto& handler) { return handler->isExpired(); });
        returnHandlers.push_back(std::make_unique<returnHandler>(*this, item));
        item->OnDespawn.add({returnHandlers.back().get(), &returnHandler::returnItem});
        return item;
    }

    ref<T> takeFree() {
        const std::lock_guard busy(objectsMutex);
        while (!objects.IsEmpty())
            if (const ref<T> first = objects.PopFront()) {
                first->storedIn = nullptr;
                return first;
            }
        return {};
    }

    bool store(const ref<T>& item) {
        const std::lock_guard busy(objectsMutex);
        if (std::exchange(item->storedIn, this)) return false;
        if (objects.IsFull()) objects = {objects.Capacity() * 2, objects.ToArray()};
        objects.PushBack(item);
        return true;
    }

    const std::function<ref<T>()> objectGenerator;
    const std::function<void(T&)> onReturn;
    std::mutex objectsMutex;  // any thread may put and take
    CircularBuffer::RingBuffer<ref<T>> objects{16};
    std::vector<std::unique_ptr<returnHandler>> returnHandlers;
};

}
