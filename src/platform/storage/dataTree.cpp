/*
 * Turns JSON text into a tree of linked nodes, and values back into text. The constructor lets the
 * parser of nlohmann::json report to a treeBuilder, which hangs each value straight into the tree
 * without a json object in between. Nodes, keys and texts lie in the tree's memory_ and live as
 * long as it does. A text with a fault is parsed a second time with its trailing commas blanked
 * out; what was built before a remaining fault stays reachable from the root.
 */
#include "platform/storage/dataTree.h"
#include "platform/math/text.h"
#include <algorithm>
#include <charconv>
#include <cstring>
#include <nlohmann/json.hpp>
#include <vector>

const dataNode* dataNode::find(std::string_view name) const {
    if (kind != object) return nullptr;
    const dataNode* found = nullptr;
    // of two the later one counts, as everywhere
    for (const dataNode& part : *this)
        if (part.key == name) found = &part;
    return found;
}

/// Takes what the parser finds, piece by piece, straight into the tree.
struct dataTree::treeBuilder {
    using number_integer_t = std::int64_t;
    using number_unsigned_t = std::uint64_t;
    static constexpr std::size_t maxDepth = 500;  // whoever walks a tree may do it by recursion

    dataTree& tree;

    struct level {
        dataNode* node;
        // The newest part, so that appending needs no walk along the list; null while the level is
        // empty.
        dataNode* last;
    };

    std::vector<level> openLevels;
    std::string_view key_;
    std::vector<dataNode*> sortedParts;

    // Hangs a new node behind the last part of the innermost open level, or makes it the root when
    // none is open. Nodes are never destroyed one by one: memory_ frees them all together with the
    // tree.
    dataNode* add(dataNode::kinds kind) {
        auto* n = new (tree.memory_.allocate(sizeof(dataNode), alignof(dataNode))) dataNode;
        n->kind = kind;
        if (openLevels.empty()) {
            tree.root_ = n;
            return n;
        }
        level& l = openLevels.back();
        if (l.last) l.last->next = n;
        else l.node->first = n;
        l.last = n;
        ++l.node->size;
        // An outer key is used here before the parser reports inner ones, so a single key_ is
        // enough for all levels.
        if (l.node->kind == dataNode::object) n->key = key_;
        return n;
    }

    // The parser's string doesn't outlast the call, so the letters are copied into the tree's
    // memory, with a closing zero.
    const char* copyText(const std::string& s) {
        auto* copy = static_cast<char*>(tree.memory_.allocate(s.size() + 1, 1));
        std::memcpy(copy, s.c_str(), s.size() + 1);
        return copy;
    }

    bool enter(dataNode::kinds kind) {
        // With 500 levels open the next bracket is refused. Returning false ends the parse without
        // a call of parse_error, so the fault is set here.
        if (openLevels.size() == maxDepth) {
            tree.fault_ = "nested too deeply";
            return false;
        }
        dataNode* n = add(kind);
        n->first = nullptr;
        openLevels.push_back({n, nullptr});
        return true;
    }

    // Sorts pointers, not the parts, so the order in the file stays. Equal keys become neighbours
    // and all but one of them are marked: a, b, a is sorted to a, a, b, and the second a gets the
    // flag.
    void markRepeatedKeys(const dataNode& object) {
        if (object.size < 2) return;
        sortedParts.clear();
        for (const dataNode& part : object) sortedParts.push_back(const_cast<dataNode*>(&part));
        std::sort(sortedParts.begin(), sortedParts.end(), [](auto* a, auto* b) { return a->key < b->key; });
        for (std::size_t i = 1; i < sortedParts.size(); ++i)
            if (sortedParts[i]->key == sortedParts[i - 1]->key) sortedParts[i]->hasRepeatedKey = true;
    }

    bool null() {
        add(dataNode::nothing);
        return true;
    }

    bool boolean(bool b) {
        add(dataNode::boolean)->flag = b;
        return true;
    }

    bool number_integer(std::int64_t i) {
        add(dataNode::wholeNumber)->integer = i;
        return true;
    }

    bool number_unsigned(std::uint64_t u) {
        // Whole numbers above INT64_MAX don't fit the node, so 9223372036854775808 is kept as a
        // real number, with the precision of a double.
        if (u > static_cast<std::uint64_t>(INT64_MAX)) return number_float(static_cast<double>(u), {});
        return number_integer(static_cast<std::int64_t>(u));
    }

    bool number_float(double d, const std::string&) {
        add(dataNode::realNumber)->real = d;
        return true;
    }

    bool string(std::string& s) {
        dataNode* n = add(dataNode::text);
        n->letters = copyText(s);
        n->size = static_cast<int>(s.size());
        return true;
    }

