#include "online/AdsInitializer.h"
#include "online/AdvertsManager.h"
#include "online/MultiplayerCheck.h"
#include "online/MultiplayerManager.h"
#include "online/PoolingManager.h"
#include "online/RandomEnemySpawnerManager.h"
#include "platform/network/sharedObject.h"
#include "platform/scene/checkedScenes.h"
#include "platform/storage/files.h"

// `--check-data` tells what players of a room would not share, and what never comes.

static bool isForMany() { const auto its = checkedScenes::find<MultiplayerCheck>(); return its && its->isMultiplayer; }
static const checkedParts rooms[] = {
    {[](const MultiplayerManager&) { return !isForMany(); }, "guests hurt no enemy of the room without \"MultiplayerCheck\": { \"isMultiplayer\": true }"},
    {[](const MultiplayerManager& its) { return !its.roomTemplate.empty() && !fileExists(dataFolder() + "/templates/" + its.roomTemplate + ".json"); }, "roomTemplate: there is no such file below templates"},
    {[](const RandomEnemySpawnerManager&) { return isForMany(); }, "each game has the enemies for itself: they belong into the MultiplayerManager's roomTemplate"},
    {[](const sharedObject&) { return isForMany(); }, "nobody else hears of it: only what is made in the room, from templates/NetObjects, is shared"},
    {[](const AdvertsManager&) { return !checkedScenes::find<AdsInitializer>(); }, "no advert comes without an AdsInitializer"},
    {[](const PoolingManager& its) { return its.initPool && its.maxPooledObjs <= 0; }, "it makes nobody: say maxPooledObjs"},
    {[](const RandomEnemySpawnerManager& its) { return its.maxSpawnedEnemies <= 0; }, "nobody comes: say maxSpawnedEnemies"},
};
static const checkedScenes places([](const std::vector<sceneObject*>& all) -> std::string {
    const auto room = checkedScenes::find<MultiplayerManager>(all);
    const int count = room ? static_cast<int>(room->playerPositions.size()) : 0;
    if (!room || count >= room->maxPlayersPerRoom) return {};
    return room->object().path() + ": MultiplayerManager: of " + std::to_string(room->maxPlayersPerRoom) + " players only " + std::to_string(count) + " of them have a place: say more playerPositions, or a smaller maxPlayersPerRoom";
});
