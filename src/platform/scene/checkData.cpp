#include "platform/log.h"
#include "platform/scene/checkedLayers.h"
#include "platform/scene/checkedScenes.h"
#include "platform/scene/gameSettings.h"
#include "platform/scene/inside/loader.h"
#include "platform/scene/layers.h"
#include "platform/scene/loading.h"
#include "platform/storage/files.h"
#include "platform/math/lists.h"
#include <deque>
#include <map>
#include <set>

static auto& readers() { static std::map<std::string, void (*)(const std::string&)> r; return r; }
checkedFolder::checkedFolder(const char* folder, void (*read)(const std::string&)) { readers()[folder] = read; }

struct nameGroup {
    std::vector<std::string> given, used;     // fields
    std::set<std::string, std::less<>> known;
    std::vector<std::pair<std::string, std::string>> uses;  // where, and which name
};
static auto& nameGroups() { static std::deque<nameGroup> g; return g; }
checkedNames::checkedNames(std::vector<std::string> given, std::vector<std::string> used) { nameGroups().push_back({std::move(given), std::move(used), {}, {}}); }

struct neededLayers { std::string set; std::vector<std::string> fields; };
static auto& allNeededLayers() { static std::deque<neededLayers> n; return n; }
checkedLayers::checkedLayers(std::string set, std::vector<std::string> fields) { allNeededLayers().push_back({std::move(set), std::move(fields)}); }

static auto& sceneQuestions() { static std::vector<std::string (*)(const std::vector<sceneObject*>&)> q; return q; }
checkedScenes::checkedScenes(std::string (*whatIsWrong)(const std::vector<sceneObject*>&)) { sceneQuestions().push_back(whatIsWrong); }

/// "factionSystem.factionList.Name", whichever entry it is.
std::string dataReader::fieldHere() const {
    std::string field;
    for (const within* w = here_; w; w = w->above_)
        if (w->index_ == within::field) field = std::string(w->name_.substr(0, w->name_.find('#'))) + (field.empty() ? "" : "." + field);
    return field;
}
void dataReader::noteLayers(layerMask written) {
    const std::string field = fieldHere();
    for (const neededLayers& n : allNeededLayers()) {
        if (!contains(n.fields, field)) continue;
        std::string missing;
        for (int i = 0; i < 32; ++i) if (layersCalled(n.set).has(i) && !written.has(i)) missing += (missing.empty() ? "" : ", ") + std::string(layerName(i));
        if (!missing.empty()) fault("\"" + n.set + "\" has more: " + missing);
    }
}
void dataReader::noteName(std::string_view name, std::string field) {
    if (name.empty()) return;
    if (field.empty()) field = fieldHere();
    for (nameGroup& g : nameGroups()) {
        if (contains(g.given, field)) g.known.emplace(name);
        if (contains(g.used, field)) g.uses.emplace_back(here(), name);
    }
}
/// Only now, since a file may name what a later one gives.
static void checkNames() {
    for (nameGroup& g : nameGroups()) {
        const std::vector<std::string_view> known(g.known.begin(), g.known.end());
        if (!known.empty()) for (const auto& [where, name] : g.uses) if (!g.known.contains(name)) logError(where + "there is no \"" + name + "\"" + dataReader::suggestion(name, known));
        g.known.clear(), g.uses.clear();
    }
}

/// Whoever reads a file tells the log what is wrong with it.
class faultCounter : public logListener {
public:
    int faults = 0;
    void heard(const logLine& l) override { if (l.level != severity::information) ++faults; }
};

static void checkScene(const std::string& file) {
    sceneLoader l(file);
    if (const dataNode* top = l.read(dataFolder() + "/scenes/" + file)) l.begin(*top);
    l.finish();
    for (const auto ask : sceneQuestions()) if (const std::string fault = ask(l.roots()); !fault.empty()) logError(file + ": " + fault);
}                                             // its objects go without ever having lived
int checkData() {
    faultCounter counter;
    dataReader::namesEveryUse = true;
    const auto settings = assetNamed<gameSettings>("game.json");
    for (const std::string& s : settings->scenes) if (!fileExists(dataFolder() + "/" + s)) logError("game.json: scenes: there is no '" + s + "'");
    const auto files = filesBelow(dataFolder());
    for (const std::string& file : files) {
        const std::string folder = file.substr(0, file.find('/')), rest = file.substr(std::min(folder.size() + 1, file.size()));
        if (const auto r = readers().find(folder); r != readers().end()) r->second(file);
        else if (!file.ends_with(".json") || file == "game.json") continue;  // sounds and pictures are read by whoever names them
        else if (folder == "scenes") checkScene(rest);
        else if (folder == "templates") findTemplate(std::string_view(rest).substr(0, rest.size() - 5));
        else dataReader(file).read(dataFolder() + "/" + file);
    }
    checkNames();
    logInformation(std::to_string(files.size()) + " files of data, " + (counter.faults ? std::to_string(counter.faults) : "no") + (counter.faults == 1 ? " fault" : " faults"));
    return counter.faults;
}
