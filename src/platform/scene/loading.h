#pragma once
#include "platform/scene/sceneObject.h"

// The game's scenes, by build index: their place in data/game.json.

/// At the end of the frame: the caller's code still runs. Of the present scene only the survivors stay
/// (`scene::keepAcrossScenes`). A scene that cannot be read is reported, and the present one goes on.
void loadScene(int index);
/// The same without a standstill: the new scene is read and made a little in each frame, then takes the other's place.
void loadSceneInBackground(int index);
float loadingProgress();  ///< 0 to 0.9 while a scene is made; 1 when none is.
int currentSceneIndex();  ///< -1 before the first one.
int sceneCount();
/// "hall" is scenes/hall.json; -1 when there is none. One that game.json doesn't list comes behind all others.
int findOrListScene(std::string_view name);

void quitGame();  ///< After this frame.
bool isQuitting();

// Scenes and templates as data (docs/scenes.md). Faults in a file are logged, all of them, and the rest is built.

/// Adds the objects of a file to the present scene: "scenes/hall.json". Answers the number of faults.
int addSceneFile(const std::string& file);
/// The same from a text: a whole file, a list of objects, or one object.
int buildFromText(std::string_view text);
/// "slidingDoor" from templates/slidingDoor.json; read once. Empty, after an error, when there is none.
ref<sceneObject> templateNamed(const std::string& name);

/// Reads every file of the data folder as the game would, without starting anything. Answers the number of faults.
int findDataFaults();

/// Lets `findDataFaults` read the files of one more folder: `static const folderToCheck clips("animations", [](const
/// std::string& file) { assetNamed<animationClip>(file); });`
class folderToCheck {
public:
    folderToCheck(const char* folder, void (*read)(const std::string& file));
};

/// Names that data writes as text, and the fields in which they are given: `findDataFaults` tells those that nobody has.
///     static const nameReferences factions({"factionSystem.factionList.Name"}, {"characterFactionManager.factionName"});
/// What an event hands over stands there as "remoteEventSystem.callRemoteEvent()". Without defining fields the names are operations.
class nameReferences {
public:
    nameReferences(std::vector<std::string> definingFields, std::vector<std::string> referringFields);
};
