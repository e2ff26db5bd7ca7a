#include "online/RandomEnemySpawnerManager.h"
#include "platform/navigation/paths.h"
#include "platform/network/sharedObject.h"
#include "platform/scene/rules.h"

static const faults enemies[] = {
        {[](const RandomEnemySpawnerManager& spawner) { return spawner.maxSpawnedEnemies <= 0; }, "nobody comes: say maxSpawnedEnemies"}};

void RandomEnemySpawnerManager::created() {
    if (spawnPointsParent)
        for (transform* point : spawnPointsParent->transform.children()) spawnPointTransform.push_back(point);
    std::vector<ref<transform>> uniquePoints;  // duplicates might leave no available point
    for (const auto& point : spawnPointTransform)
        if (point && !contains(uniquePoints, point)) uniquePoints.push_back(point);
    spawnPointTransform = std::move(uniquePoints);
    minDifferentSpawnPoints = std::max(std::min(minDifferentSpawnPoints, static_cast<int>(spawnPointTransform.size()) - 1), 0);
    if (object().get<sharedObject>()) masterChanged();  // adopts enemies of the last master
    else startSpawning();
}

void RandomEnemySpawnerManager::startSpawning() {
    if (!tryFreeSpawnPoint()) return logWarning("it has no places or no enemies to spawn", this);
    if (steadySpawn) spawning = spawnSteadily();
    else spawning = trySpawnOne();
}

bool RandomEnemySpawnerManager::hasAuthority() const { return room::isMaster() && hasAuthorityOver(object()); }

void RandomEnemySpawnerManager::masterChanged() {
    if (!hasAuthority()) return;
    spawnedObj = FindInActiveObjectsByName(templateToSpawnName);
    for (const auto& enemy : spawnedObj) enemy->transform.setParent(&object().transform);
    startSpawning();
}

// Where and what

/// Frees recently used points when no other is left.
bool RandomEnemySpawnerManager::tryFreeSpawnPoint() {
    const auto isAnyAvailable = [this] {
        return std::ranges::any_of(spawnPointTransform, [this](const auto& point) { return isAvailable(point); });
    };
    while (!isAnyAvailable() && !spawnedPoint.empty()) forgetOldestPointIf(true);
    return isAnyAvailable() && !templateToSpawnName.empty();
}

ref<transform> RandomEnemySpawnerManager::randomPoint() const {
    return spawnPointTransform[static_cast<std::size_t>(randomIntBelow(0, static_cast<int>(spawnPointTransform.size())))];
}

bool RandomEnemySpawnerManager::isAvailable(const ref<transform>& point) const { return point && !contains(spawnedPoint, point); }

int RandomEnemySpawnerManager::randomTemplateIndex() const {
    return templateToSpawnName.size() > 1 ? randomIntBelow(0, static_cast<int>(templateToSpawnName.size())) : 0;
}

/// Without any path (in the air, say) the distance counts.
bool RandomEnemySpawnerManager::canBeReached(vector3 position) const {
    return std::ranges::any_of(spawnPointTransform, [&](const ref<transform>& point) {
        if (!point) return false;
        navigationPath path;
        findPath(point->position(), position, path);
        return path.status == pathStatus::complete || (path.status == pathStatus::invalid && distance(point->position(), position) < 43);
    });
}

/// Destroys unreachable enemies; their space is free once they are gone.
bool RandomEnemySpawnerManager::tryFreeEnemySlot() {
    std::erase_if(spawnedObj, [](const auto& enemy) { return !enemy; });
    for (const auto& enemy : spawnedObj)
        if (const auto shared = enemy->get<sharedObject>(); shared && shared->moving && !canBeReached(shared->moving->transform.position()))
            room::destroy(enemy);
    return static_cast<int>(spawnedObj.size()) < maxSpawnedEnemies;
}

ref<sceneObject> RandomEnemySpawnerManager::create(int templateIndex, vector3 position) {
    const auto enemy =
            room::spawn(templateToSpawnPath + "/" + templateToSpawnName[static_cast<std::size_t>(templateIndex)], position, {}, true);
    if (enemy) spawnedObj.push_back(enemy);
    return enemy;
}

