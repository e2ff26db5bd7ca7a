#include "world/checkedNumbers.h"
#include "platform/scene/gameSettings.h"
#include "save/levelManagerIngame.h"

static std::set<std::string> goalsFromHere() {
    const auto& files = assetNamed<gameSettings>("game.json")->scenes;
    std::set<std::string> goals;
    for (const auto& way : checkedScene::all<levelManagerIngame>())
        if (const auto to = static_cast<std::size_t>(way->sceneNumberToLoad); to < files.size()) goals.insert(files[to]);
    return goals;
}
std::string checkedNumbers::takenBy(const component& whose, int scene, int id, const std::string& name) {
    sceneNumbers& here = scenes[checkedScene::file];
    here.goals = goalsFromHere();
    for (const auto& [file, there] : scenes) {
        const auto other = there.owners.find({scene, id});
        if (other == there.owners.end()) continue;
        const auto& [who, path, its] = other->second;
        const bool isHere = &there == &here, isNear = here.goals.contains(file) || there.goals.contains(checkedScene::file);
        const bool isTaken = isHere ? entityAt(who) && who != whose.id() : isNear && (name.empty() || name != its);
        if (isTaken) return "has the numbers of " + path + (isHere ? "" : " in " + file + ", where a way leads") + ": " + std::to_string(scene) + " and " + std::to_string(id);
    }
    here.owners[{scene, id}] = {whose.id(), whose.object().path(), name};
    return {};
}
