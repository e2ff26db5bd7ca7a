/*
 * Writes scene objects with their components, and assets, as JSON text. One dumper serves one
 * dump: it walks the objects from parent to children and turns each reflected field into text by
 * its kind. Unless everything is asked for, a field is left out when its text equals that of a
 * freshly made object of the same class. References become asset files, paths seen from the object
 * being written, or ids where names would lead to another sibling. An id may be handed out after
 * its object was written, so the text is built again until no new ids appear, and is indented
 * last.
 */
#include "platform/scene/dump.h"
#include "platform/scene/layers.h"
#include "platform/scene/scene.h"
#include "platform/storage/dataTree.h"

using namespace reflection;

/// One object of each class as it is made, to compare with.
static const void* defaultObjectOf(const classInfo& c) {
    // The map is never destroyed, so what is made here lasts until the program ends and is reused
    // by later dumps.
    static auto& all = *new std::unordered_map<const classInfo*, const void*>;
    const void*& cachedObject = all[&c];
    // The dynamic_cast to void* gives the start of the whole object, from which the field offsets
    // count; a base class pointer may point elsewhere. A class that can make neither an object nor
    // a record stays null.
    if (!cachedObject)
        cachedObject = c.table.makeObject ? dynamic_cast<void*>(c.table.makeObject()) : c.table.makeRecord ? c.table.makeRecord() : nullptr;
    return cachedObject;
}

class dumper {
public:
    dumper(const sceneObject* top, dumpScope what) : top_(top), everything_(what == dumpScope::everything) {}

    /// Again when some were found that only an id can name: it must stand with them.
    std::string objectsText(const std::vector<transform*>& all) {
        std::string out;
        std::size_t previousIdCount;
        // Say the first object shares its name with an earlier sibling and a later one refers to
        // it: pass one writes it without an id and hands out "#1", pass two writes "id": "1" with
        // it, finds nothing new and ends the loop. Ids are kept between passes, so the numbers
        // stay the same.
        do {
            previousIdCount = ids_.size();
            out.clear();
            for (const transform* t : all) out += (out.empty() ? "" : ",\n") + objectText(t->object());
        } while (ids_.size() > previousIdCount);
        return indented(out);
    }

    std::string fileText(const asset& a) { return indented(recordText(a.type(), dynamic_cast<const void*>(&a))) + "\n"; }

private:
    std::string objectText(const sceneObject& o) {
        // Paths in this object's components start from here. The recursion into children moves it
        // on and nothing sets it back, so the components must be written before the children.
        currentObject_ = &o;
        std::string parts;
        const transform& t = o.transform;
        // An empty default text equals no written value, so this entry is always there; the same
        // goes for the id, the components and the children below.
        addUnlessDefault(parts, "name", quoted(o.name), "");
        if (const auto id = ids_.find(&o); id != ids_.end()) addUnlessDefault(parts, "id", quoted(id->second), "");
        addUnlessDefault(parts, "active", o.isActive() ? "true" : "false", "true");
        addUnlessDefault(parts, "tag", quoted(o.tag()), "\"Untagged\"");
        addUnlessDefault(parts, "layer", layerName(o.layer()).empty() ? std::to_string(o.layer()) : quoted(layerName(o.layer())),
                layerName(0).empty() ? "0" : quoted(layerName(0)));
        addUnlessDefault(parts, "localPosition", valueText(t.localPosition()), "[0, 0, 0]");
        addUnlessDefault(parts, "localRotation", valueText(t.localRotation()), "[0, 0, 0]");
        addUnlessDefault(parts, "localScale", valueText(t.localScale()), "[1, 1, 1]");
        for (const component* c : o.components()) {
            std::string settings;
            // A class that reflects its own "enabled" field gets it from addFields; writing it
            // here too would give the key twice.
            if (!c->type().findField("enabled")) addUnlessDefault(settings, "enabled", c->isEnabled() ? "true" : "false", "true");
            addFields(settings, c->type(), dynamic_cast<const void*>(c));
            addUnlessDefault(parts, nameOnObject(*c), braces(settings), "");
        }
        std::string below;
        for (const transform* child : t.children()) below += (below.empty() ? "\n" : ",\n") + objectText(child->object());
        if (!below.empty()) addUnlessDefault(parts, "children", "[" + below + "\n]", "");
        return braces(parts);
    }

