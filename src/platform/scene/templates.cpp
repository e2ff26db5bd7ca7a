#include "platform/log.h"
#include "platform/scene/inside/loader.h"
#include "platform/scene/loading.h"
#include "platform/storage/files.h"

static std::string fileOf(std::string_view name) { return "templates/" + std::string(name) + ".json"; }

struct knownTemplate { ref<sceneObject> object; bool reading = false; };
static auto& all() { static auto& t = *new std::unordered_map<std::string, knownTemplate>; return t; }  // they live as long as the program

sceneObject* findTemplate(std::string_view name) {
    const auto [i, isNew] = all().try_emplace(std::string(name));
    knownTemplate& known = i->second;
    if (!isNew) return known.object.get();
    const std::string path = dataFolder() + "/" + fileOf(name);
    if (!fileExists(path)) { all().erase(i); return nullptr; }
    known.reading = true;
    sceneLoader l(fileOf(name));
    l.nameAfter(name.substr(name.rfind('/') + 1));
    if (const dataNode* top = l.read(path)) l.begin(*top);
    l.finish();
    known.object = l.keepFirst();
    known.reading = false;
    return known.object.get();
}
std::string whyNoTemplate(std::string_view name) {
    const auto i = all().find(std::string(name));
    if (i != all().end()) return i->second.reading ? "a template cannot contain itself" : "the template \"" + std::string(name) + "\" holds no object";
    const auto known = templateNames();
    return "there is no template \"" + std::string(name) + "\"" + dataReader::suggestion(name, {known.begin(), known.end()});
}
ref<sceneObject> templateNamed(const std::string& name) {
    sceneObject* found = findTemplate(name);
    if (!found) logError(whyNoTemplate(name));
    return found;
}
std::vector<std::string> templateNames() {
    std::vector<std::string> names;
    for (const std::string& file : filesBelow(dataFolder() + "/templates"))
        if (file.ends_with(".json")) names.push_back(file.substr(0, file.size() - 5));
    return names;
}
