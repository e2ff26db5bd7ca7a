#include "platform/scene/inside/loader.h"
#include "platform/math/worldLimit.h"
#include "platform/scene/layers.h"
#include "platform/scene/scene.h"
#include "platform/storage/files.h"
#include <algorithm>
#include <cctype>

sceneLoader::~sceneLoader() {
    for (sceneObject* o : roots_) world().destroyNow(o);  // never entered the scene
}

std::string sceneLoader::ownerLabel() const {
    const std::string currentPath = currentObject_ ? currentObject_->path() : "";
    return currentPath + (currentPath.empty() || newObjectName_.empty() ? "" : "/") + std::string(newObjectName_);
}

float sceneLoader::progress() const {
    return expectedObjectCount_
            ? std::min(static_cast<float>(toFill_.size() + filledCount_) / static_cast<float>(expectedObjectCount_ * 2), 1.f)
            : 1;
}

/// Takes the first step off a path and answers it.
static std::string_view takePathStep(std::string_view& path) {
    const auto cut = std::min(path.find('/'), path.size());
    const auto step = path.substr(0, cut);
    path.remove_prefix(std::min(cut + 1, path.size()));
    return step;
}

static std::size_t countObjects(const dataNode& data) {
    const dataNode* children = data.find("children");
    std::size_t count = 1;
    if (children)
        for (const dataNode& child : *children) count += countObjects(child);
    return count;
}

void sceneLoader::begin(const dataNode& top) {
    const dataNode* objects = &top;
    if (top.kind == dataNode::object && (top.find("objects") || !top.size)) {
        objects = top.find("objects");
        for (const dataNode& part : top) {
            const pathScope w(*this, part.key);
            if (part.key != "objects") reportFault("a scene holds only \"objects\"");
            else if (part.hasRepeatedKey) reportFault("stands twice");
        }
    }
    if (!objects) return;
    if (objects->kind == dataNode::object) toMake_.push_back({objects, nullptr, nullptr, &files_[0]});
    else if (objects->kind == dataNode::list)
        for (const dataNode& o : *objects) toMake_.push_back({&o, nullptr, nullptr, &files_[0]});
    else if (objects->kind != dataNode::nothing) reportFault("expected { \"objects\": [ … ] }, found " + excerptOf(*objects));
    std::reverse(toMake_.begin(), toMake_.end());
    for (const task& t : toMake_) expectedObjectCount_ += countObjects(*t.data);
}

bool sceneLoader::advance() {
    if (!toMake_.empty()) {
        const task next = toMake_.back();
        toMake_.pop_back();
        file_ = *next.file;
        next.isLayer ? applyLayer(next) : make(next);
        return true;
    }
    if (filledCount_ < toFill_.size()) {
        const task& next = toFill_[filledCount_++];
        file_ = *next.file;
        fill(*next.targetObject, *next.data);
        return true;
    }
    file_ = files_[0];
    if (notifiedRootCount_ == roots_.size()) return false;
    const logContext reading(file_);
    scene::callDataLoaded(*roots_[notifiedRootCount_++]);
    return true;
}

void sceneLoader::addToScene() { world().bringIntoScene(std::exchange(roots_, {})); }

sceneObject* sceneLoader::releaseRoot() { return roots_.empty() ? nullptr : std::exchange(roots_, {}).front(); }

// First all objects and their components …

void sceneLoader::make(const task& t) {
    currentObject_ = t.parent;
    if (t.data->kind != dataNode::object) return reportFault("expected an object { … }, found " + excerptOf(*t.data));
    const dataNode *name = t.data->find("name"), *templateNode = t.data->find("template"), *id = t.data->find("id");
    transform* parent = t.parent ? &t.parent->transform : nullptr;
    sceneObject* o = t.targetObject;
    if (templateNode && o)
        reportFault(std::string(name->asText())
                + " is a part of the template already: let that one sleep, \"active\": false, and call yours otherwise");
    else if (templateNode) {
        newObjectName_ = name ? name->asText() : std::string_view();
        o = copyTemplate(*templateNode, parent);
        newObjectName_ = {};
    }
    if (!o) o = &world().make("object", parent, true);
    if (name && name->kind == dataNode::text && !t.targetObject) o->name = name->asText();
    else if (!parent && !templateName_.empty()) o->name = templateName_;
    if (!parent) {
        roots_.push_back(o);
        rootsByName_.emplace(o->name, o);
    }
    currentObject_ = o;
    if (id && id->kind == dataNode::text && !byId_.emplace(id->asText(), o).second)
        reportFault("the id " + excerptOf(*id) + " belongs to another object");
    const task ownLayer{t.data, t.parent, o, t.file, true};
    if (const dataNode* names = t.data->find("layers")) pushLayers(ownLayer, *names);
    else applyLayer(ownLayer);
}

