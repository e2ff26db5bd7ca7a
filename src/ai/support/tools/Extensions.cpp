/*
 * Cuts, filters and counts plain strings, and flattens a tree of transforms into a list. Each
 * function works only on its arguments and keeps no state, so calls need no order. Splitting at
 * spaces is handed to the general splitter, while the word count walks the text itself and knows
 * other whitespace too.
 */
#include "ai/support/tools/Extensions.h"

namespace PlixModules::PlixUtilities::Extensions {

std::string StringExtensions::FirstCharToUpper(const std::string& input) {
    // Has to come first: the second `substr` would start beyond the end of an empty text.
    if (input.empty()) throw std::invalid_argument("input cannot be empty");
    return upperCase(input.substr(0, 1)) + input.substr(1);
}

std::string StringExtensions::GetWithoutIllegal(const std::string& path) {
    std::string result = path;
    std::erase_if(result, [](char c) { return c == '/' || c == '\0'; });
    return result;
}

std::string StringExtensions::RemoveAfter(const std::string& text, const std::string& marker) {
    // The first marker counts: "a/b/c" with "/" gives "a".
    const auto at = text.find(marker);
    if (at == text.npos) throw std::out_of_range("there is no " + marker + " in " + text);
    return text.substr(0, at);
}

std::vector<std::string> StringExtensions::GetWords(const std::string& text, const std::vector<std::string>& separators) {
    std::vector<std::string> words(1);
    for (std::size_t i = 0; i < text.size();) {
        // At each place the first separator in list order wins, so a longer one must stand ahead
        // of its own beginning: "a, b" gives "a" and "b" with {", ", ","}, but "a" and " b" the
        // other way round. Empty separators are passed over, because they would match everywhere
        // without moving `i` on.
        const auto s = std::find_if(separators.begin(), separators.end(),
                [&](const std::string& one) { return !one.empty() && text.compare(i, one.size(), one) == 0; });
        if (s == separators.end()) words.back() += text[i++];
        else i += s->size(), words.emplace_back();
    }
    // Neighbouring separators, or one at either end, leave empty words behind, which go here.
    std::erase(words, "");
    return words;
}

std::string StringExtensions::RemoveMany(std::string text, const std::vector<std::string>& strings) {
    // Each search begins at the front again, since a removal can join a new match: "aabb" without
    // "ab" becomes "ab", then "".
    for (const std::string& one : strings)
        if (!one.empty())
            for (auto at = text.find(one); at != text.npos; at = text.find(one)) text.erase(at, one.size());
    return text;
}

std::vector<std::string> StringExtensions::GetWordsByWhitespaces(const std::string& text, const std::vector<std::string>&) {
    return GetWords(text, {" "});
}

int StringExtensions::GetWordCount(const std::string& text) {
    int count = 0;
    bool inWord = false;
    for (const char c : text) {
        // `std::isspace` is undefined for negative values, which a plain `char` may have.
        const bool isSpace = std::isspace(static_cast<unsigned char>(c));
        // Only the step from space to word counts, so " a  b" gives 2.
        count += !isSpace && !inWord;
        inWord = !isSpace;
    }
    return count;
}

std::vector<ref<transform>> TransformExtensions::GetTransformsRecursive(const ref<transform>& from, std::vector<ref<transform>> list) {
    // A parent goes in ahead of its children. `TransformValuesCopy` pairs two such lists by index
    // and relies on this order.
    list.push_back(from);
    for (transform* child : from->children()) list = GetTransformsRecursive(child, std::move(list));
    return list;
}

}
