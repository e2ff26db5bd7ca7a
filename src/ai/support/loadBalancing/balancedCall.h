#pragma once
#include "platform/scene/component.h"

namespace PlixModules::PlixLoadBalancer {

/// What gets turns: an operation of an object, which takes the time since its last turn, or -1 when nobody asked for it.
/// `balancedCall::to<&LodHandler::UpdateLod>(this)`. Same object, same operation: equal.
class balancedCall {
public:
    balancedCall() = default;

    template <auto operation, class C>
    static balancedCall to(C* object) {
        balancedCall c;
        c.target_ = object;
        c.operation_ = &operationEntry<operation, C>;
        return c;
    }

    void operator()(float deltaTime) const {
        if (target_) callUnchecked(deltaTime);
    }

    /// Its object must live.
    void callUnchecked(float deltaTime) const { operation_->call(static_cast<objectBase*>(target_.pointer), deltaTime); }

    explicit operator bool() const { return bool(target_); }  ///< Its object lives.

    bool awaitsStart() const {  ///< Its object has only just come.
        const auto* const c = dynamic_cast<component*>(target_.get());
        return c && c->awaitsStart();
    }

    const ref<objectBase>& target() const { return target_; }

    std::string_view typeName() const {  ///< Of its object.
        const std::string_view full = target_ ? target_->type().name : std::string_view();
        return full.substr(full.rfind(':') + 1);
    }

    /// "LodHandler.UpdateLod"
    std::string qualifiedName() const { return std::string(typeName()) + "." + std::string(operation_ ? operation_->name : ""); }

    bool operator==(const balancedCall& o) const { return target_ == o.target_ && operationId() == o.operationId(); }

    std::size_t hash() const { return std::hash<ref<objectBase>>()(target_) ^ std::hash<const void*>()(operationId()); }

private:
    struct operation {
        void (*call)(objectBase*, float);
        std::string_view name;
    };

    const void* operationId() const { return operation_ ? operation_->name.data() : nullptr; }  // the same for base and derived classes

    template <class B>
    static void callOn(void (B::*act)(float), std::type_identity_t<B>* self, float deltaTime) {
        (self->*act)(deltaTime);
    }

    /// "UpdateLod", from how the compiler spells the operation.
    template <auto act>
    static constexpr std::string_view operationName() {
        std::string_view s = __PRETTY_FUNCTION__;
        s.remove_prefix(s.find("act = "));
        s = s.substr(0, s.find_first_of(";]"));
        return s.substr(s.rfind("::") + 2);
    }
    template <auto act, class C>
    static constexpr operation operationEntry{
            [](objectBase* self, float deltaTime) { callOn(act, static_cast<C*>(self), deltaTime); }, operationName<act>()};

    ref<objectBase> target_;
    const operation* operation_ = nullptr;
};

}

template <>
struct std::hash<PlixModules::PlixLoadBalancer::balancedCall> {
    std::size_t operator()(const PlixModules::PlixLoadBalancer::balancedCall& c) const { return c.hash(); }
};
