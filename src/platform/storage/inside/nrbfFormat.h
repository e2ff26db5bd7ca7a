#pragma once
#include "platform/reflection/classInfo.h"
#include <string>
#include <string_view>

/// What MS-NRBF itself lays down.
namespace nrbf {

enum recordKind : std::uint8_t {
    streamHeader = 0,
    classWithId = 1,
    systemClassWithMembers = 2,
    classWithMembers = 3,
    systemClassWithTypes = 4,
    classWithTypes = 5,
    objectString = 6,
    binaryArray = 7,
    memberPrimitive = 8,
    memberReference = 9,
    objectNull = 10,
    messageEnd = 11,
    binaryLibrary = 12,
    objectNulls256 = 13,
    objectNulls = 14,
    arrayOfPrimitives = 15,
    arrayOfObjects = 16,
    arrayOfStrings = 17
};

/// How a member or an array's items are written.
enum itemKind : std::uint8_t {
    primitiveItem,
    stringItem,
    objectItem,
    systemClassItem,
    classItem,
    objectArrayItem,
    stringArrayItem,
    primitiveArrayItem
};

enum primitiveKind : std::uint8_t {
    noPrimitive = 0,
    boolean = 1,
    byte = 2,
    character = 3,
    decimal = 5,
    real64 = 6,
    int16 = 7,
    int32 = 8,
    int64 = 9,
    int8 = 10,
    real32 = 11,
    timeSpan = 12,
    dateTime = 13,
    uint16 = 14,
    uint32 = 15,
    uint64 = 16
};

/// The platform's list of something, as readers of the format know it: "…List`1[[type, library]]".
inline constexpr std::string_view listClassPrefix = "System.Collections.Generic.List`1[[";
inline constexpr std::string_view ownLibrary = "Antipode, Version=1.0.0.0, Culture=neutral, PublicKeyToken=null";
inline constexpr std::string_view systemLibrary = "mscorlib, Version=4.0.0.0, Culture=neutral, PublicKeyToken=b77a5c561934e089";

/// "inputManager::Axes" is "inputManager+Axes" in a stream, and a namespace ends with a point.
std::string classNameInStream(std::string_view className);

/// What a field is written as (64 bits: a time), if no text, record or list.
constexpr primitiveKind primitiveOf(const reflection::valueType& t) {
    using v = reflection::valueType;
    return t.kind == v::boolean      ? boolean
            : t.kind == v::integer   ? int32
            : t.kind == v::real      ? real32
            : t.kind == v::integer64 ? dateTime
                                     : noPrimitive;
}

}
