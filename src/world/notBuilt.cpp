// What others call already and nobody has built yet. Whoever builds a thing deletes its line here; this file only shrinks.
#include "blocks/notBuilt.h"
#include "world/map/mapCreator.h"
#include "world/map/mapObjectInformation.h"
#include "world/map/mapSystem.h"
#include "world/map/playerScreenObjectivesSystem.h"
#include "world/missions/eventObjectFoundOnCaptureSystem.h"

using text = const std::string&;

void mapCreator::addNewPlayer(ref<mapSystem>, ref<sceneObject>, bool) { notBuilt("mapCreator.addNewPlayer"); }

void mapObjectInformation::removeMapObject() { notBuilt("mapObjectInformation.removeMapObject"); }
void mapObjectInformation::addMapObject(text) { notBuilt("mapObjectInformation.addMapObject"); }

void mapSystem::enableOrDisableMiniMap(bool) { notBuilt("mapSystem.enableOrDisableMiniMap"); }

void playerScreenObjectivesSystem::pauseOrResumeShowObjectives(bool) { notBuilt("playerScreenObjectivesSystem.pauseOrResumeShowObjectives"); }
void playerScreenObjectivesSystem::addElementToPlayerList(const objectiveMark&) { notBuilt("playerScreenObjectivesSystem.addElementToPlayerList"); }
bool playerScreenObjectivesSystem::objectAlreadyOnList(ref<sceneObject>) { notBuilt("playerScreenObjectivesSystem.objectAlreadyOnList"); return false; }
void playerScreenObjectivesSystem::removeElementFromListByPlayer(ref<sceneObject>) { notBuilt("playerScreenObjectivesSystem.removeElementFromListByPlayer"); }

void eventObjectFoundOnCaptureSystem::callEventOnCapture() { notBuilt("eventObjectFoundOnCaptureSystem.callEventOnCapture"); }
