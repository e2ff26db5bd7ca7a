#pragma once
#include "platform/network/room.h"
#include "platform/scene/component.h"

/// Fills a room with enemies and replaces the dead. Only the master's instance spawns.
class RandomEnemySpawnerManager : public component, public roomListener {
public:
    std::string templateToSpawnPath;  ///< A folder of templates.
    std::vector<std::string> templateToSpawnName;
    ref<sceneObject> spawnPointsParent;  ///< Its children are places, too.
    std::vector<ref<transform>> spawnPointTransform;
    std::vector<ref<transform>> spawnedPoint;  ///< Used lately by `TrySpawnRandomEnemy`, the oldest first.
    int minDifferentSpawnPoints = 3;
    std::vector<ref<sceneObject>> spawnedObj;  ///< In order of creation. Unreachable enemies are destroyed.
    int maxSpawnedEnemies = 0;
    bool steadySpawn = false;                   ///< Repeatedly.
    onlyWith(steadySpawn) float spawnTime = 0;  ///< Seconds between two passes.

    void TrySpawnRandomEnemy();  ///< At once.

    void SpawnWithReuse() { run(spawnOrReuse()); }

    ref<sceneObject> TryPoolObj();  ///< An enemy to place, or none.
    std::vector<ref<sceneObject>> FindInActiveObjectsByName(std::vector<std::string> names) const;
    void masterChanged() override;

protected:
    void created() override;

private:
    void startSpawning();
    bool hasAuthority() const;  // true: the master's instance
    routine spawnSteadily();
    routine trySpawnOne();
    routine spawnOrReuse();
    bool tryFreeSpawnPoint();
    ref<transform> randomPoint() const;
    bool isAvailable(const ref<transform>& point) const;

    void forgetOldestPointIf(bool wasFull) {
        if (wasFull && !spawnedPoint.empty()) spawnedPoint.erase(spawnedPoint.begin());
    }

    bool isPointHistoryFull() const { return static_cast<int>(spawnedPoint.size()) >= minDifferentSpawnPoints; }

    bool canBeReached(vector3 position) const;
    bool tryFreeEnemySlot();
    ref<sceneObject> create(int templateIndex, vector3 position);
    int randomTemplateIndex() const;
    ref<sceneObject> firstInactive() const;
    routineSlot spawning;
};