ref<sceneObject> RandomEnemySpawnerManager::firstInactive() const {
    for (const auto& enemy : spawnedObj)
        if (enemy && !enemy->isActive()) return enemy;
    return {};
}

static void activateAt(const ref<sceneObject>& enemy, const ref<transform>& point) {
    enemy->transform.setPose(point->position(), {});
    enemy->setActive(true);
}

// Spawning

routine RandomEnemySpawnerManager::spawnSteadily() {
    if (!hasAuthority()) co_return;
    while (true) {
        run(trySpawnOne());
        co_await seconds(std::max(spawnTime, 0.1f));
    }
}

routine RandomEnemySpawnerManager::trySpawnOne() {
    if (!hasAuthority() || !tryFreeSpawnPoint()) co_return;
    const int templateIndex = randomTemplateIndex();
    const bool hadSpace = tryFreeEnemySlot(), wasHistoryFull = isPointHistoryFull();
    if (!hadSpace) {  // removes a dead one; a later pass replaces it
        ref<sceneObject> dead;
        for (const auto& enemy : std::vector(spawnedObj)) {
            if (enemy && !enemy->isActive()) {
                dead = enemy;
                break;
            }
            co_await seconds(0.1);
        }
        if (!dead) {
            co_await seconds(0.1);
            co_return;
        }
        std::erase(spawnedObj, dead);
        room::destroy(dead);
    }
    ref<transform> point;
    while (!isAvailable(point = randomPoint())) co_await seconds(0.1);
    forgetOldestPointIf(wasHistoryFull);
    if (!hadSpace || !tryFreeEnemySlot()) co_return;
    if (const auto enemy = create(templateIndex, point->position())) enemy->transform.setParent(&object().transform);
    co_await seconds(0.1);
}

routine RandomEnemySpawnerManager::spawnOrReuse() {
    if (const auto enemy = TryPoolObj()) {
        const bool wasHistoryFull = isPointHistoryFull();
        ref<transform> point;
        while (!isAvailable(point = randomPoint())) co_await seconds(0.1);
        forgetOldestPointIf(wasHistoryFull);
        if (enemy) activateAt(enemy, point);
    }
    co_await seconds(0.1);
}

ref<sceneObject> RandomEnemySpawnerManager::TryPoolObj() {
    if (!tryFreeSpawnPoint()) return {};
    const int templateIndex = randomTemplateIndex();
    return tryFreeEnemySlot() ? create(templateIndex, {}) : firstInactive();
}

void RandomEnemySpawnerManager::TrySpawnRandomEnemy() {
    if (!tryFreeSpawnPoint()) return;
    const bool wasHistoryFull = isPointHistoryFull();
    ref<transform> point = randomPoint();
    while (!isAvailable(point)) point = randomPoint();
    forgetOldestPointIf(wasHistoryFull);
    const int templateIndex = randomTemplateIndex();
    if (tryFreeEnemySlot()) create(templateIndex, point->position());
    else if (const auto enemy = firstInactive()) activateAt(enemy, point);
    else return;
    spawnedPoint.push_back(point);
    while (static_cast<int>(spawnedPoint.size()) > minDifferentSpawnPoints) forgetOldestPointIf(true);
}

static void collectClones(const transform& from, const std::vector<std::string>& names, std::vector<ref<sceneObject>>& found) {
    const std::string& objectName = from.object().name;
    if (std::any_of(names.begin(), names.end(), [&](const std::string& n) { return objectName.find(n + "(Clone)") != objectName.npos; }))
        found.push_back(&from.object());
    for (const transform* child : from.children()) collectClones(*child, names, found);
}

std::vector<ref<sceneObject>> RandomEnemySpawnerManager::FindInActiveObjectsByName(std::vector<std::string> names) const {
    std::vector<ref<sceneObject>> found;
    for (const transform* root : world().roots()) collectClones(*root, names, found);
    return found;
}
