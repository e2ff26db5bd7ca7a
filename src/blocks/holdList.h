#pragma once
#include "platform/expects.h"
#include "platform/scene/ref.h"
#include <cmath>
#include <vector>

/// Who holds what: movement, the view, the cursor. Holders let go only of their own, in any order; a thing is free again when
/// its last holder has let go or is destroyed. A number may be held at a value: the newest holder's counts.
template <class What>
class holdList {
public:
    void hold(What what, const ref<objectBase>& holder, float value = 0) {
        expects(!std::isnan(value), "a thing is held at a number");
        letGo(what, holder);
        if (holder) list_.push_back({what, holder, value});
    }

    void letGo(What what, const ref<objectBase>& holder) {
        std::erase_if(list_, [&](const entry& e) { return (e.what == what && e.holder == holder) || !e.holder; });
    }

    void letGoAll(const ref<objectBase>& holder) {
        std::erase_if(list_, [&](const entry& e) { return e.holder == holder || !e.holder; });
    }

    /// Takes out those that are gone without having let go; true when there were any.
    bool removeDestroyed() {
        return std::erase_if(list_, [](const entry& e) { return !e.holder; }) > 0;
    }

    bool isHeld(What what) const {
        for (const entry& e : list_)
            if (e.what == what && e.holder) return true;
        return false;
    }

    float value(What what, float whenFree) const {
        for (auto e = list_.rbegin(); e != list_.rend(); ++e)
            if (e->what == what && e->holder) return e->value;
        return whenFree;
    }

    /// That of the holder who allows least, at most `whenFree`.
    float lowestValue(What what, float whenFree) const {
        for (const entry& e : list_)
            if (e.what == what && e.holder && e.value < whenFree) whenFree = e.value;
        return whenFree;
    }

private:
    struct entry {
        What what;
        ref<objectBase> holder;
        float value;
    };

    std::vector<entry> list_;
};