/// An object in several files, subject by subject: they are laid over each other, and what stands beside their list comes last.
void sceneLoader::pushLayers(const task& t, const dataNode& names) {
    const pathScope w(*this, "layers");
    const std::size_t first = toMake_.size();
    if (names.kind != dataNode::list) reportFault("expected [ names of files in layers/ ], found " + excerptOf(names));
    else
        for (const dataNode& name : names) {
            const std::string path = dataFolder() + "/layers/" + std::string(name.asText()) + ".json";
            if (!fileExists(path)) {
                std::vector<std::string> known = filesBelow(dataFolder() + "/layers");
                for (std::string& k : known) k.resize(k.size() - std::min<std::size_t>(k.size(), 5));
                reportFault("there is no layer " + excerptOf(name) + suggestion(name.asText(), {known.begin(), known.end()}));
                continue;
            }
            file_ = files_.emplace_back("layers/" + std::string(name.asText()) + ".json");
            if (const dataNode* layer = read(path)) toMake_.push_back({layer, t.parent, t.targetObject, &files_.back(), true});
            file_ = *t.file;
        }
    toMake_.push_back(t);
    std::reverse(toMake_.begin() + static_cast<std::ptrdiff_t>(first), toMake_.end());
}

void sceneLoader::applyLayer(const task& t) {
    currentObject_ = t.targetObject;
    if (t.data->kind != dataNode::object) return reportFault("expected an object { … }, found " + excerptOf(*t.data));
    addComponents(*t.targetObject, *t.data);
    pushChildren(t);
    toFill_.push_back(t);
}

sceneObject* sceneLoader::copyTemplate(const dataNode& name, transform* parent) {
    const pathScope w(*this, "template");
    if (name.kind != dataNode::text) {
        reportFault("expected the name of a template, found " + excerptOf(name));
        return nullptr;
    }
    if (const sceneObject* t = loadTemplate(name.asText())) return &world().copyTree(*t, parent);
    reportFault(whyNoTemplate(name.asText()));
    return nullptr;
}

void sceneLoader::addComponents(sceneObject& o, const dataNode& data) {
    for (const dataNode& part : data) {
        const componentKey key(part.key);
        if (!key.type || !key.type->table.makeObject) continue;  // a setting; what is neither is reported when it is filled
        component* const existing = key.find(o);
        if (existing && part.kind == dataNode::nothing) world().destroyNow(existing);  // null takes away what the template has
        if (existing || part.kind == dataNode::nothing) continue;
        const auto sameTypeCount =
                std::count_if(o.components().begin(), o.components().end(), [&](component* c) { return &c->type() == key.type; });
        if (sameTypeCount + 1 == key.ordinal) o.add(*key.type);
    }
}

/// One letter more, less or other, or two that changed places. "post2" is no slip for "post1", nor "postB" for "postA".
static bool isTypo(std::string_view a, std::string_view b) {
    if (a.size() < 4) return false;
    const auto commonLength = std::ranges::mismatch(a, b).in1 - a.begin();
    a.remove_prefix(commonLength), b.remove_prefix(commonLength);
    const std::string_view rest = a.empty() ? b : a;
    if (a.size() < 2 && b.size() < 2)
        return rest.empty() || !(std::isdigit(static_cast<unsigned char>(rest[0])) || std::isupper(static_cast<unsigned char>(rest[0])));
    while (!a.empty() && !b.empty() && a.back() == b.back()) a.remove_suffix(1), b.remove_suffix(1);
    const bool oneLetterDiffers = a.size() < 2 && b.size() < 2, twoLettersDiffer = a.size() == 2 && b.size() == 2;
    return oneLetterDiffers || (twoLettersDiffer && a[0] == b[1] && a[1] == b[0]);
}

/// Why a child that the template lacks can't be meant as a new one; empty when it can.
static std::string whyNotNew(const dataNode& child, std::string_view name, const std::vector<transform*>& unchanged) {
    if (child.find("new")) return {};
    const auto i = std::find_if(unchanged.begin(), unchanged.end(), [name](transform* c) { return isTypo(name, c->object().name); });
    const std::string missing = "there is no child \"" + std::string(name) + "\"";
    if (i != unchanged.end()) return missing + ", did you mean " + (*i)->object().name + "? A new one says \"new\": true";
    bool onlyOverrides = child.size > 1;
    for (const dataNode& part : child)
        onlyOverrides = onlyOverrides && (part.key == "name" || part.key == "active" || part.kind == dataNode::nothing);
    return onlyOverrides ? missing + " that could be changed; a new one says \"new\": true" : "";
}

