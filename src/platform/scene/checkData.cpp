#include "platform/log.h"
#include "platform/math/lists.h"
#include "platform/reflection/allClasses.h"
#include "platform/scene/gameSettings.h"
#include "platform/scene/inside/loader.h"
#include "platform/scene/layers.h"
#include "platform/scene/loading.h"
#include "platform/scene/requiredLayers.h"
#include "platform/scene/rules.h"
#include "platform/storage/files.h"
#include <deque>
#include <map>
#include <set>

static auto& folderReaders() {
    static std::map<std::string, void (*)(const std::string&)> r;
    return r;
}

folderToCheck::folderToCheck(const char* folder, void (*read)(const std::string&)) { folderReaders()[folder] = read; }

using nameSet = std::set<std::string, std::less<>>;

struct nameUse {
    std::string where, name;
    const dataReader* reader;
    ref<objectBase> receiver;  // of an event that hands the name over
};

struct nameGroup {
    std::vector<std::string> definingFields, referringFields;
    nameSet definedNames;
    std::vector<nameUse> uses;
};

static auto& nameGroups() {
    static std::deque<nameGroup> g;
    return g;
}

nameReferences::nameReferences(std::vector<std::string> definingFields, std::vector<std::string> referringFields) {
    nameGroups().push_back({std::move(definingFields), std::move(referringFields), {}, {}});
}

struct layerRequirement {
    std::string layerSetName;
    std::vector<std::string> fields;
};

static auto& layerRequirements() {
    static std::deque<layerRequirement> n;
    return n;
}

requiredLayers::requiredLayers(std::string setName, std::vector<std::string> fields) {
    layerRequirements().push_back({std::move(setName), std::move(fields)});
}

struct rule {
    const classInfo& (*type)();
    bool isFault;
    std::function<std::string(component&)> whatIsWrong;
};

static auto& allRules() {
    static std::vector<rule> r;
    return r;
}

void checkedScene::addRule(const classInfo& (*type)(), bool isFault, std::function<std::string(component&)> whatIsWrong) {
    allRules().push_back({type, isFault, std::move(whatIsWrong)});
}

/// "factionSystem.factionList.Name", whichever entry it is.
std::string dataReader::fieldPath() const {
    std::string field;
    for (const pathScope* scope = scope_; scope; scope = scope->outer_)
        if (scope->index_ == pathScope::field)
            field = std::string(scope->name_.substr(0, scope->name_.find('#'))) + (field.empty() ? "" : "." + field);
    return field;
}

void dataReader::checkRequiredLayers(layerMask written) {
    const std::string field = fieldPath();
    for (const layerRequirement& requirement : layerRequirements()) {
        if (!contains(requirement.fields, field)) continue;
        std::string missing;
        for (int i = 0; i < 32; ++i)
            if (layersCalled(requirement.layerSetName).has(i) && !written.has(i))
                missing += (missing.empty() ? "" : ", ") + std::string(layerName(i));
        if (!missing.empty()) reportFault("\"" + requirement.layerSetName + "\" has more: " + missing);
    }
}

/// Tags are free words: whatever somebody wears and another one asks for is right.
struct tagUsage {
    std::string where;
    int count = 0;
    bool isDefined = false, isReferenced = false;
};

static auto& tags() {
    static std::map<std::string, tagUsage, std::less<>> t;
    return t;
}

static void noteIfTag(std::string_view name, const std::string& field, const std::string& where) {
    const std::string_view last = std::string_view(field).substr(field.rfind('.') + 1);
    if (!last.starts_with("tag") && last.find("Tag") == last.npos) return;
    tagUsage& t = tags()[std::string(name)];
    if (++t.count == 1) t.where = where;
    (last == "tag" ? t.isDefined : t.isReferenced) = true;
}

/// Code asks for some, too; so only what looks like another one, which is written more often, is a slip.
static void checkTags() {
    for (const auto& [name, usage] : tags()) {
        if (usage.isDefined && usage.isReferenced) continue;
        std::vector<std::string_view> others;
        for (const auto& [other, o] : tags())
            if (o.count > usage.count) others.push_back(other);
        if (const std::string near = similarName(name, others); !near.empty())
            logError(usage.where + (usage.isDefined ? "nobody asks for the tag \"" : "nobody has the tag \"") + name + "\", did you mean "
                    + near + "?");
    }
    tags().clear();
}