    // Compares texts, not values, so a default must be spelled exactly as the writers below spell
    // it: "[1, 1, 1]", not "[1.0, 1.0, 1.0]".
    void addUnlessDefault(std::string& to, std::string_view name, const std::string& currentText, std::string_view defaultText) {
        if (everything_ || currentText != defaultText) to += (to.empty() ? "\n" : ",\n") + quoted(name) + ": " + currentText;
    }

    /// At the end and once, or the innermost lines would be copied for each brace around them. A line that ends in an open
    /// bracket opens one level, whatever else it holds.
    static std::string indented(std::string_view lines) {
        std::string out;
        out.reserve(lines.size() * 2);
        for (std::size_t level = 0; !lines.empty();) {
            // Takes the line with its newline. Without one, find gives npos, min picks size - 1,
            // and the last line runs to the end.
            const std::size_t end = std::min(lines.find('\n'), lines.size() - 1) + 1;
            const std::string_view line = lines.substr(0, end), text = line.substr(0, line.find('\n'));
            lines.remove_prefix(end);
            // Closing comes before the indent and opening after it, so both brackets of a pair
            // stand at the same depth. A line such as "}, {" goes down and up again, and "[{"
            // counts as one level, which the matching "}]" takes back.
            if (text.starts_with('}') || text.starts_with(']')) --level;
            out.append(2 * level, ' ') += line;
            if (text.ends_with('{') || text.ends_with('[')) ++level;
        }
        return out;
    }

    static std::string braces(const std::string& parts) { return parts.empty() ? "{}" : "{" + parts + "\n}"; }

    void addFields(std::string& to, const classInfo& c, const void* from) {
        // The pointer stays good although a nested record may add its own class to defaultTexts_
        // during the loop: unordered_map keeps its elements in place when it grows.
        const std::vector<std::string>* defaultTexts = everything_ ? nullptr : &defaultTextsOf(c);
        std::size_t i = 0;
        for (const field& f : c.fields) {
            const std::string currentText = valueText(*f.type, static_cast<const char*>(from) + f.offset);
            // The default texts stand in the order of c.fields, so i must advance with each field.
            // For a class that cannot be made there are none, and every field is written.
            addUnlessDefault(to, f.name, currentText, defaultTexts && !defaultTexts->empty() ? (*defaultTexts)[i] : "");
            ++i;
        }
    }

    /// What its fields say as it is made; empty for a class that cannot be.
    const std::vector<std::string>& defaultTextsOf(const classInfo& c) {
        if (const auto cached = defaultTexts_.find(&c); cached != defaultTexts_.end()) return cached->second;
        std::vector<std::string> all;
        if (const void* made = defaultObjectOf(c))
            for (const field& f : c.fields) all.push_back(valueText(*f.type, static_cast<const char*>(made) + f.offset));
        return defaultTexts_[&c] = std::move(all);
    }

    std::string recordText(const classInfo& c, const void* from) {
        if (contains(openRecords_, from)) return "null";  // it holds itself
        openRecords_.push_back(from);
        std::string parts;
        addFields(parts, c, from);
        openRecords_.pop_back();
        return braces(parts);
    }

    template <class T>
    std::string valueText(const T& x) {
        return valueText(describe<T>::value, &x);
    }

    static std::string numbers(std::initializer_list<float> all) {
        std::string out;
        for (float f : all) out += (out.empty() ? "[" : ", ") + shortNumberText(f);
        return out + "]";
    }

    // Rounds before it wraps: 359.9996 reaches wrap as a full 360. The other way round, it would
    // pass wrap unchanged and be rounded up to 360 afterwards.
    static float roundedAngle(float degrees) { return wrap(std::round(degrees * 1000) / 1000, 360); }  // finer is noise

    static std::string shortNumberText(float f) {
        // JSON has no number for infinity or NaN, so these go out as quoted text.
        if (!std::isfinite(f)) return quoted(toText(f));
        // Negative zero compares equal to 0 and is replaced by it, or "-0" would differ from the
        // default "0". Cutting ".0" turns "2.0" into "2".
        const std::string s = floatLiteral(f == 0 ? 0 : f);
        return s.ends_with(".0") ? s.substr(0, s.size() - 2) : s;
    }

