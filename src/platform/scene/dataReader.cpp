#include "platform/scene/dataReader.h"
#include "platform/log.h"
#include "platform/math/curve.h"
#include "platform/math/text.h"
#include "platform/reflection/classInfo.h"
#include "platform/reflection/liveFlag.h"
#include "platform/scene/layers.h"
#include "platform/scene/loading.h"
#include "platform/storage/files.h"
#include <algorithm>
#include <cfloat>
#include <climits>
#include <map>

using namespace reflection;

const dataNode& dataReader::adoptTree(std::unique_ptr<dataTree> tree) {
    trees_.push_back(std::move(tree));
    if (!trees_.back()->fault().empty()) reportFault(trees_.back()->fault());
    return trees_.back()->root();
}

const dataNode& dataReader::parse(std::string_view text) { return adoptTree(std::make_unique<dataTree>(text)); }

const dataNode* dataReader::read(const std::string& path) {
    const auto text = readFile(path);
    if (text) return &parse(*text);
    reportFault("cannot be read");
    return nullptr;
}

std::string dataReader::locationPrefix() const {
    std::string field;
    for (const pathScope* w = scope_; w; w = w->outer_) {
        const std::string step = w->index_ < 0 ? std::string(w->name_) : "[" + std::to_string(w->index_) + "]";
        field = field.empty() || field[0] == '[' ? step + field : step + "." + field;
    }
    const std::string who = ownerLabel();
    return file_ + ": " + who + (who.empty() ? "" : ": ") + field + (field.empty() ? "" : ": ");
}

void dataReader::reportFault(const std::string& what) {
    ++faultCount_;
    logError(locationPrefix() + what);
}

std::string dataReader::suggestion(std::string_view wrong, const std::vector<std::string_view>& known) {
    const std::string near = similarName(wrong, known);
    return near.empty() ? "" : ", did you mean " + near + "?";
}

/// Where no name is close, all that there are help; of a class with very many, the first ones.
std::string dataReader::suggestionOrAll(std::string_view wrong, const std::vector<std::string_view>& known) {
    constexpr std::size_t most = 30;
    std::string all = suggestion(wrong, known);
    if (!all.empty()) return all;
    for (std::size_t i = 0; i < std::min(known.size(), most); ++i) all += (i ? ", " : "; there are ") + std::string(known[i]);
    return known.size() > most ? all + " and " + std::to_string(known.size() - most) + " more" : all;
}

void dataReader::reportMismatch(const valueType& t, const dataNode& found) {
    reportFault("expected " + std::string(t.name) + ", found " + excerptOf(found));
}

void dataReader::readField(const classInfo& c, void* to, const dataNode& part) {
    const pathScope w(*this, part.key);
    if (part.hasRepeatedKey) reportFault("stands twice");
    if (const auto* f = c.findField(part.key)) {
        readValue(*f->type, static_cast<char*>(to) + f->offset, part);
        return;
    }
    std::vector<std::string_view> names;
    for (auto& known : c.fields) names.push_back(known.name);
    reportFault("no such field" + suggestionOrAll(part.key, names));
}

void dataReader::readFields(const classInfo& c, void* to, const dataNode& from) {
    if (from.kind != dataNode::object) return reportFault("expected { settings }, found " + excerptOf(from));
    for (const dataNode& part : from) readField(c, to, part);
    if (isChecking) checkSwitches(c, to, from);
}

/// "timeLimit" counts only with "useTimeLimit", "extraTime" with "giveExtraTime", "currentMark"
/// with "useMark", others as `onlyWith` says. Data that say themselves that it is off mean it.
void dataReader::checkSwitches(const classInfo& c, void* object, const dataNode& from) {
    for (const dataNode& part : from) {
        const bool isOff = part.kind == dataNode::boolean && !part.flag, isZero = part.isNumber() && part.asNumber() == 0,
                   isEmpty = part.kind == dataNode::list && !part.size;
        if (isOff || isZero || isEmpty || part.kind == dataNode::nothing) continue;
        std::string suffix(part.key.substr(part.key.starts_with("current") ? 7 : 0));
        if (!suffix.empty()) suffix[0] = static_cast<char>(std::toupper(suffix[0]));
        std::vector<std::string> switchNames{"use" + suffix, "set" + suffix, "give" + suffix};
        if (const auto* setting = c.findField(part.key)) switchNames.emplace_back(setting->switchName);
        for (const std::string& switchName : switchNames) {
            const auto* f = c.findField(switchName);
            if (!f || f->type->kind != valueType::boolean || *reinterpret_cast<const bool*>(static_cast<char*>(object) + f->offset)
                    || from.find(switchName))
                continue;
            const pathScope w(*this, part.key);
            reportFault("counts only with \"" + switchName + "\": true; say false if something else switches it on");
        }
    }
}

