#include "platform/log.h"
#include "platform/scene/inside/loader.h"
#include "platform/scene/loading.h"
#include "platform/storage/files.h"

static std::string relativePathOf(std::string_view name) { return "templates/" + std::string(name) + ".json"; }

static std::string pathOf(std::string_view name) { return dataFolder() + "/" + relativePathOf(name); }

struct templateEntry {
    ref<sceneObject> object;
    std::unique_ptr<sceneLoader> loader;  // until all of it stands
    bool isBeingRead = false;
};

// by their paths; they live as long as the program
static auto& entries() {
    static auto& t = *new std::unordered_map<std::string, templateEntry>;
    return t;
}

static std::vector<templateEntry*> unfinished;
static int readDepth = 0;

/// Reads on, until the object stands or all of it.
static void continueReading(templateEntry& t, bool whole) {
    if (!t.loader || t.isBeingRead) return;
    t.isBeingRead = true, ++readDepth;
    while ((whole || t.loader->roots().empty()) && t.loader->advance()) {}
    t.isBeingRead = false, --readDepth;
    if (!t.loader->roots().empty()) t.object = t.loader->roots().front();
    if (!whole) return unfinished.push_back(&t);
    t.loader->releaseRoot();
    t.loader = nullptr;
}

/// Templates may refer to each other: what is only named stands at once, and the rest of it follows when nothing else is being read.
static templateEntry* findOrStartReading(std::string_view name) {
    const std::string path = pathOf(name);
    const auto [i, isNew] = entries().try_emplace(path);
    templateEntry& t = i->second;
    if (!isNew) return &t;
    if (!fileExists(path)) {
        entries().erase(i);
        return nullptr;
    }
    t.loader = std::make_unique<sceneLoader>(relativePathOf(name));
    t.loader->setTemplateName(name.substr(name.rfind('/') + 1));
    if (const dataNode* top = t.loader->read(path)) t.loader->begin(*top);
    continueReading(t, false);
    return &t;
}

static void finishUnlessReading() {
    while (!readDepth && !unfinished.empty()) {
        templateEntry& next = *unfinished.back();
        unfinished.pop_back();
        continueReading(next, true);
    }
}

sceneObject* loadPartialTemplate(std::string_view name) {
    const templateEntry* t = findOrStartReading(name);
    finishUnlessReading();
    return t ? t->object.get() : nullptr;
}

sceneObject* loadTemplate(std::string_view name) {
    templateEntry* t = findOrStartReading(name);
    if (!t || t->isBeingRead) return nullptr;
    continueReading(*t, true);
    finishUnlessReading();
    return t->object.get();
}

std::string whyNoTemplate(std::string_view name) {
    const auto i = entries().find(pathOf(name));
    if (i != entries().end())
        return i->second.isBeingRead ? "a template cannot contain itself" : "the template \"" + std::string(name) + "\" holds no object";
    const auto known = templateNames();
    return "there is no template \"" + std::string(name) + "\"" + dataReader::suggestion(name, {known.begin(), known.end()});
}

ref<sceneObject> templateNamed(const std::string& name) {
    sceneObject* found = loadTemplate(name);
    if (!found) logError(whyNoTemplate(name));
    return found;
}

std::vector<std::string> templateNames() {
    std::vector<std::string> names;
    for (const std::string& file : filesBelow(dataFolder() + "/templates"))
        if (file.ends_with(".json")) names.push_back(file.substr(0, file.size() - 5));
    return names;
}
