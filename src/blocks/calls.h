#pragma once
#include "platform/log.h"
#include "platform/reflection/event.h"
#include <algorithm>

/// A signal, or multicast delegate: calls what was added, in that order. Events that data binds are `event<…>`.
/// Who is gone hears nothing; whoever hears may add and take out calls, which holds from the next time on.
template <class F> class callList {
public:
    callList() = default;
    callList(F call) { add(std::move(call)); }
    void add(F call) {
        if (!call) return;
        auto now = all();
        now.push_back(std::move(call));
        assign(std::move(now));
    }
    void add(const callList& others) { for (const F& call : others.all()) add(call); }
    void remove(const F& call) {                   ///< The first like it.
        auto now = all();
        if (const auto at = std::find(now.begin(), now.end(), call); at != now.end()) now.erase(at);
        assign(std::move(now));
    }
    void clear() { list_ = nullptr; }
    bool empty() const { return !list_; }

    template <class... A> void operator()(const A&... a) const {
        const auto now = list_;
        if (now) for (const F& call : *now) try { call(a...); } catch (...) { logException(); }
    }

private:
    std::vector<F> all() const { return list_ ? *list_ : std::vector<F>(); }
    void assign(std::vector<F> now) { list_ = now.empty() ? nullptr : std::make_shared<const std::vector<F>>(std::move(now)); }
    shared<const std::vector<F>> list_;   // a call in progress keeps the one it walks
};
template <class... A> using calls = callList<action<A...>>;