/// The numbers of a list of exactly so many, as [1, 2, 3].
static bool readNumbers(const dataNode& n, float* to, int count) {
    if (n.kind != dataNode::list || n.size != count) return false;
    for (const dataNode& part : n) {
        if (!part.isNumber() || std::fabs(part.asNumber()) > FLT_MAX) return false;
        *to++ = static_cast<float>(part.asNumber());
    }
    return true;
}

bool dataReader::readValue(const valueType& t, void* to, const dataNode& from) {
    const int faultsBefore = faultCount_;
    float f[4];
    switch (t.kind) {
    case valueType::boolean:
        if (from.kind == dataNode::boolean && &t != &describe<liveFlag>::value) *static_cast<bool*>(to) = from.flag;
        else reportMismatch(t, from);
        break;
    case valueType::integer:
        if (from.kind == dataNode::wholeNumber && from.integer >= INT_MIN && from.integer <= INT_MAX)
            *static_cast<int*>(to) = static_cast<int>(from.integer);
        else reportMismatch(t, from);
        break;
    case valueType::integer64:
        if (from.kind == dataNode::wholeNumber) *static_cast<std::int64_t*>(to) = from.integer;
        else reportMismatch(t, from);
        break;
    case valueType::real:
        if (from.isNumber() && std::fabs(from.asNumber()) <= FLT_MAX) *static_cast<float*>(to) = static_cast<float>(from.asNumber());
        else reportMismatch(t, from);
        break;
    case valueType::text:
        if (from.kind == dataNode::text) *static_cast<std::string*>(to) = from.asText();
        else reportMismatch(t, from);
        if (isChecking) noteNameForCheck(from.asText());
        break;
    case valueType::vector2:
        if (readNumbers(from, f, 2)) *static_cast<::vector2*>(to) = {f[0], f[1]};
        else reportMismatch(t, from);
        break;
    case valueType::vector3:
        if (readNumbers(from, f, 3)) *static_cast<::vector3*>(to) = {f[0], f[1], f[2]};
        else reportMismatch(t, from);
        break;
    case valueType::rotation:
        if (readNumbers(from, f, 3)) *static_cast<::rotation*>(to) = ::rotation::fromEuler(f[0], f[1], f[2]);
        else reportMismatch(t, from);
        break;
    case valueType::color: readColor(*static_cast<::color*>(to), from); break;
    case valueType::layers:
        readLayers(*static_cast<layerMask*>(to), from);
        if (isChecking) checkRequiredLayers(*static_cast<layerMask*>(to));
        break;
    case valueType::enumeration: readEnumeration(t, to, from); break;
    case valueType::record:
        if (&t == &describe<curve>::value && from.kind != dataNode::object) readCurve(*static_cast<curve*>(to), from);
        else readFields(*findClass(t.name), to, from);
        break;
    case valueType::shared:
        if (from.kind == dataNode::nothing) {
            t.setSharedPointer(to, nullptr);
            break;
        }
        if (!t.elementAt(to, 0)) t.setSharedPointer(to, findClass(t.name)->table.makeSharedRecord());
        readFields(*findClass(t.name), t.elementAt(to, 0), from);
        break;
    case valueType::list: readList(t, to, from); break;
    case valueType::booleanList: readBooleanList(t, *static_cast<std::vector<bool>*>(to), from); break;
    case valueType::reference: readReference(t, *static_cast<refBase*>(to), from); break;
    case valueType::event: readListeners(t, *static_cast<eventBase*>(to), from); break;
    }
    return faultCount_ == faultsBefore;
}

void dataReader::readEnumeration(const valueType& t, void* to, const dataNode& from) {
    const classTable& e = findClass(t.name)->table;
    std::vector<std::string_view> names;
    for (int i = 0; i < e.enumeratorCount; ++i) {
        const enumerator& x = e.enumerators[i];
        if (from.kind == dataNode::text ? from.asText() == x.name : from.kind == dataNode::wholeNumber && from.integer == x.number) {
            *static_cast<int*>(to) = x.number;
            return;
        }
        names.push_back(x.name);
    }
    reportFault("no " + std::string(t.name) + " is called " + excerptOf(from) + suggestionOrAll(from.asText(), names));
}

