#pragma once
#include "platform/scene/ref.h"
#include <vector>

/// Reference-counted switches: `hold` switches movement, the view or the cursor off for its holder, `letGo` ends that. It is
/// free again when its last holder has let go or is destroyed, in any order. A number may be held at a value: the newest
/// holder's counts.
template <class What> class holdList {
public:
    void hold(What what, const ref<objectBase>& by, float value = 0) {
        letGo(what, by);
        if (by) list_.push_back({what, by, value});
    }
    void letGo(What what, const ref<objectBase>& by) { std::erase_if(list_, [&](const entry& e) { return (e.what == what && e.holder == by) || !e.holder; }); }
    void letGoAll(const ref<objectBase>& by) { std::erase_if(list_, [&](const entry& e) { return e.holder == by || !e.holder; }); }
    /// Takes out those that are gone without having let go; true when there were any.
    bool removeDestroyed() { return std::erase_if(list_, [](const entry& e) { return !e.holder; }) > 0; }
    bool isHeld(What what) const {
        for (const entry& e : list_) if (e.what == what && e.holder) return true;
        return false;
    }
    float value(What what, float whenFree) const {
        for (auto e = list_.rbegin(); e != list_.rend(); ++e) if (e->what == what && e->holder) return e->value;
        return whenFree;
    }
    /// That of the holder who allows least, at most `whenFree`.
    float lowestValue(What what, float whenFree) const {
        for (const entry& e : list_) if (e.what == what && e.holder && e.value < whenFree) whenFree = e.value;
        return whenFree;
    }

private:
    struct entry { What what; ref<objectBase> holder; float value; };
    std::vector<entry> list_;
};
