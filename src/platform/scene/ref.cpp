#include "platform/scene/ref.h"
#include "platform/expects.h"
#include <thread>
#include <vector>

// A slot map: each slot counts the generations that had it, so an old handle names nothing.
// Slot 0 belongs to nobody: a new reference names generation 0 of it, which never was.
// None of these is ever destroyed, since things that statics hold leave last.
template <class T>
static std::vector<T>& makeSlotList(T first) {
    auto& all = *new std::vector<T>;
    all.reserve(1 << 18);  // twice a large scene; to move them all costs a frame in the midst of a fight
    all.push_back(first);
    return all;
}

static std::vector<std::uint32_t>& slotGenerations() {
    static auto& s = makeSlotList<std::uint32_t>(1);
    return s;
}

static std::vector<objectBase*>& slotObjects() {
    static auto& o = makeSlotList<objectBase*>(nullptr);
    return o;
}

static std::vector<std::uint32_t>& freeSlots() {
    static auto& f = *new std::vector<std::uint32_t>;
    return f;
}

const std::uint32_t* generations = slotGenerations().data();

/// What others work out meanwhile, they do with values of their own.
[[maybe_unused]] static bool isOnGameThread() {
    static const std::thread::id first = std::this_thread::get_id();
    return std::this_thread::get_id() == first;
}

objectBase::objectBase() {
    expects(isOnGameThread(), "objects come on the game's own thread");
    auto& all = slotGenerations();
    auto& free = freeSlots();
    if (free.empty()) {
        free.push_back(static_cast<std::uint32_t>(all.size()));
        all.push_back(1);
        slotObjects().push_back(nullptr);
        generations = all.data();
    }
    id_ = {free.back(), all[free.back()]};
    free.pop_back();
    slotObjects()[id_.slot] = this;
}

objectBase* resolve(handle i) { return generations[i.slot] == i.generation ? slotObjects()[i.slot] : nullptr; }

void objectBase::releaseHandle() {
    expects(isOnGameThread(), "objects go on the game's own thread");
    auto& generation = slotGenerations()[id_.slot];
    if (generation != id_.generation) return;
    ++generation;
    freeSlots().push_back(id_.slot);
}

objectBase::~objectBase() { releaseHandle(); }

void throwEmptyReference(std::string_view typeName) {
    throw std::runtime_error("an empty reference to a " + std::string(typeName) + " was used");
}
