/*
 * Each "::" becomes a plus when findClass knows the whole name before it, and a point when it does
 * not.
 */
#include "platform/storage/inside/nrbfFormat.h"

std::string nrbf::classNameInStream(std::string_view className) {
    std::string out;
    std::size_t from = 0;
    for (std::size_t cut; (cut = className.find("::", from)) != className.npos; from = cut + 2)
        out.append(className.substr(from, cut - from)).push_back(findClass(className.substr(0, cut)) ? '+' : '.');
    return out.append(className.substr(from));
}
