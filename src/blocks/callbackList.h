#pragma once
#include "platform/log.h"
#include "platform/reflection/event.h"
#include <algorithm>

/// A signal, or multicast delegate: calls what was added, in that order. Events that data binds are `event<…>`.
/// Destroyed listeners are skipped. A listener may add and remove calls: that counts from the next time on.
template <class F>
class callbackListOf {
public:
    callbackListOf() = default;

    callbackListOf(F call) { add(std::move(call)); }

    void add(F call) {
        if (!call) return;
        auto copy = all();
        copy.push_back(std::move(call));
        assign(std::move(copy));
    }

    void add(const callbackListOf& others) {
        for (const F& call : others.all()) add(call);
    }

    void remove(const F& call) {  ///< The first like it.
        auto copy = all();
        if (const auto at = std::find(copy.begin(), copy.end(), call); at != copy.end()) copy.erase(at);
        assign(std::move(copy));
    }

    void clear() { list_ = nullptr; }

    bool empty() const { return !list_; }

    template <class... A>
    void operator()(const A&... a) const {
        const auto current = list_;
        if (current)
            for (const F& call : *current) try {
                    call(a...);
                } catch (...) { logException(); }
    }

private:
    std::vector<F> all() const { return list_ ? *list_ : std::vector<F>(); }

    void assign(std::vector<F> newList) { list_ = newList.empty() ? nullptr : std::make_shared<const std::vector<F>>(std::move(newList)); }

    shared<const std::vector<F>> list_;  // a call in progress keeps the one it walks
};
template <class... A>
using callbackList = callbackListOf<delegate<A...>>;
