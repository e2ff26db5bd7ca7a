// What others call already and nobody has built yet. Whoever builds a thing deletes its line here; this file only shrinks.
#include "blocks/notBuilt.h"
#include "save/checkpointSystem.h"
#include "save/saveGameSystem.h"

using text = const std::string&;

bool checkpointSystem::thereIsLasCheckpoint() { notBuilt("checkpointSystem.thereIsLasCheckpoint"); return false; }
void checkpointSystem::respawnPlayer(ref<sceneObject>) { notBuilt("checkpointSystem.respawnPlayer"); }

void saveGameSystem::checkComponentsToInitialize() { notBuilt("saveGameSystem.checkComponentsToInitialize"); }
void saveGameSystem::checkGameInfoToLoad(int, text, text) { notBuilt("saveGameSystem.checkGameInfoToLoad"); }
void saveGameSystem::saveGameInfoFromEditor(int, text, text) { notBuilt("saveGameSystem.saveGameInfoFromEditor"); }
void saveGameSystem::saveGameWhenReturningHomeMenu() { notBuilt("saveGameSystem.saveGameWhenReturningHomeMenu"); }
void saveGameSystem::reloadLastCheckpoint() { notBuilt("saveGameSystem.reloadLastCheckpoint"); }
