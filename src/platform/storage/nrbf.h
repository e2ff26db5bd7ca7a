#pragma once
#include "platform/reflection/describe.h"
#include <optional>

// Graphs of records as MS-NRBF streams, the published binary format of object graphs. Every public field of a record is a
// member of the same name, in the order of declaration; a record inside a class is called "class+record". Fields may be
// bool, int, float, std::string, enumerations, lists and shared records; a std::int64_t is a point in time. An empty text
// is written as null. A record that two fields share is one object in the stream, too.

namespace nrbf {
std::string write(const reflection::valueType&, const void* value);
/// Why it cannot be read, or an empty text; `data` then begins after the stream.
std::string read(std::string_view& data, const reflection::valueType&, void* value);
}

/// One complete stream. Several may follow each other in a file.
template <class T>
std::string toNrbf(const T& value) {
    return nrbf::write(reflection::describe<T>::value, &value);
}

/// Reads the stream that `data` begins with and leaves what follows it. The data is not trusted: it can fill nothing but T,
/// costs no more time and memory than its size warrants, and on any damage the answer is empty and `fault` tells why.
template <class T>
std::optional<T> fromNrbf(std::string_view& data, std::string& fault) {
    T value;
    fault = nrbf::read(data, reflection::describe<T>::value, &value);
    return fault.empty() ? std::optional<T>(std::move(value)) : std::nullopt;
}