    std::string valueText(const valueType& t, const void* from) {
        switch (t.kind) {
        case valueType::boolean: return *static_cast<const bool*>(from) ? "true" : "false";
        case valueType::integer: return std::to_string(*static_cast<const int*>(from));
        case valueType::integer64: return std::to_string(*static_cast<const std::int64_t*>(from));
        case valueType::real: return shortNumberText(*static_cast<const float*>(from));
        case valueType::text: return quoted(*static_cast<const std::string*>(from));
        case valueType::vector2: {
            const auto v = *static_cast<const ::vector2*>(from);
            return numbers({v.x, v.y});
        }
        case valueType::vector3: {
            const auto v = *static_cast<const ::vector3*>(from);
            return numbers({v.x, v.y, v.z});
        }
        case valueType::rotation: {
            const auto v = toEuler(*static_cast<const ::rotation*>(from));
            return numbers({roundedAngle(v.x), roundedAngle(v.y), roundedAngle(v.z)});
        }
        case valueType::color: {
            const auto c = *static_cast<const ::color*>(from);
            return numbers({c.r, c.g, c.b, c.a});
        }
        case valueType::layers: return std::to_string(static_cast<const layerMask*>(from)->bits);
        case valueType::enumeration: {
            const classTable& e = findClass(t.name)->table;
            const int currentNumber = *static_cast<const int*>(from);
            // When several enumerators share a number, the first in the table gives the name; a
            // number without a name is written as it is.
            for (int i = 0; i < e.enumeratorCount; ++i)
                if (e.enumerators[i].number == currentNumber) return quoted(e.enumerators[i].name);
            return std::to_string(currentNumber);
        }
        case valueType::record: return recordText(*findClass(t.name), from);
        case valueType::shared: {
            // elementAt wants a mutable pointer, hence the const_cast; the record is only read.
            const void* r = t.elementAt(const_cast<void*>(from), 0);
            return r ? recordText(*findClass(t.name), r) : "null";
        }
        // std::vector<bool> packs its values into bits, which have no address for elementAt to
        // return, so it cannot go through the list case.
        case valueType::booleanList: {
            std::string out;
            for (bool b : *static_cast<const std::vector<bool>*>(from))
                out += std::string(out.empty() ? "" : ", ") + (b ? "true" : "false");
            return "[" + out + "]";
        }
        case valueType::list: {
            std::string out;
            for (std::size_t i = 0; i < t.count(from); ++i)
                out += (i ? ", " : "") + valueText(*t.element, t.elementAt(const_cast<void*>(from), i));
            return "[" + out + "]";
        }
        case valueType::reference: {
            const auto& r = *static_cast<const refBase*>(from);
            return r.isAlive() ? referenceText(r, t.name) : "null";
        }
        case valueType::event: return listenersText(*static_cast<const eventBase*>(from));
        }
        return "null";
    }

    std::string referenceText(const refBase& r, std::string_view className) {
        objectBase* target = resolve(r.id);
        if (auto* a = dynamic_cast<asset*>(target)) return quoted(a->file());
        auto* c = dynamic_cast<component*>(target);
        const sceneObject* o = c ? &c->object() : dynamic_cast<sceneObject*>(target);
        if (!o) return "null";
        const classInfo* wantedClass = findClass(className);
        // The path alone will do for an object, or for the component that a search by the field's
        // class finds first. Any other gets its name as well, as in "../gate:doorSystem#2".
        const bool isFoundByClass = !c || (wantedClass && o->first(*wantedClass) == c);  // by its class alone
        return quoted(pathTo(*o) + (isFoundByClass ? "" : ":" + nameOnObject(*c)));
    }

    /// "doorSystem", or "doorSystem#2" for the second one on its object.
    static std::string nameOnObject(const component& c) {
        // Counts components of exactly this class, up to and including c; a derived class does not
        // count.
        int ordinal = 0;
        for (const component* x : c.object().components()) {
            ordinal += &x->type() == &c.type();
            if (x == &c) break;
        }
        const std::string_view full = c.type().name;
        // Cuts the namespace: "a::b" becomes "b". Without a colon, rfind gives npos, and adding 1
        // wraps to 0, which keeps the whole name.
        return std::string(full.substr(full.rfind(':') + 1)) + (ordinal > 1 ? "#" + std::to_string(ordinal) : "");
    }

    /// Whether names lead to it from there: of several siblings with one name they find the first.
    static bool isReachableByName(const transform* t, const transform* from) {
        for (; t != from; t = t->parent().get())
            for (const transform* sibling : t->parent() ? t->parent()->children() : world().roots()) {
                if (sibling == t) break;
                if (sibling->object().name == t->object().name) return false;
            }
        return true;
    }