void dataReader::noteNameForCheck(std::string_view name, objectBase* receiver, std::string_view operation) {
    if (name.empty()) return;
    const std::string field = receiver ? std::string(receiver->type().name) + "." + std::string(operation) + "()" : fieldPath();
    if (!receiver) noteIfTag(name, field, locationPrefix());
    for (nameGroup& g : nameGroups()) {
        if (contains(g.definingFields, field)) g.definedNames.emplace(name);
        if (contains(g.referringFields, field)) g.uses.push_back({locationPrefix(), std::string(name), this, receiver});
    }
}

static void checkName(const nameUse& use, const nameSet& known, const std::string& scene = "") {
    const std::string place = (use.where.starts_with(scene) ? "" : scene + ": ") + use.where;  // a layer may lack it in one scene alone
    if (!known.empty() && !known.contains(use.name))
        logError(place + "there is no \"" + use.name + "\"" + dataReader::suggestionOrAll(use.name, {known.begin(), known.end()}));
}

/// All texts at "objectiveInfoList.Name" in a value.
static void collectNames(const reflection::valueType& t, void* value, std::string_view path, nameSet& found) {
    using reflection::valueType;
    if (t.kind == valueType::text) found.insert(*static_cast<std::string*>(value));
    else if (t.kind == valueType::list)
        for (std::size_t i = 0; i < t.count(value); ++i) collectNames(*t.element, t.elementAt(value, i), path, found);
    else if (void* const record = t.kind == valueType::shared ? t.elementAt(value, 0) : t.kind == valueType::record ? value : nullptr) {
        const auto cut = std::min(path.find('.'), path.size());
        if (const auto* f = findClass(t.name)->findField(path.substr(0, cut)))
            collectNames(*f->type, static_cast<char*>(record) + f->offset, path.substr(std::min(cut + 1, path.size())), found);
    }
}

static void collectNames(component& c, const std::vector<std::string>& definingFields, nameSet& found) {
    const reflection::valueType componentType{reflection::valueType::record, 0, c.type().name};
    for (const std::string_view field : definingFields) {
        const auto cut = field.find('.');
        if (findClass(field.substr(0, cut)) == &c.type())
            collectNames(componentType, dynamic_cast<void*>(&c), field.substr(cut + 1), found);
    }
}

/// A name in a scene must be known there: to the very one that is handed it, if such names are his own, or else to
/// anybody. Where nobody has such names, whoever comes later may.
static void checkSceneNames(const sceneLoader& scene, const std::string& file) {
    for (nameGroup& g : nameGroups()) {
        nameSet inScene;
        std::erase_if(g.uses, [&](const nameUse& use) {
            if (use.reader != &scene) return false;
            nameSet own;
            if (auto* c = dynamic_cast<component*>(use.receiver.get())) collectNames(*c, g.definingFields, own);
            if (own.empty() && inScene.empty())
                for (const auto& [type, parts] : checkedScene::componentsByClass)
                    for (component* c : parts) collectNames(*c, g.definingFields, inScene);
            const nameSet& known = own.empty() ? inScene : own;
            checkName(use, known, file);
            return !known.empty();
        });
    }
}

static bool hasPath(const classInfo* from, std::string_view path) {
    if (!from || path.ends_with("()")) return from && from->hasOperation(path.substr(0, path.size() - 2));
    const auto cut = path.find('.');
    const auto* f = from->findField(path.substr(0, cut));
    const reflection::valueType* t = f ? f->type : nullptr;
    while (t && t->element) t = t->element;
    return t && (cut == path.npos || hasPath(findClass(t->name), path.substr(cut + 1)));
}

/// A misspelt path would let every slip in the data pass. One that begins with no class is a field at the top of a file.
static void checkFieldPaths(const std::vector<std::string>& paths) {
    for (const std::string& path : paths) {
        const auto cut = path.find('.');
        const classInfo* owner = findClass(path.substr(0, cut));
        if (owner ? !hasPath(owner, path.substr(cut + 1))
                  : std::ranges::none_of(allClasses(), [&](const classInfo* c) { return hasPath(c, path); }))
            logError("a check asks for \"" + path + "\", which no data can have");
    }
}

