#pragma once
#include "platform/reflection/classInfo.h"
#include <cstring>

/// One listener of an event: a target, one of its operations, and the argument, fixed or the event's own.
struct binding {
    ref<objectBase> target;
    const reflection::operation* operation = nullptr;
    std::ptrdiff_t baseOffset = 0;  ///< Of the class that declares the operation, in the target.
    anyValue fixedArgument;
    bool passesEventArgument = true;
};

/// Runs an operation that was found by name. What it throws is logged: whoever raised the event or sent the message,
/// and all other receivers, go on.
void callOperation(objectBase& target, const classInfo::boundOperation&, const anyValue&);

/// What all events share: an ordered list of listeners that data binds.
class eventBase {
public:
    bool hasListener() const { return listeners_ && !listeners_->empty(); }

    /// Binds an operation by name, with an argument of its own; false when the target has none that takes it.
    bool bindWithArgument(const ref<objectBase>& target, std::string_view operation, anyValue fixedArgument);
    void add(binding);
    void remove(const ref<objectBase>& target);  ///< All that it listens with.

    void clear() { listeners_ = nullptr; }

    const std::vector<binding>& listeners() const;
    void assign(std::vector<binding>);

protected:
    bool bindForwardingArgument(const ref<objectBase>& target, std::string_view operation, const anyValue& exampleArgument);
    void raise(const anyValue& eventArgument) const;

private:
    shared<const std::vector<binding>> listeners_;  // a call in progress keeps the list it walks
};

/// Raised by calling it: `openEvent();`, `amountEvent(5);`. Listeners run inside the call, in order.
template <class... A>
class event : public eventBase {
public:
    static_assert(sizeof...(A) <= 1, "an event passes nothing or one value");

    void operator()(A... a) const {
        if (hasListener()) raise(anyValue(a...));
    }

    /// Binds an operation by name; false when the target has none that takes what the event passes.
    bool bind(const ref<objectBase>& target, std::string_view operation) {
        return bindForwardingArgument(target, operation, anyValue(std::remove_cvref_t<A>()...));
    }
};

template <>
struct reflection::describe<event<>> {
    static constexpr valueType value{valueType::event, sizeof(event<>), "event"};
};

template <class A>
struct reflection::describe<event<A>> {
    static constexpr valueType value{valueType::event, sizeof(event<>), "event", &describe<A>::value};
};

/// A call that can be kept, compared and taken out of a list: same object, same operation, equal.
template <class... A>
class delegate {
public:
    delegate() = default;

    template <class C, class B>
    delegate(C* object, void (B::*member)(A...)) : target_(object),
                                                   self_(static_cast<B*>(object)) {
        static_assert(sizeof member <= sizeof member_);
        std::memcpy(member_, &member, sizeof member);
        call_ = [](void* self, const void* m, A... a) {
            void (B::*f)(A...);
            std::memcpy(&f, m, sizeof f);
            (static_cast<B*>(self)->*f)(a...);
        };
    }

    void operator()(A... a) const {
        if (target_) call_(self_, member_, a...);
    }

    explicit operator bool() const { return bool(target_); }

    bool operator==(const delegate& o) const {
        return target_ == o.target_ && call_ == o.call_ && !std::memcmp(member_, o.member_, sizeof member_);
    }

    std::size_t hash() const {
        std::size_t h = std::hash<ref<objectBase>>()(target_);
        for (char c : member_) h = h * 31 + static_cast<unsigned char>(c);
        return h;
    }

private:
    ref<objectBase> target_;
    void* self_ = nullptr;
    void (*call_)(void*, const void*, A...) = nullptr;
    char member_[16] = {};
};

template <class... A>
struct std::hash<delegate<A...>> {
    std::size_t operator()(const ::delegate<A...>& a) const { return a.hash(); }
};
