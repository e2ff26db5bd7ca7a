#include "platform/scene/inside/loader.h"
#include "platform/scene/loading.h"
#include "platform/scene/asset.h"
#include "platform/scene/scene.h"
#include "platform/storage/files.h"
#include <nlohmann/json.hpp>
#include <set>

using json = nlohmann::ordered_json;
using namespace reflection;

static std::unordered_map<std::string, ref<sceneObject>>& byIdentifier() { static std::unordered_map<std::string, ref<sceneObject>> m; return m; }

/// Builds the objects of one file, then fills them; each fault names file, object and field.
class sceneLoader {
public:
    int faults = 0;
    explicit sceneLoader(std::string file) : file_(std::move(file)) {}

    json parse(std::string_view text) {
        std::vector<std::set<std::string>> keys;
        try {
            return json::parse(text, [&](int, json::parse_event_t e, json& j) {
                if (e == json::parse_event_t::object_start) keys.emplace_back();
                if (e == json::parse_event_t::object_end) keys.pop_back();
                if (e == json::parse_event_t::key && !keys.back().insert(j.get<std::string>()).second) fault("'" + j.get<std::string>() + "' stands twice in one object");
                return true;
            }, true, true);
        } catch (const std::exception& e) {
            fault(e.what());
            return json::object();
        }
    }
    json read() {
        const auto text = readFile(dataFolder() + "/" + file_);
        if (text) return parse(*text);
        fault("cannot be read");
        return json::object();
    }
    sceneObject* build(const json& j, sceneObject* parent, bool inert) {
        if (!j.is_object()) { fault("expected an object, found " + j.dump()); return nullptr; }
        sceneObject* o = nullptr;
        const std::string name = text(j, "name");
        if (parent) for (transform* c : parent->transform.children()) if (c->object().name == name) o = &c->object();  // a part of the template
        if (!o && j.contains("template")) {
            if (const auto t = templateNamed(text(j, "template"))) {
                o = &world().copyTree(*t, parent ? &parent->transform : nullptr, inert);
                o->name = name.empty() ? t->name : name;
            } else fault(name + ": no template " + j["template"].dump());
        }
        if (!o) o = &world().make(name, parent ? &parent->transform : nullptr, inert);
        if (j.contains("id")) byIdentifier()[text(j, "id")] = o;
        todo_.push_back({o, &j});
        for (auto& [key, part] : j.items())
            if (const classInfo* c = componentClass(key)) if (!part.is_null() && !component_(*o, key)) o->add(*c);
        if (j.contains("children")) for (auto& child : j["children"]) build(child, o, inert);
        return o;
    }
    void fill() {
        for (auto& [o, j] : todo_) for (auto& [key, part] : j->items()) {
            at_ = o;
            field_ = key;
            own(*o, key, part);
        }
    }
    void fill(const classInfo& c, void* to, const json& j) { fields(c, to, j); }

private:
    void own(sceneObject& o, const std::string& key, const json& part) {
        if (key == "name" || key == "template" || key == "id" || key == "children") return;
        vector3 v;
        if (key == "active") { if (bool b = true; take(part, b)) o.setActive(b); }
        else if (key == "tag") { if (std::string s; take(part, s)) o.setTag(s); }
        else if (key == "layer") { if (int i = 0; take(part, i)) o.setLayer(i); }
        else if (key == "localPosition") { if (take(part, v)) o.transform.setLocalPosition(v); }
        else if (key == "localRotation") { if (take(part, v)) o.transform.setLocalEulerAngles(v); }
        else if (key == "localScale") { if (take(part, v)) o.transform.setLocalScale(v); }
        else if (component* c = component_(o, key)) fields(c->type(), dynamic_cast<void*>(c), part, c);
        else if (!part.is_null()) fault("no such component or setting" + suggestion(key, classNames()));
    }
    template <class T> bool take(const json& j, T& to) {
        const int before = faults;
        set(describe<T>::is, &to, j);
        return faults == before;
    }
    static std::string text(const json& j, const char* key) { return j.contains(key) && j[key].is_string() ? j[key].get<std::string>() : ""; }
    static std::string suggestion(std::string_view wrong, const std::vector<std::string_view>& known) {
        const std::string near = closestName(wrong, known);
        return near.empty() ? "" : ", did you mean " + near + "?";
    }
    static const classInfo* componentClass(const std::string& key) {  // "doorSystem", or "doorSystem#2" for the second one
        const classInfo* c = findClass(key.substr(0, key.find('#')));
        return c && c->table.makeEntity && c->is(classOf<component>()) ? c : nullptr;
    }
    static component* component_(sceneObject& o, const std::string& key) {
        const classInfo* c = componentClass(key);
        int n = key.find('#') == key.npos ? 1 : std::atoi(key.c_str() + key.find('#') + 1);
        for (component* x : o.components()) if (&x->type() == c && !--n) return x;
        return nullptr;
    }
    void fault(const std::string& what) {
        ++faults;
        logError(file_ + ": " + (at_ ? at_->path() + ": " : "") + (field_.empty() ? "" : field_ + ": ") + what);
    }
    void fields(const classInfo& c, void* to, const json& j, component* enabling = nullptr) {
        if (!j.is_object()) return fault("expected { settings }");
        const std::string outer = field_;
        for (auto& [key, part] : j.items()) {
            field_ = outer.empty() ? key : outer + "." + key;
            if (const field* f = c.findField(key)) set(*f->type, static_cast<char*>(to) + f->offset, part);
            else if (enabling && key == "enabled") { if (bool b = true; take(part, b)) enabling->setEnabled(b); }
            else {
                std::vector<std::string_view> names;
                for (auto& known : c.fields) names.push_back(known.name);
                fault("no such field" + suggestion(key, names));
            }
        }
        field_ = outer;
    }
    void set(const valueType& t, void* to, const json& j) {
        const auto numbers = [&](std::size_t n) { return j.is_array() && j.size() == n && std::all_of(j.begin(), j.end(), [](auto& x) { return x.is_number(); }); };
        const std::string outer = field_;
        switch (t.kind) {
        case valueType::boolean: if (j.is_boolean()) { *static_cast<bool*>(to) = j; return; } break;
        case valueType::integer: if (j.is_number_integer()) { *static_cast<int*>(to) = j; return; } break;
        case valueType::wide: if (j.is_number_integer()) { *static_cast<std::int64_t*>(to) = j; return; } break;
        case valueType::real: if (j.is_number()) { *static_cast<float*>(to) = j; return; } break;
        case valueType::text: if (j.is_string()) { *static_cast<std::string*>(to) = j; return; } break;
        case valueType::vector2: if (numbers(2)) { *static_cast<::vector2*>(to) = {j[0], j[1]}; return; } break;
        case valueType::vector3: if (numbers(3)) { *static_cast<::vector3*>(to) = {j[0], j[1], j[2]}; return; } break;
        case valueType::rotation: if (numbers(3)) { *static_cast<::rotation*>(to) = ::rotation::fromEuler(::vector3{j[0], j[1], j[2]}); return; } break;
        case valueType::color:
            if (numbers(3)) { *static_cast<::color*>(to) = {j[0], j[1], j[2], 1}; return; }
            if (numbers(4)) { *static_cast<::color*>(to) = {j[0], j[1], j[2], j[3]}; return; }
            break;
        case valueType::layers: if (j.is_number_integer()) { static_cast<layerMask*>(to)->bits = static_cast<unsigned>(j.get<std::int64_t>()); return; } break;
        case valueType::enumeration: {
            const classTable& e = findClass(t.name)->table;
            std::vector<std::string_view> names;
            for (int i = 0; i < e.enumeratorCount; ++i) {
                if (j == e.enumerators[i].name || j == e.enumerators[i].number) { *static_cast<int*>(to) = e.enumerators[i].number; return; }
                names.push_back(e.enumerators[i].name);
            }
            return fault(std::string(t.name) + " has no " + j.dump() + (j.is_string() ? suggestion(j.get<std::string>(), names) : ""));
        }
        case valueType::record: return fields(*findClass(t.name), to, j);
        case valueType::shared:
            if (j.is_null()) return t.share(to, nullptr);
            if (!t.at(to, 0)) t.share(to, findClass(t.name)->table.newRecord());
            return fields(*findClass(t.name), t.at(to, 0), j);
        case valueType::flags:
            if (!j.is_array() || !std::all_of(j.begin(), j.end(), [](auto& x) { return x.is_boolean(); })) break;
            *static_cast<std::vector<bool>*>(to) = j.get<std::vector<bool>>();
            return;
        case valueType::list:
            if (j.is_array()) {  // replaces the list; { "0": … } changes entries of the template's
                t.resize(to, 0);
                t.resize(to, j.size());
                for (std::size_t i = 0; i < j.size(); ++i) { field_ = outer + "[" + std::to_string(i) + "]"; set(*t.element, t.at(to, i), j[i]); }
                field_ = outer;
                return;
            }
            if (!j.is_object()) break;
            for (auto& [key, part] : j.items()) {
                field_ = outer + "[" + key + "]";
                const std::size_t i = std::strtoul(key.c_str(), nullptr, 10);
                if (i < t.count(to)) set(*t.element, t.at(to, i), part); else fault("the list has no such entry");
            }
            field_ = outer;
            return;
        case valueType::reference: {
            if (j.is_null()) { *static_cast<refBase*>(to) = {}; return; }
            if (!j.is_string()) break;
            entity* e = find(j, t.name);
            auto& r = *static_cast<refBase*>(to) = {};
            if (!e) return fault("no " + std::string(t.name) + " at '" + j.get<std::string>() + "'");
            r.pointer = castByName(e, t.name);
            r.id = e->id();
            return;
        }
        case valueType::event: {
            if (!j.is_array()) break;
            std::vector<binding> list;
            for (auto& b : j) {
                if (!b.is_object()) { fault("expected { \"on\": …, \"call\": … }"); continue; }
                binding n;
                n.passesOwn = !b.contains("with");
                if (!n.passesOwn) n.fixed = constant(b["with"]);
                const argument sample = n.passesOwn && t.element ? sampleOf(*t.element) : n.fixed;
                auto* o = dynamic_cast<sceneObject*>(find(text(b, "on"), "sceneObject"));
                std::string call = text(b, "call");  // "openDoors", or "doorSystem.openDoors"
                const classInfo* only = call.find('.') == call.npos ? nullptr : componentClass(call.substr(0, call.find('.')));
                if (only) call.erase(0, call.find('.') + 1);
                const auto bind = [&](entity& e) {
                    if (!n.act && (!only || only == &e.type())) if (auto [op, offset] = e.type().findOperation(call, sample); op) n.target = &e, n.act = op, n.offset = offset;
                };
                if (o) for (component* c : o->components()) bind(*c);
                if (o) bind(*o);
                if (n.act) list.push_back(std::move(n)); else fault("nothing at '" + text(b, "on") + "' can do '" + call + "' with that argument");
            }
            static_cast<eventBase*>(to)->assign(std::move(list));
            return;
        }
        default: break;
        }
        fault("expected " + std::string(t.name) + ", found " + j.dump());
    }
    argument constant(const json& j) {
        if (j.is_boolean()) return j.get<bool>();
        if (j.is_number_integer()) return j.get<int>();
        if (j.is_number()) return j.get<float>();
        if (j.is_string()) return j.get<std::string>();
        if (j.is_array()) { ::vector3 v; take(j, v); return v; }
        if (j.is_object()) return ref<sceneObject>(dynamic_cast<sceneObject*>(find(text(j, "object"), "sceneObject")));
        return {};
    }
    static argument sampleOf(const valueType& t) {
        switch (t.kind) {
        case valueType::boolean: return true;
        case valueType::integer: case valueType::enumeration: return 0;
        case valueType::real: return 0.f;
        case valueType::text: return "";
        case valueType::vector3: return ::vector3{};
        default: return ref<entity>();
        }
    }
    entity* find(std::string path, std::string_view className) {
        const classInfo* c = findClass(className);
        if (c && c->is(classOf<asset>())) return findAsset(*c, path).get();
        sceneObject* from = at_;
        if (path.starts_with("template:")) from = templateNamed(path.substr(9)).get(), path = "";
        else if (path.starts_with("#")) {
            const auto i = byIdentifier().find(path.substr(1));
            from = i == byIdentifier().end() ? nullptr : i->second.get();
            path = "";
        } else if (path.starts_with("scene:")) from = world().find(path.substr(6)).get(), path = "";
        const auto there = from ? from->transform.find(path) : nullptr;
        if (!there) return nullptr;
        return className == "sceneObject" ? static_cast<entity*>(&there->object()) : c ? there->object().first(*c) : nullptr;
    }
    std::string file_, field_;
    sceneObject* at_ = nullptr;
    std::vector<std::pair<sceneObject*, const json*>> todo_;
};

