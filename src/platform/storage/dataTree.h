#pragma once
#include <cstdint>
#include <memory_resource>
#include <string>
#include <string_view>

/// A value in a data file.
class dataNode {
public:
    enum kinds : std::uint8_t { nothing, boolean, wholeNumber, realNumber, text, list, object };

    kinds kind = nothing;
    bool hasRepeatedKey = false;  ///< Its key stands twice in the same object.
    int size = 0;                 ///< Parts, or bytes of a text.
    std::string_view key;         ///< Of a part of an object.

    union {
        bool flag;
        std::int64_t integer;
        double real;
        const char* letters;
        const dataNode* first;
    };

    const dataNode* next = nullptr;  ///< Its neighbour in the list or object.

    dataNode() : integer(0) {}

    bool isNumber() const { return kind == wholeNumber || kind == realNumber; }

    double asNumber() const { return kind == wholeNumber ? static_cast<double>(integer) : kind == realNumber ? real : 0; }

    std::string_view asText() const {
        return kind == text ? std::string_view(letters, static_cast<std::size_t>(size)) : std::string_view();
    }

    const dataNode* find(std::string_view name) const;  ///< A part of an object by its key; null when there is none.

    // for (const dataNode& part : node)
    class iterator {
    public:
        const dataNode* at;

        const dataNode& operator*() const { return *at; }

        iterator& operator++() {
            at = at->next;
            return *this;
        }

        bool operator!=(iterator o) const { return at != o.at; }
    };

    iterator begin() const { return {kind == list || kind == object ? first : nullptr}; }

    iterator end() const { return {nullptr}; }
};

/// A data file as people write it: JSON, with comments. Reading never throws; what stands before a fault is kept.
class dataTree {
public:
    dataTree() = default;
    explicit dataTree(std::string_view text);
    dataTree(const dataTree&) = delete;

    const dataNode& root() const { return *root_; }

    const std::string& fault() const { return fault_; }  ///< "line 3, column 5: …"; empty when all is well.

private:
    struct treeBuilder;
    std::pmr::monotonic_buffer_resource memory_;
    const dataNode nothing_;
    const dataNode* root_ = &nothing_;
    std::string fault_;
};

std::string quoted(std::string_view);    ///< As a text stands in a data file.
std::string floatLiteral(float);         ///< Exact, and never taken for a whole number: 0.1, 2.0.
std::string excerptOf(const dataNode&);  ///< On one line; long ones are cut, for messages.