void sceneLoader::pushChildren(const task& t) {
    const dataNode* list = t.data->find("children");
    if (!list || list->kind != dataNode::list) return;
    std::vector<transform*> unchanged = t.targetObject->transform.children();  // of the template: named again, they are changed
    const bool hadChildren = !unchanged.empty();
    std::vector<task> childTasks;
    for (const dataNode& child : *list) {
        childTasks.push_back({&child, t.targetObject, nullptr, t.file});
        const dataNode* name = child.find("name");
        const auto i =
                std::find_if(unchanged.begin(), unchanged.end(), [&](transform* c) { return name && c->object().name == name->asText(); });
        if (i == unchanged.end()) continue;
        childTasks.back().targetObject = &(*i)->object();
        unchanged.erase(i);
    }
    const std::size_t first = toMake_.size();
    for (task& next : childTasks) {
        const dataNode* name = hadChildren && !next.targetObject ? next.data->find("name") : nullptr;
        std::string fault;
        if (name && name->asText().find('/') != name->asText().npos) {
            if (const auto there = t.targetObject->transform.find(name->asText())) next.targetObject = &there->object();
            else fault = "there is nothing at \"" + std::string(name->asText()) + "\" that could be changed";
        } else if (name) fault = whyNotNew(*next.data, name->asText(), unchanged);
        if (fault.empty()) toMake_.push_back(next);
        else reportFault(fault);
    }
    std::reverse(toMake_.begin() + static_cast<std::ptrdiff_t>(first), toMake_.end());
}

// … then all fields …

void sceneLoader::fill(sceneObject& o, const dataNode& data) {
    currentObject_ = &o;
    for (const dataNode& part : data) {
        const pathScope w(*this, part.key);
        if (part.hasRepeatedKey) reportFault("stands twice");
        const componentKey key(part.key);
        component* const c = key.find(o);
        if (c && c != &o.transform) {
            if (part.kind == dataNode::nothing) continue;  // it took away the one before
            readSettings(*c, part);
        } else if (!key.type) readObjectSetting(o, part);
        else if (c) reportFault("its place stands beside its name: \"localPosition\", \"localRotation\", \"localScale\"");
        else if (!key.type->table.makeObject) {
            std::string kinds;
            for (const classInfo* k : key.type->concreteClasses()) kinds += (kinds.empty() ? "" : ", ") + std::string(k->name);
            reportFault("cannot stand alone; there are " + kinds);
        } else if (part.kind != dataNode::nothing) reportFault("the one before it is missing");
    }
}

void sceneLoader::readSettings(component& c, const dataNode& data) {
    if (data.kind != dataNode::object) return reportFault("expected { settings }, found " + excerptOf(data));
    for (const dataNode& value : data) {
        if (value.key != "enabled" || c.type().findField("enabled")) {
            readField(c.type(), dynamic_cast<void*>(&c), value);
            continue;
        }
        const pathScope e(*this, value.key);
        if (bool on = true; readValue(value, on)) c.setEnabled(on);
    }
    if (isChecking) checkSwitches(c.type(), dynamic_cast<void*>(&c), data);
}

component* sceneLoader::readInlineComponent(const classInfo& type, const refBase& existing, const dataNode& data) {
    auto* c = dynamic_cast<component*>(resolve(existing.id));
    if (!c || &c->type() != &type || &c->object() != currentObject_) c = currentObject_->add(type);
    readSettings(*c, data);
    return c;
}

void sceneLoader::readObjectSetting(sceneObject& o, const dataNode& part) {
    const std::string_view key = part.key;
    transform& t = o.transform;
    vector3 v;
    if (key == "name" || key == "id") {
        if (part.kind != dataNode::text) reportFault("expected a text, found " + excerptOf(part));
    } else if (key == "children") {
        if (part.kind != dataNode::list) reportFault("expected [ objects ], found " + excerptOf(part));
    } else if (key == "active") {
        if (bool on = true; readValue(part, on)) o.setActive(on);
    } else if (key == "tag") {
        if (std::string tag; readValue(part, tag)) o.setTag(tag);
    } else if (key == "layer") readCollisionLayer(o, part);
    else if (key == "localPosition") {
        if (readPosition(part, v)) t.setLocalPosition(v);
    } else if (key == "localRotation") {
        if (readValue(part, v)) t.setLocalEulerAngles(v);
    } else if (key == "localScale") {
        if (readValue(part, v)) t.setLocalScale(v);
    } else if (key == "position") {
        if (readPosition(part, v)) t.setPosition(v);
    } else if (key == "rotation") {
        if (readValue(part, v)) t.setEulerAngles(v);
    } else if (key != "template" && key != "layers" && key != "new") reportUnknownSetting(key);
}

bool sceneLoader::readPosition(const dataNode& part, vector3& position) {
    const bool isRead = readValue(part, position);
    if (isRead && !isWithinWorldLimit(position)) reportFault("nothing can be as far away as " + excerptOf(part));
    return isRead;
}

