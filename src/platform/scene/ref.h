#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>
#include <type_traits>

/// "doorSystem::singleDoorInfo"; also for a type that is only declared.
template <class T>
constexpr std::string_view typeNameOf() {
    std::string_view s = __PRETTY_FUNCTION__;
    s.remove_prefix(s.find("T = ") + 4);
    return s.substr(0, s.find_first_of(";]"));
}

/// Names one living thing: `generations[slot] == generation` until it is destroyed.
struct handle {
    std::uint32_t slot = 0, generation = 0;
    bool operator==(const handle&) const = default;
};

extern const std::uint32_t* generations;

class classInfo;

/// Whatever a reference can name: objects, components and assets.
class objectBase {
public:
    objectBase();
    virtual ~objectBase();
    objectBase(const objectBase&) = delete;
    objectBase& operator=(const objectBase&) = delete;

    handle id() const { return id_; }

    virtual const classInfo& type() const = 0;  ///< Its table: what data and messages can reach.
    virtual std::string label() const = 0;      ///< Who it is, for messages: "doorSystem on hall/gate".
    void releaseHandle();                       ///< Every reference to it is empty from now on.

private:
    handle id_;
};

/// The part of a reference that does not depend on its type.
struct refBase {
    void* pointer = nullptr;
    handle id;

    bool isAlive() const { return generations[id.slot] == id.generation; }

    bool isLost() const { return !isAlive() && !(id == handle()); }  ///< It named something that is gone; one never set is not lost.
};

objectBase* resolve(handle);  ///< Null once it is destroyed. Serves where the type is only declared.
[[noreturn]] void throwEmptyReference(std::string_view typeName);

/// Reads as empty once its target is destroyed, yet still equals itself, so that it can be taken out of a list.
/// T may be only declared where the reference stands.
template <class T>
class ref : public refBase {
public:
    ref() = default;

    ref(std::nullptr_t) {}

    explicit ref(const refBase& r) : refBase(r) {}

    template <class U>
    ref(U* target) {
        T* typed = target;
        pointer = const_cast<std::remove_const_t<T>*>(typed);
        if constexpr (std::is_base_of_v<objectBase, U>) {
            if (target) id = target->id();
        } else if (auto* e = dynamic_cast<const objectBase*>(target)) id = e->id();
    }

    template <class U>
    ref(const ref<U>& other) {
        T* typed = static_cast<U*>(other.pointer);
        pointer = typed;
        id = other.id;
    }

    T* get() const { return isAlive() ? static_cast<T*>(pointer) : nullptr; }

    explicit operator bool() const { return isAlive(); }

    T* operator->() const {
        if (!isAlive()) throwEmptyReference(typeNameOf<T>());
        return static_cast<T*>(pointer);
    }

    T& operator*() const { return *operator->(); }

    friend bool operator==(const ref& r, std::nullptr_t) { return !r.isAlive(); }
};

/// The same thing seen as a T; empty when it is none.
template <class T, class U>
ref<T> as(const ref<U>& r) {
    T* const typed = dynamic_cast<T*>(r.get());
    return typed ? ref<T>(refBase{typed, r.id}) : ref<T>();
}

template <class A, class B>
bool operator==(const ref<A>& a, const ref<B>& b) {
    return a.id == b.id;
}

template <class A, class B>
bool operator==(const ref<A>& a, B* b) {
    return a == ref<B>(b);
}

template <class T>
struct std::hash<ref<T>> {
    std::size_t operator()(const ::ref<T>& r) const { return r.id.slot * 0x9E3779B1u ^ r.id.generation; }
};

/// A record that several keep. Use of an empty one is reported as with `ref`, and the game goes on.
template <class T>
class shared : public std::shared_ptr<T> {
public:
    using std::shared_ptr<T>::shared_ptr;
    shared() = default;

    shared(std::shared_ptr<T> its) : std::shared_ptr<T>(std::move(its)) {}

    T* operator->() const {
        if (!*this) throwEmptyReference(typeNameOf<T>());
        return this->get();
    }

    T& operator*() const { return *operator->(); }
};
