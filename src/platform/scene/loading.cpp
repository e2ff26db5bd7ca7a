#include "platform/scene/loading.h"
#include "platform/log.h"
#include "platform/scene/inside/loader.h"
#include "platform/scene/scene.h"
#include "platform/storage/files.h"

static int load(sceneLoader& l, const dataNode* top) {
    if (top) l.begin(*top);
    l.finish();
    const int faults = l.faults();
    l.enterScene();
    return faults;
}
int loadSceneFile(const std::string& file) {
    sceneLoader l(file.starts_with("scenes/") ? file.substr(7) : file);
    return load(l, l.read(dataFolder() + "/" + file));
}
int buildFromText(std::string_view text) {
    sceneLoader l("text");
    return load(l, &l.parse(text));
}

// Templates

static std::string templateFile(std::string_view name) { return "templates/" + std::string(name) + ".json"; }

sceneObject* findTemplate(std::string_view name) {
    struct entry { ref<sceneObject> object; bool reading = false; };
    static auto& all = *new std::unordered_map<std::string, entry>;  // they live as long as the program
    const auto [i, isNew] = all.try_emplace(std::string(name));
    entry& known = i->second;
    if (known.reading) logError(templateFile(name) + ": contains itself");
    if (!isNew) return known.object.get();
    const std::string path = dataFolder() + "/" + templateFile(name);
    if (!fileExists(path)) { all.erase(i); return nullptr; }
    known.reading = true;
    sceneLoader l(templateFile(name));
    const dataNode* top = l.read(path);
    if (top) l.begin(*top);
    l.finish();
    known.object = l.keepFirst();
    known.reading = false;
    if (known.object && !top->find("name")) known.object->name = name.substr(name.rfind('/') + 1);
    return known.object.get();
}
ref<sceneObject> templateNamed(const std::string& name) {
    sceneObject* found = findTemplate(name);
    if (!found) {
        const auto known = templateNames();
        logError("there is no template '" + name + "'" + dataReader::suggestion(name, {known.begin(), known.end()}));
    }
    return found;
}
std::vector<std::string> templateNames() {
    std::vector<std::string> names;
    for (const std::string& file : filesBelow(dataFolder() + "/templates"))
        if (file.ends_with(".json")) names.push_back(file.substr(0, file.size() - 5));
    return names;
}