static int load(sceneLoader& l, const json& j) {
    const scene::construction complete;
    if (j.contains("objects")) for (auto& o : j["objects"]) l.build(o, nullptr, false);
    l.fill();
    return l.faults;
}
int loadSceneFile(const std::string& file) {
    sceneLoader l(file);
    const json j = l.read();
    return load(l, j);
}
int buildFromText(std::string_view text) {
    sceneLoader l("text");
    const json j = l.parse(text);
    return load(l, j);
}
ref<sceneObject> templateNamed(const std::string& name) {
    static std::unordered_map<std::string, ref<sceneObject>> known;
    if (const auto i = known.find(name); i != known.end()) return i->second;
    known[name] = nullptr;  // a template that needs itself finds none
    sceneLoader l("templates/" + name + ".json");
    const json j = l.read();
    if (j.empty()) return {};
    const scene::construction complete;
    sceneObject* o = l.build(j, nullptr, true);
    if (!o) return {};
    if (o->name.empty()) o->name = name;
    l.fill();
    return known[name] = o;
}
bool fillFromFile(asset& a, const std::string& path) {
    sceneLoader l(a.file());
    const auto text = readFile(path);
    if (!text) { logWarning("cannot be read", &a); return false; }
    const json j = l.parse(*text);
    l.fill(a.type(), dynamic_cast<void*>(&a), j);
    return l.faults == 0;
}