/// What the entries are called: the first text of each.
std::vector<std::string_view> dataReader::entryNames(const valueType& t, void* list) {
    if (t.kind != valueType::list || (t.element->kind != valueType::record && t.element->kind != valueType::shared)) return {};
    const auto& fields = findClass(t.element->name)->fields;
    const auto first = std::ranges::find(fields, valueType::text, [](const auto& f) { return f.type->kind; });
    if (first == fields.end()) return {};
    std::vector<std::string_view> names(t.count(list));
    for (std::size_t i = 0; i < names.size(); ++i) {
        void* const entry = t.element->kind == valueType::shared ? t.element->elementAt(t.elementAt(list, i), 0) : t.elementAt(list, i);
        if (entry) names[i] = *reinterpret_cast<std::string*>(static_cast<char*>(entry) + first->offset);
    }
    return names;
}

/// [ … ] replaces a list; { "0": … } or { "name": … } changes single entries, { "+": [ … ] } adds to its end.
/// `readEntry` is told the index of each: where it is the next free one, the list grows.
template <class EntryReader>
void dataReader::readEntries(const valueType& t, void* to, const dataNode& from, std::size_t size, EntryReader&& readEntry) {
    int count = static_cast<int>(size);
    const auto add = [&](const dataNode& all) {
        int writtenIndex = 0;
        for (const dataNode& part : all) {
            const pathScope w(*this, writtenIndex++);
            readEntry(static_cast<std::size_t>(count++), part);
        }
    };
    if (from.kind == dataNode::list) return add(from);
    for (const dataNode& part : from) {
        const pathScope w(*this, part.key, pathScope::namedEntry);
        if (part.key == "+" && part.kind == dataNode::list) {
            add(part);
            continue;
        }
        const std::vector<std::string_view> known = entryNames(t, to);
        int i = static_cast<int>(std::ranges::find(known, part.key) - known.begin());
        // an index into an empty list is a mistake, but a listener may be added so
        const bool canGrow = count || t.kind == valueType::event;
        const auto parseIndex = [&] { return canGrow && parseInteger(part.key, i) && i >= 0 && i <= count; };  // `i == count` appends one
        if (i == static_cast<int>(known.size()) && !parseIndex()) {
            reportFault("the list has " + std::to_string(count) + " entries, counted from 0, and none of this name"
                    + suggestionOrAll(part.key, known));
            continue;
        }
        readEntry(static_cast<std::size_t>(i), part);
        count = std::max(count, i + 1);
    }
}

static bool isListOrObject(const dataNode& n) { return n.kind == dataNode::list || n.kind == dataNode::object; }

void dataReader::readList(const valueType& t, void* to, const dataNode& from) {
    if (!isListOrObject(from)) return reportMismatch(t, from);
    if (from.kind == dataNode::list) t.resize(to, 0);
    readEntries(t, to, from, t.count(to), [&](std::size_t i, const dataNode& part) {
        if (i == t.count(to)) t.resize(to, i + 1);
        readValue(*t.element, t.elementAt(to, i), part);
    });
    if (t.element->kind != valueType::shared) return;
    std::size_t kept = 0;  // nobody expects an entry that is `null`
    for (std::size_t i = 0; i < t.count(to); ++i)
        if (auto entry = t.element->sharedPointer(t.elementAt(to, i)))
            t.element->setSharedPointer(t.elementAt(to, kept++), std::move(entry));
    t.resize(to, kept);
}

void dataReader::readBooleanList(const valueType& t, std::vector<bool>& to, const dataNode& from) {
    if (!isListOrObject(from)) return reportMismatch(t, from);
    if (from.kind == dataNode::list) to.clear();
    readEntries(t, &to, from, to.size(), [&](std::size_t i, const dataNode& part) {
        bool state = false;
        readValue(part, state);
        if (i == to.size()) to.push_back(state);
        else to[i] = state;
    });
}

