/*
 * Keeps a register, by class and scene file, of which component holds each pair of scene number
 * and id, and names the holder when another component claims the same pair. Each call renews the
 * links of the scene being checked, searches the registered files of that class, and enters the
 * component only if nothing stands against it.
 */
#include "world/duplicateIds.h"
#include "platform/scene/gameSettings.h"
#include "platform/scene/rules.h"
#include "save/levelManagerIngame.h"
#include <set>

struct sceneIds {
    // outlives the component that `componentId` names
    struct owner {
        handle componentId;
        std::string path, name;
    };

    std::set<std::string> linkedScenes;
    std::map<std::pair<int, int>, owner> owners;
};

std::string checkAndRegisterIds(const component& subject, const std::string& fieldNames, int sceneNumber, int id,
        const std::string& subjectName) {
    static std::map<std::string_view, std::map<std::string, sceneIds>> scenesByClass;  // by class and file
    const auto& files = assetNamed<gameSettings>("game.json")->scenes;
    auto& scenes = scenesByClass[subject.type().name];
    sceneIds& currentScene = scenes[checkedScene::file];
    currentScene.linkedScenes.clear();
    // A negative scene number turns into a huge index through the cast, so the one comparison
    // rejects it too.
    for (const auto& loader : checkedScene::all<levelManagerIngame>())
        if (const auto sceneIndex = static_cast<std::size_t>(loader->sceneNumberToLoad); sceneIndex < files.size())
            currentScene.linkedScenes.insert(files[sceneIndex]);
    for (const auto& [file, registeredScene] : scenes) {
        const auto foundOwner = registeredScene.owners.find({sceneNumber, id});
        if (foundOwner == registeredScene.owners.end()) continue;
        const auto& [ownerId, path, ownerName] = foundOwner->second;
        // A link counts in either direction, whichever scene holds the loader.
        const bool isSameScene = &registeredScene == &currentScene,
                   isLinked = currentScene.linkedScenes.contains(file) || registeredScene.linkedScenes.contains(checkedScene::file);
        // In the same scene an owner that no longer exists, or the component itself checked again,
        // is no obstacle.
        const bool isTaken =
                isSameScene ? resolve(ownerId) && ownerId != subject.id() : isLinked && (subjectName.empty() || subjectName != ownerName);
        if (isTaken)
            return "has the " + fieldNames + " of " + path + (isSameScene ? "" : " in " + file + ", where a way leads") + ": "
                    + std::to_string(sceneNumber) + " and " + std::to_string(id);
    }
    currentScene.owners[{sceneNumber, id}] = {subject.id(), subject.object().path(), subjectName};
    return {};
}
