#pragma once
#include "platform/reflection/describe.h"
#include <cstddef>

class component;

/// The moments at which the scene calls a component. Which ones a class overrides stands in its table.
enum class callbackKind : std::uint8_t {
    dataLoaded,
    copiedFrom,
    created,
    allCreated,
    switchedOn,
    start,
    step,
    frame,
    lateFrame,
    beforeDrawing,
    triggerEntered,
    triggerStayed,
    triggerLeft,
    collisionEntered,
    collisionStayed,
    collisionLeft,
    rootMotion,
    ikPass,
    particlesHit,
    becameVisible,
    becameHidden,
    imageDrawn,
    pointerEntered,
    pointerLeft,
    pointerDown,
    pointerUp,
    pointerClicked,
    dragBegan,
    dragged,
    dragEnded,
    wheelTurned,
    switchedOff,
    removedFromScene,
    count
};

/// The generated tables: what data, events, messages and saves know of the classes.
namespace reflection {

struct field {
    std::string_view name;
    std::uint32_t offset;
    const valueType* type;
    std::string_view switchName;  // without which it does nothing
};

struct operation {
    std::string_view name;
    const valueType* parameterType;  ///< Null: no argument.
    void (*call)(void* self, const anyValue&, anyValue* result);
};

struct enumerator {
    std::string_view name;
    int number;
};

struct baseClass {
    std::string_view name;
    std::ptrdiff_t (*offset)();
};

/// One class, record, interface or enumeration.
struct classTable {
    std::string_view name;
    const baseClass* bases;
    int baseCount;
    const field* fields;
    int fieldCount;
    const operation* operations;
    int operationCount;
    const enumerator* enumerators;
    int enumeratorCount;
    std::uint64_t overriddenCallbacks;  ///< One bit a callback.
    objectBase* (*makeObject)();        ///< Of components and assets that are not abstract.
    void* (*makeRecord)();
    void (*freeRecord)(void*);

    std::shared_ptr<void> makeSharedRecord() const { return {makeRecord(), freeRecord}; }
};

/// One per table file.
struct tableRegistration {
    tableRegistration(const classTable*, int count);
};

template <class C, class B>
std::ptrdiff_t offsetOfBase() {
    C* c = reinterpret_cast<C*>(4096);
    return reinterpret_cast<char*>(static_cast<B*>(c)) - reinterpret_cast<char*>(c);
}

constexpr std::uint64_t bit(callbackKind c) { return std::uint64_t{1} << static_cast<int>(c); }

}