    std::string pathTo(const sceneObject& o) {
        const auto isWithin = [&o](const sceneObject* above) {
            return above && o.transform.isSameOrBelow(const_cast<transform*>(&above->transform));
        };
        // Only objects at or below top_ are written, so an id could not stand with this one; it
        // gets its full path, with a prefix that tells templates from the scene.
        if (top_ && !isWithin(top_)) return (o.isTemplate() ? "template:" : "scene:") + o.path();
        std::string path;
        // Climbs until an object is reached that holds o. From hall/gate/leaf to hall/gate/hinge
        // that is one step, to gate: path is "..", the rest "/hinge", the result "../hinge". From
        // gate down to leaf there is no step, and the slash is dropped: "leaf".
        const sceneObject* commonAncestor = currentObject_;
        for (; commonAncestor && !isWithin(commonAncestor); commonAncestor = commonAncestor->parent().get())
            path += path.empty() ? ".." : "/..";
        // Must come before the "scene:" case, since roots can share a name too. try_emplace keeps
        // an id that the object already has.
        if (!isReachableByName(&o.transform, commonAncestor ? &commonAncestor->transform : nullptr))
            return "#" + ids_.try_emplace(&o, std::to_string(ids_.size() + 1)).first->second;
        if (!commonAncestor) return "scene:" + o.path();
        const std::string rest = o.path().substr(commonAncestor->path().size());  // "", or "/leaf/hinge"
        return path.empty() && !rest.empty() ? rest.substr(1) : path + rest;
    }

    std::string listenersText(const eventBase& e) {
        std::string out;
        for (const binding& b : e.listeners()) {
            // Listeners without a target or an operation are left out, as are those whose target
            // is neither a component nor a scene object.
            if (!b.target || !b.operation) continue;
            const auto* c = dynamic_cast<const component*>(b.target.get());
            const auto* o = c ? &c->object() : dynamic_cast<const sceneObject*>(b.target.get());
            if (!o) continue;
            out += std::string(out.empty() ? "" : ", ") + "{ \"on\": " + quoted(pathTo(*o))
                    + ", \"call\": " + quoted((c ? nameOnObject(*c) : "sceneObject") + "." + std::string(b.operation->name));
            // Written only for a fixed argument; a listener that takes the event's own has no
            // "with".
            if (!b.passesEventArgument) out += ", \"with\": " + argumentText(b.fixedArgument);
            out += " }";
        }
        return "[" + out + "]";
    }

    std::string argumentText(const anyValue& a) {
        switch (a.kind) {
        case anyValue::boolean: return a.asBool ? "true" : "false";
        case anyValue::integer: return std::to_string(a.asInt);
        case anyValue::real: return shortNumberText(a.asFloat);
        case anyValue::text: return quoted(a.asText);
        case anyValue::vector: return valueText(a.asVector);
        case anyValue::reference:
            // The braces tell a reference from a text argument, as both would otherwise be a plain
            // quoted string.
            return a.asObject ? "{ \"object\": " + referenceText(a.asObject, typeNameOf<objectBase>()) + " }" : "null";
        case anyValue::other: return a.data ? valueText(*a.type, a.data.get()) : "null";
        case anyValue::none: break;
        }
        return "null";
    }

    // top_ is null for a whole scene or an asset. currentObject_ stays null while an asset is
    // written, so its references have no object to start from.
    const sceneObject *top_, *currentObject_ = nullptr;
    const bool everything_;
    std::unordered_map<const classInfo*, std::vector<std::string>> defaultTexts_;
    std::vector<const void*> openRecords_;  // the records around the present one
    // Filled by pathTo and read by objectText in the next pass. Nothing is removed, so size + 1 is
    // always a free number.
    std::unordered_map<const sceneObject*, std::string> ids_;
};

std::string dump(ref<sceneObject> o, dumpScope what) { return o ? dumper(o.get(), what).objectsText({&o->transform}) : "null"; }

std::string dump(const asset& a, dumpScope what) { return dumper(nullptr, what).fileText(a); }

// The outer braces are added after indenting, so the root objects start at the left margin.
std::string dumpScene(dumpScope what) { return "{ \"objects\": [\n" + dumper(nullptr, what).objectsText(world().roots()) + "\n] }\n"; }
