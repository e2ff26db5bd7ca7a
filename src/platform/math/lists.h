#pragma once
#include <algorithm>
#include <iterator>

template <class L, class T>
bool contains(const L& list, const T& what) {
    return std::find(std::begin(list), std::end(list), what) != std::end(list);
}
