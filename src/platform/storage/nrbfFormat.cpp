#include "platform/storage/inside/nrbfFormat.h"

std::string nrbf::streamName(std::string_view name) {
    std::string out;
    std::size_t from = 0;
    for (std::size_t cut; (cut = name.find("::", from)) != name.npos; from = cut + 2)
        out.append(name.substr(from, cut - from)).push_back(findClass(name.substr(0, cut)) ? '+' : '.');
    return out.append(name.substr(from));
}

nrbf::primitiveKind nrbf::primitiveOf(const reflection::valueType& t) {
    using v = reflection::valueType;
    switch (t.kind) {
    case v::boolean: return boolean;
    case v::integer: return int32;
    case v::real: return real32;
    case v::wide: return dateTime;
    default: return noPrimitive;
    }
}