/// Only now, since a file may name what a later one gives.
static void checkNames() {
    for (const layerRequirement& n : layerRequirements()) checkFieldPaths(n.fields);
    for (nameGroup& g : nameGroups()) {
        checkFieldPaths(g.definingFields), checkFieldPaths(g.referringFields);
        if (g.definingFields.empty())
            for (const classInfo* c : allClasses())
                for (const std::string_view operation : c->operationNames()) g.definedNames.emplace(operation);
        for (const nameUse& use : g.uses) checkName(use, g.definedNames);
        g.definedNames.clear(), g.uses.clear();
    }
}

/// Whoever reads a file tells the log what is wrong with it.
class faultCounter : public logListener {
public:
    int faults = 0;

    void onLogLine(const logLine& l) override {
        if (l.level != severity::information) ++faults;
    }
};

static int adviceCount = 0;

static void checkRule(const rule& r, const std::vector<component*>& parts, const std::string& file) {
    if (!parts[0]->type().is(r.type())) return;
    for (component* part : parts) {
        const std::string wrong = r.whatIsWrong(*part);
        if (wrong.empty()) continue;
        const std::string message = file + ": " + part->object().path() + ": " + std::string(part->type().name) + ": " + wrong;
        if (r.isFault) logError(message);
        else logInformation(message), ++adviceCount;
    }
}

static void gatherParts(const sceneObject& o) {
    for (component* c : o.components()) checkedScene::componentsByClass[c->type().name].push_back(c);
    for (const transform* child : o.transform.children()) gatherParts(child->object());
}

static void checkScene(const std::string& file) {
    // a new reader may get an old one's address
    for (nameGroup& g : nameGroups())
        for (nameUse& use : g.uses) use.reader = nullptr;
    sceneLoader l(file);
    if (const dataNode* top = l.read(dataFolder() + "/scenes/" + file)) l.begin(*top);
    l.finish();
    checkedScene::file = "scenes/" + file;
    for (const sceneObject* o : l.roots()) gatherParts(*o);
    checkSceneNames(l, file);
    for (const auto& [type, parts] : checkedScene::componentsByClass)
        for (const rule& r : allRules()) checkRule(r, parts, file);
    checkedScene::componentsByClass.clear();
}  // its objects go without ever having lived

int findDataFaults() {
    faultCounter counter;
    dataReader::isChecking = true;
    adviceCount = 0;
    const auto settings = assetNamed<gameSettings>("game.json");
    const std::vector<std::string> sceneNames = stemsIn(dataFolder() + "/scenes");
    for (const std::string& s : settings->scenes) {
        if (fileExists(dataFolder() + "/" + s)) continue;
        const std::string name = s.substr(s.rfind('/') + 1),
                          near = similarName(name.substr(0, name.rfind('.')), {sceneNames.begin(), sceneNames.end()});
        logError("game.json: scenes: there is no '" + s + "'" + (near.empty() ? "" : ", did you mean 'scenes/" + near + ".json'?"));
    }
    const auto files = filesBelow(dataFolder());
    for (const std::string& file : files) {
        const std::string folder = file.substr(0, file.find('/')), rest = file.substr(std::min(folder.size() + 1, file.size()));
        if (const auto r = folderReaders().find(folder); r != folderReaders().end()) r->second(file);
        else if (!file.ends_with(".json") || file == "game.json") continue;  // sounds and pictures are read by whoever names them
        else if (folder == "scenes") checkScene(rest);
        else if (folder == "templates") loadTemplate(std::string_view(rest).substr(0, rest.size() - 5));
        else dataReader(file).read(dataFolder() + "/" + file);
    }
    checkNames();
    checkTags();
    logInformation(std::to_string(files.size()) + " files of data, " + (counter.faults ? std::to_string(counter.faults) : "no")
            + (counter.faults == 1 ? " fault" : " faults") + (adviceCount ? ", " + std::to_string(adviceCount) + " to look at" : ""));
    return counter.faults;
}