void sceneLoader::readCollisionLayer(sceneObject& o, const dataNode& part) {
    const int layer = part.kind == dataNode::wholeNumber ? clamp(part.integer, -1, 32) : layerIndexNamed(part.asText());
    if (layer >= 0 && layer < 32) o.setLayer(layer);
    else reportFault("no layer " + excerptOf(part) + suggestion(part.asText(), layerAndSetNames()));
}

void sceneLoader::reportUnknownSetting(std::string_view key) {
    std::vector<std::string_view> names{"objects", "name", "id", "template", "layers", "children", "active", "tag", "layer",
            "localPosition", "localRotation", "localScale", "position", "rotation"};
    for (const classInfo* c : classOf<component>().concreteClasses()) {
        names.push_back(c->name.substr(c->name.rfind(':') + 1));
        for (int b = 0; b < c->table.baseCount; ++b) names.push_back(c->table.bases[b].name);
    }
    reportFault("no such component or setting" + suggestion(key, names));
}

// Paths: "leaf/hinge", "../lamp", "scene:hall/lamp", "#hallLamp", "#hallLamp/bulb"

sceneObject* sceneLoader::findSceneRoot(std::string_view name) const {
    if (!templateName_.empty()) return nullptr;  // a template serves all scenes and knows none
    if (!replacesScene_) return world().find(name).get();
    for (const auto& o : world().survivors_)
        if (o && o->name == name) return o.get();
    return nullptr;
}

/// A path leads to the first of two that are called alike.
void sceneLoader::reportNamesakes(std::string_view name, const sceneObject* parent) {
    int namesakes = 0;
    if (parent)
        for (const transform* c : parent->transform.children()) namesakes += c->object().name == name;
    else
        for (const sceneObject* o : roots()) namesakes += o->name == name;
    if (namesakes > 1) reportFault(std::to_string(namesakes) + " are called \"" + std::string(name) + "\"; which one is meant?");
}

sceneObject* sceneLoader::objectAt(std::string_view path) {
    if (path.starts_with("template:")) return dataReader::objectAt(path);
    sceneObject* o = currentObject_;
    if (path.starts_with("#")) {
        path.remove_prefix(1);
        const auto i = byId_.find(takePathStep(path));
        if (i == byId_.end()) return nullptr;
        o = i->second;
    } else if (path.starts_with("scene:")) {
        path.remove_prefix(6);
        o = nullptr;
    }
    bool atSceneRoot = !o;
    while (!path.empty()) {
        const std::string_view step = takePathStep(path);
        if (step == "..") {
            if (atSceneRoot) return nullptr;
            o = o->parent().get();
            atSceneRoot = !o;
            continue;
        }
        if (isChecking) reportNamesakes(step, atSceneRoot ? nullptr : o);
        if (atSceneRoot) {
            const auto i = rootsByName_.find(step);
            o = i != rootsByName_.end() ? i->second : findSceneRoot(step);
        } else {
            const auto next = o->transform.find(step);
            o = next ? &next->object() : nullptr;
        }
        if (!o) return nullptr;
        atSceneRoot = false;
    }
    return o;
}

std::string sceneLoader::suggestedPath(std::string_view wrong) {
    if (wrong.starts_with("template:")) return dataReader::suggestedPath(wrong);
    const auto slash = wrong.rfind('/');
    const std::size_t cut = slash != wrong.npos ? slash + 1 : wrong.starts_with("scene:") ? 6 : wrong.starts_with("#") ? 1 : 0;
    std::string prefix(wrong.substr(0, cut));
    std::vector<std::string_view> names;
    if (prefix == "#")
        for (auto& [id, o] : byId_) names.push_back(id);
    else if (prefix == "scene:")
        for (auto& [name, o] : rootsByName_) names.push_back(name);
    else {
        const std::string_view parentPath = wrong.substr(0, slash == wrong.npos ? 0 : slash);
        const sceneObject* o = objectAt(parentPath);
        const sceneObject* climbedFrom =
                parentPath.ends_with("..") ? objectAt(parentPath.substr(0, parentPath.size() > 2 ? parentPath.size() - 3 : 0)) : nullptr;
        if (climbedFrom && !climbedFrom->parent())
            for (auto& [name, top] : rootsByName_) names.push_back(name);
        else if (!o && !parentPath.empty()) {  // the slip is further up
            prefix = suggestedPath(parentPath) + "/";
            o = prefix == "/" ? nullptr : objectAt(std::string_view(prefix).substr(0, prefix.size() - 1));
        }
        if (o)
            for (const transform* child : o->transform.children()) names.push_back(child->object().name);
        if (names.empty()) return {};
    }
    std::sort(names.begin(), names.end());
    const std::string closestMatch = similarName(wrong.substr(cut), names);
    return closestMatch.empty() ? closestMatch : prefix + closestMatch;
}