/// [ { "on": "../lamp", "call": "setActive", "with": true }, … ]
void dataReader::readListeners(const valueType& t, eventBase& to, const dataNode& from) {
    if (from.find("call")) return reportFault("its listeners stand in a list: [ { \"call\": … } ]");
    if (!isListOrObject(from)) return reportFault("expected [ { \"on\": …, \"call\": … } ], found " + excerptOf(from));
    auto all = from.kind == dataNode::list ? std::vector<binding>() : to.listeners();
    readEntries(t, &to, from, all.size(), [&](std::size_t i, const dataNode& part) {
        if (i == all.size()) all.emplace_back();
        if (binding b; readListener(t, b, part)) all[i] = std::move(b);
    });
    std::erase_if(all, [](const binding& b) { return !b.operation; });  // these were faults
    to.assign(std::move(all));
}

/// [1, 0.5, 0], [1, 0.5, 0, 1], "#ff8000" or "#ff8000ff".
void dataReader::readColor(color& to, const dataNode& from) {
    float f[4] = {1, 1, 1, 1};
    if (readNumbers(from, f, 3) || readNumbers(from, f, 4)) {
        to = {f[0], f[1], f[2], f[3]};
        return;
    }
    const std::string_view s = from.asText();
    const auto digit = [](char c) {
        return c >= '0' && c <= '9' ? c - '0' : c >= 'a' && c <= 'f' ? c - 'a' + 10 : c >= 'A' && c <= 'F' ? c - 'A' + 10 : -1;
    };
    if ((s.size() != 7 && s.size() != 9) || s[0] != '#' || std::any_of(s.begin() + 1, s.end(), [&](char c) { return digit(c) < 0; }))
        return reportFault("expected a colour as [r, g, b], [r, g, b, a] or \"#rrggbb\", found " + excerptOf(from));
    for (std::size_t i = 1; i < s.size(); i += 2) f[i / 2] = static_cast<float>(digit(s[i]) * 16 + digit(s[i + 1])) / 255;
    to = {f[0], f[1], f[2], f[3]};
}

/// ["Default", 9], one name of a layer or a set, "all", or the bits as a number.
void dataReader::readLayers(layerMask& to, const dataNode& from) {
    if (from.kind == dataNode::wholeNumber && from.integer >= -1 && from.integer <= UINT_MAX) {
        to.bits = static_cast<unsigned>(from.integer);
        return;
    }
    if (from.asText() == "all") {
        to = layerMask::all;
        return;
    }
    unsigned bits = 0;
    const auto add = [&](const dataNode& n) {
        const unsigned named = n.kind != dataNode::wholeNumber ? layersCalled(n.asText()).bits
                : n.integer >= 0 && n.integer < 32             ? 1u << n.integer
                                                               : 0;
        if (named) bits |= named;
        else reportFault("no layer " + excerptOf(n) + suggestion(n.asText(), layerAndSetNames()));
    };
    if (from.kind == dataNode::text) add(from);
    else if (from.kind == dataNode::list)
        for (const dataNode& part : from) add(part);
    else return reportFault("expected layers as [\"Default\", 9] or \"all\", found " + excerptOf(from));
    to.bits = bits;
}

/// [[time, value], …] with straight lines between, or [time, value, slope before, slope after]; one number holds always.
void dataReader::readCurve(curve& to, const dataNode& from) {
    if (from.isNumber()) {
        to.keys = {{0, static_cast<float>(from.asNumber())}};
        return;
    }
    if (from.kind != dataNode::list) return reportFault("expected a curve as [[time, value], …], found " + excerptOf(from));
    to.keys.clear();
    std::vector<bool> straight;
    for (const dataNode& part : from) {
        float f[4] = {};
        if (!readNumbers(part, f, 2) && !readNumbers(part, f, 4)) {
            reportFault("expected [time, value], found " + excerptOf(part));
            continue;
        }
        if (!to.keys.empty() && f[0] < to.keys.back().time) {
            reportFault("the time " + toText(f[0]) + " comes after a later one");
            continue;
        }
        to.keys.push_back({f[0], f[1], f[2], f[3]});
        straight.push_back(part.size == 2);
    }
    for (std::size_t i = 1; i < to.keys.size(); ++i) {
        auto &a = to.keys[i - 1], &b = to.keys[i];
        const float slope = b.time > a.time ? (b.value - a.value) / (b.time - a.time) : 0;
        if (straight[i - 1]) a.outSlope = slope;
        if (straight[i]) b.inSlope = slope;
    }
}
