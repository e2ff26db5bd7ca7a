#include "world/checkedNumbers.h"
#include "platform/scene/gameSettings.h"
#include "platform/scene/rules.h"
#include "save/levelManagerIngame.h"
#include <set>

struct numberedScene {
    struct owner { identity who; std::string path, name; };    // gone, once the next scene is asked about
    std::set<std::string> goals;                               // to which ways lead
    std::map<std::pair<int, int>, owner> owners;
};
std::string whoHasNumbers(const component& of, const std::string& fields, int scene, int id, const std::string& name) {
    static std::map<std::string_view, std::map<std::string, numberedScene>> known;     // by class and file
    const auto& files = assetNamed<gameSettings>("game.json")->scenes;
    auto& scenes = known[of.type().name];
    numberedScene& here = scenes[checkedScene::file];
    here.goals.clear();
    for (const auto& way : checkedScene::all<levelManagerIngame>())
        if (const auto to = static_cast<std::size_t>(way->sceneNumberToLoad); to < files.size()) here.goals.insert(files[to]);
    for (const auto& [file, there] : scenes) {
        const auto other = there.owners.find({scene, id});
        if (other == there.owners.end()) continue;
        const auto& [who, path, its] = other->second;
        const bool isHere = &there == &here, isNear = here.goals.contains(file) || there.goals.contains(checkedScene::file);
        const bool isTaken = isHere ? entityAt(who) && who != of.id() : isNear && (name.empty() || name != its);
        if (isTaken) return "has the " + fields + " of " + path + (isHere ? "" : " in " + file + ", where a way leads") + ": " + std::to_string(scene) + " and " + std::to_string(id);
    }
    here.owners[{scene, id}] = {of.id(), of.object().path(), name};
    return {};
}
