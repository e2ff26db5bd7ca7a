#pragma once
#include "platform/storage/inside/nrbfFormat.h"
#include <memory>
#include <stdexcept>
#include <unordered_map>
#include <vector>

namespace nrbf {

/// Whatever is wrong with a stream; ends its reading.
struct damage : std::runtime_error { using runtime_error::runtime_error; };

/// Reads bytes and never goes past their end.
struct cursor {
    const char *at, *end;
    std::size_t left() const { return static_cast<std::size_t>(end - at); }
    const char* take(std::size_t bytes) {
        if (bytes > left()) throw damage("it ends too early");
        return std::exchange(at, at + bytes);
    }
    template <class T> T get() {
        T value;
        std::memcpy(&value, take(sizeof value), sizeof value);
        return value;
    }
    std::int32_t count() {                    ///< Of things that stand in the stream.
        const auto n = get<std::int32_t>();
        if (n < 0) throw damage("a negative count");
        return n;
    }
    std::string_view letters();
    void skipPrimitive(std::uint8_t kind);
};

/// The description of a class: its members and how they are written.
struct shape {
    struct member { std::string_view name; std::uint8_t item, primitive; };
    std::string_view name;
    std::vector<member> members;
    int number;                               // of the descriptions in a stream
};

/// Something in the stream that can be referred to.
struct object {
    enum kinds : std::uint8_t { instance, array, text } kind;
    std::uint8_t item = 0, primitive = 0;     // of an array
    std::int32_t length = 0;                  // of an array
    std::uint32_t begin = 0, end = 0;         // its members, items or letters
    const shape* type = nullptr;              // of an instance
};

/// Where everything stands: one walk over the whole stream, which checks its build and makes nothing.
class streamIndex {
public:
    explicit streamIndex(std::string_view& data);   ///< `data` then begins after the stream.
    int place(std::int32_t id) const;         ///< In `objects`; throws when there is none.
    cursor read(const object& o) const { return {base_ + o.begin, base_ + o.end}; }
    std::uint32_t offset(const cursor& c) const { return static_cast<std::uint32_t>(c.at - base_); }
    std::vector<object> objects;              // in the order of the stream
    std::int32_t root = 0;
    std::size_t shapeCount() const { return shapes_.size(); }

private:
    int add(std::int32_t id, object);
    void record(cursor&, std::uint8_t kind, int depth);
    void instance(cursor&, std::int32_t id, const shape*, int depth);
    void array(cursor&, std::uint8_t kind, int depth);
    std::int32_t value(cursor&, int depth);   ///< Any but a bare primitive; answers for how many items it stands.
    const shape* describe(cursor&, std::uint8_t kind);
    static void describeItem(cursor&, std::uint8_t item, std::uint8_t& primitive);

    const char* base_;
    std::vector<std::int32_t> places_;        // by number, which nearly all streams count from 1
    std::unordered_map<std::int32_t, std::int32_t> otherPlaces_;
    std::size_t mostCounted_;
    std::vector<std::unique_ptr<shape>> shapes_;
};

}
