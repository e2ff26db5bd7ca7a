#pragma once
#include "platform/reflection/classInfo.h"

/// Which copy each original has: of objects and components, and of the records met so far.
class copyMap {
public:
    std::unordered_map<std::uint32_t, objectBase*> copiesBySlot;  ///< By the original's slot.
    std::unordered_map<void*, std::shared_ptr<void>> recordCopies;
};

/// Copies all fields deep. References and bindings that point into the copied tree point into the copy; others stay.
void copyFields(const classInfo&, const void* from, void* to, copyMap&);
void copyValue(const reflection::valueType&, const void* from, void* to, copyMap&);  ///< One of them.

namespace reflection {
/// A field's value as an argument; empty for lists, records and whatever else an argument cannot hold.
anyValue read(const valueType&, const void* from);
/// False when the field holds another kind. A whole number does for a real one.
bool write(const valueType&, void* to, const anyValue&);
}
