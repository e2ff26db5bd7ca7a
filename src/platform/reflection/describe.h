#pragma once
#include "platform/reflection/anyValue.h"
#include <vector>

namespace reflection {

/// How a value of some type is read, copied and shown: plain data, one for each type.
struct valueType {
    enum kinds : std::uint8_t {
        boolean,
        integer,
        integer64,
        real,
        text,
        vector2,
        vector3,
        rotation,
        color,
        layers,
        enumeration,
        record,
        list,
        booleanList,
        shared,
        reference,
        event
    };

    kinds kind;
    std::uint32_t size;
    std::string_view name;               ///< Of its class or enum; else for messages.
    const valueType* element = nullptr;  ///< Of a list; the argument of an event.
    std::size_t (*count)(const void*) = nullptr;
    void (*resize)(void*, std::size_t) = nullptr;
    void* (*elementAt)(void*, std::size_t) = nullptr;  ///< Of a list; what a shared pointer points to.
    void (*setSharedPointer)(void*, std::shared_ptr<void>) = nullptr;
    std::shared_ptr<void> (*sharedPointer)(const void*) = nullptr;
};

template <class T>
struct describe {
    static_assert(std::is_enum_v<T> || std::is_class_v<T>, "no data can fill this type");
    static constexpr valueType value{std::is_enum_v<T> ? valueType::enumeration : valueType::record, sizeof(T), typeNameOf<T>()};
};

template <>
struct describe<bool> {
    static constexpr valueType value{valueType::boolean, 1, "true or false"};
};

template <>
struct describe<int> {
    static constexpr valueType value{valueType::integer, 4, "a whole number"};
};

template <>
struct describe<std::int64_t> {
    static constexpr valueType value{valueType::integer64, 8, "a whole number"};
};

template <>
struct describe<float> {
    static constexpr valueType value{valueType::real, 4, "a number"};
};

template <>
struct describe<std::string> {
    static constexpr valueType value{valueType::text, sizeof(std::string), "a text"};
};

template <>
struct describe<::vector2> {
    static constexpr valueType value{valueType::vector2, sizeof(::vector2), "[x, y]"};
};

template <>
struct describe<::vector3> {
    static constexpr valueType value{valueType::vector3, sizeof(::vector3), "[x, y, z]"};
};

template <>
struct describe<::rotation> {
    static constexpr valueType value{valueType::rotation, sizeof(::rotation), "[x, y, z] in degrees"};
};

template <>
struct describe<::color> {
    static constexpr valueType value{valueType::color, sizeof(::color), "a colour"};
};

template <>
struct describe<layerMask> {
    static constexpr valueType value{valueType::layers, sizeof(layerMask), "a list of layers"};
};

template <class T>
struct describe<ref<T>> {
    static constexpr valueType value{valueType::reference, sizeof(ref<T>), typeNameOf<T>()};
};

template <class T>
struct describe<std::vector<T>> {
    using items = std::vector<T>;
    static constexpr valueType value{valueType::list, sizeof(items), "a list", &describe<T>::value,
            [](const void* l) { return static_cast<const items*>(l)->size(); },
            [](void* l, std::size_t n) { static_cast<items*>(l)->resize(n); },
            [](void* l, std::size_t i) -> void* { return static_cast<items*>(l)->data() + i; }};
};

template <>
struct describe<std::vector<bool>> {
    static constexpr valueType value{valueType::booleanList, sizeof(std::vector<bool>), "a list of true or false", &describe<bool>::value};
};

template <class T>
struct describe<shared<T>> {
    using pointer = shared<T>;
    static constexpr valueType value{valueType::shared, sizeof(pointer), typeNameOf<T>(), nullptr, nullptr, nullptr,
            [](void* p, std::size_t) -> void* { return static_cast<pointer*>(p)->get(); },
            [](void* p, std::shared_ptr<void> r) { *static_cast<pointer*>(p) = std::static_pointer_cast<T>(std::move(r)); },
            [](const void* p) -> std::shared_ptr<void> { return *static_cast<const pointer*>(p); }};
};

void* castByName(objectBase*, std::string_view className);  ///< The object as that class or interface; null when it is none.
refBase refOf(const anyValue&, std::string_view className);
const void* dataOf(const anyValue&, const valueType&);  ///< Null when it holds something else.

/// What an operation receives for an argument taken from data. Out of line where it can be: the tables are large.
template <class T>
T to(const anyValue& a) {
    if constexpr (std::is_enum_v<T>) return static_cast<T>(to<int>(a));
    else if constexpr (std::is_base_of_v<refBase, T>) return T(refOf(a, describe<T>::value.name));
    else {
        const void* data = dataOf(a, describe<T>::value);
        return data ? *static_cast<const T*>(data) : T();
    }
}

template <>
bool to(const anyValue&);
template <>
int to(const anyValue&);
template <>
float to(const anyValue&);
template <>
std::string to(const anyValue&);
template <>
::vector3 to(const anyValue&);

}
