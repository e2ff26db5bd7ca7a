#pragma once
#include "platform/platform.h"

/// What `world().all` lists, without a list, for whoever asks in every frame. In no order; who comes meanwhile may be left out.
template <class T, class F>
void eachOf(F&& visit) {
    for (const classInfo* c : classOf<T>().concreteClasses())
        for (component& x : c->instances)
            if (x.object().isActiveInScene()) visit(static_cast<T&>(x));
}

template <class T, class F>
bool anyOf(F&& matches) {
    bool found = false;
    eachOf<T>([&](T& one) { found = found || matches(one); });
    return found;
}