    bool binary(std::vector<std::uint8_t>&) { return false; }

    bool start_object(std::size_t) { return enter(dataNode::object); }

    bool start_array(std::size_t) { return enter(dataNode::list); }

    bool key(std::string& s) {
        key_ = {copyText(s), s.size()};
        return true;
    }

    bool end_object() {
        // Only now are all parts known; end_array then closes the level for both kinds.
        markRepeatedKeys(*openLevels.back().node);
        return end_array();
    }

    bool end_array() {
        openLevels.pop_back();
        return true;
    }

    bool parse_error(std::size_t, const std::string&, const std::exception& e) {
        std::string_view what = e.what();  // "[json.exception.parse_error.101] parse error at line 3, column 5: syntax error while …"
        what.remove_prefix(std::min(what.find("] ") + 2, what.size()));
        if (what.starts_with("parse error ")) what.remove_prefix(12);
        tree.fault_ = what;
        return false;
    }
};

/// People leave a comma behind the last entry; the parser would not have it.
static std::string withoutTrailingCommas(std::string_view text) {
    // Commas become spaces and nothing is cut out, so the line and column of a later fault still
    // fit the file.
    std::string out(text);
    std::size_t comma = out.npos;  // the last one, as long as nothing but space and comments follows it
    for (std::size_t i = 0; i < out.size(); ++i) {
        const char c = out[i];
        if (c == ',') comma = i;
        else if (c == '/' && i + 1 < out.size() && out[i + 1] == '/') i = std::min(out.find('\n', i), out.size());
        else if (c == '/' && i + 1 < out.size() && out[i + 1] == '*') i = std::min(out.find("*/", i + 2), out.size() - 1) + 1;
        else if ((c == ']' || c == '}') && comma != out.npos) out[std::exchange(comma, out.npos)] = ' ';
        else if (c == '"') {
            // Skips the text as a whole, since commas, brackets and slashes in it mean nothing. A
            // backslash takes the next character with it, so \" doesn't end the text.
            for (++i; i < out.size() && out[i] != '"'; ++i)
                if (out[i] == '\\') ++i;
            comma = out.npos;
        } else if (c > ' ') comma = out.npos;
    }
    return out;
}

dataTree::dataTree(std::string_view text) : memory_(std::max<std::size_t>(text.size() * 3, 256)) {
    if (text.starts_with("\xEF\xBB\xBF")) text.remove_prefix(3);
    const auto parse = [this](std::string_view t) {
        // Forgets the fault of the first attempt. Its nodes stay in memory_ unused, as the second
        // attempt sets a new root.
        fault_.clear();
        treeBuilder r{*this, {}, {}, {}};
        nlohmann::json::sax_parse(t.data(), t.data() + t.size(), &r, nlohmann::json::input_format_t::json, true, true);
    };
    parse(text);
    if (!fault_.empty()) parse(withoutTrailingCommas(text));
}

// Bytes that are not valid UTF-8 are replaced; by default dump would throw on them.
std::string quoted(std::string_view s) { return nlohmann::json(s).dump(-1, ' ', false, nlohmann::json::error_handler_t::replace); }

std::string floatLiteral(float f) {
    char s[32];
    std::string text(s, std::to_chars(s, s + sizeof s, f).ptr);
    // 2 is written as "2" and becomes "2.0". An exponent, as in 1e+20, already marks a real
    // number, and the n keeps inf and nan as they are.
    if (text.find_first_of(".en") == text.npos) text += ".0";
    return text;
}

static void writeExcerpt(const dataNode& n, std::string& out) {
    constexpr std::size_t maxLength = 60;
    switch (n.kind) {
    case dataNode::nothing: out += "null"; break;
    case dataNode::boolean: out += n.flag ? "true" : "false"; break;
    case dataNode::wholeNumber: out += std::to_string(n.integer); break;
    case dataNode::realNumber: out += toText(static_cast<float>(n.real)); break;
    case dataNode::text: out += quoted(n.asText()); break;
    default:
        out += n.kind == dataNode::list ? "[" : "{ ";
        for (const dataNode& part : n) {
            if (&part != n.first) out += ", ";
            // Measures the whole excerpt, as inner lists write into the same string. Open brackets
            // are still closed after a cut: "[1, 2, …]". A single long text is not shortened.
            if (out.size() > maxLength) {
                out += "…";
                break;
            }
            if (n.kind == dataNode::object) out += quoted(part.key) + ": ";
            writeExcerpt(part, out);
        }
        out += n.kind == dataNode::list ? "]" : " }";
    }
}

std::string excerptOf(const dataNode& n) {
    std::string out;
    writeExcerpt(n, out);
    return out;
}
