#include "platform/math/text.h"
#include <algorithm>
#include <charconv>
#include <cmath>

std::string toText(bool b) { return b ? "True" : "False"; }

std::string toText(int i) { return std::to_string(i); }

std::string toText(float f) {
    if (std::isnan(f)) return "NaN";
    if (std::isinf(f)) return f > 0 ? "Infinity" : "-Infinity";
    char s[64];
    const auto end = std::to_chars(s, s + sizeof s, f, std::chars_format::general, 7).ptr;
    return {s, end};
}

std::string toText(float f, int decimals) {
    if (!std::isfinite(f)) return toText(f);
    char s[128];
    const auto end = std::to_chars(s, s + sizeof s, f, std::chars_format::fixed, std::clamp(decimals, 0, 20)).ptr;
    return {s, end};
}

template <class T>
static bool parse(std::string_view s, T& result) {
    if (s.starts_with('+')) s.remove_prefix(1);
    T parsed{};
    const auto [end, error] = std::from_chars(s.data(), s.data() + s.size(), parsed);
    if (error != std::errc() || end != s.data() + s.size()) return false;
    result = parsed;
    return true;
}

bool parseNumber(std::string_view s, float& result) { return parse(s, result); }

bool parseInteger(std::string_view s, int& result) { return parse(s, result); }

static std::string changeCase(std::string_view s, char from, char to) {
    std::string r(s);
    for (char& c : r)
        if (c >= from && c <= from + 25) c = static_cast<char>(c - from + to);
    return r;
}

std::string lowerCase(std::string_view s) { return changeCase(s, 'A', 'a'); }

std::string upperCase(std::string_view s) { return changeCase(s, 'a', 'A'); }
