#pragma once
#include "platform/math/text.h"
#include "platform/scene/ref.h"
#include <string>
#include <vector>

// Lists whose entries have names. Names match exactly and the first entry of a name wins, unless it says otherwise.

/// The place of the first entry of that name, -1 when there is none. Some records call their name otherwise.
template <class T>
int indexNamed(const std::vector<shared<T>>& list, std::string_view name, std::string T::*nameMember = &T::Name) {
    for (std::size_t i = 0; i < list.size(); ++i)
        if ((*list[i]).*nameMember == name) return static_cast<int>(i);
    return -1;
}

/// The place of the last entry of that name, -1 when there is none.
template <class T>
int lastIndexNamed(const std::vector<shared<T>>& list, std::string_view name, std::string T::*nameMember = &T::Name) {
    for (std::size_t i = list.size(); i-- > 0;)
        if ((*list[i]).*nameMember == name) return static_cast<int>(i);
    return -1;
}

/// The same as `indexNamed` without regard to capital and small letters.
template <class T>
int indexNamedIgnoringCase(const std::vector<shared<T>>& list, std::string_view name, std::string T::*nameMember = &T::Name) {
    const std::string wanted = lowerCase(name);
    for (std::size_t i = 0; i < list.size(); ++i)
        if (const std::string& entryName = (*list[i]).*nameMember; entryName.size() == wanted.size() && lowerCase(entryName) == wanted)
            return static_cast<int>(i);
    return -1;
}

/// The first entry of that name, or none.
template <class T>
shared<T> firstNamed(const std::vector<shared<T>>& list, std::string_view name, std::string T::*nameMember = &T::Name) {
    const int i = indexNamed(list, name, nameMember);
    return i < 0 ? nullptr : list[i];
}

/// The last entry of that name, or none.
template <class T>
shared<T> lastNamed(const std::vector<shared<T>>& list, std::string_view name, std::string T::*nameMember = &T::Name) {
    const int i = lastIndexNamed(list, name, nameMember);
    return i < 0 ? nullptr : list[i];
}

/// A copy of the list without those that are switched off.
template <class T>
std::vector<shared<T>> onlyWhere(std::vector<shared<T>> list, bool T::*enabled) {
    std::erase_if(list, [enabled](const auto& entry) { return !((*entry).*enabled); });
    return list;
}

/// The place after `from` that fits, going round at the end; -1 when none does.
template <class T, class F>
int nextIndexWhere(const std::vector<T>& list, int from, F&& fits) {
    const int count = static_cast<int>(list.size());
    for (int step = 1; step <= count; ++step)
        if (const int i = (from + step) % count; fits(list[i])) return i;
    return -1;
}
