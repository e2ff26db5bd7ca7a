#include "platform/storage/inside/nrbfFormat.h"

std::string nrbf::classNameInStream(std::string_view name) {
    std::string out;
    std::size_t from = 0;
    for (std::size_t cut; (cut = name.find("::", from)) != name.npos; from = cut + 2)
        out.append(name.substr(from, cut - from)).push_back(findClass(name.substr(0, cut)) ? '+' : '.');
    return out.append(name.substr(from));
}
